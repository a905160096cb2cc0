// Two lines of the design that a linter can hold: imports point one way, and the service has one clock.
import path from 'node:path'

const root = path.resolve(import.meta.dirname, '../..')

/** From the top to what everything stands on: a folder imports only what comes after it. */
const orders = {
  src: [
    'main', 'app', 'pages', 'components', 'board', 'charts', 'page-services', 'wiring', 'services', 'platform', 'network',
    'utils', 'kit', 'records', 'rules', 'core',
  ],
  service: [
    'main', 'testing', 'app', 'database', 'capabilities', 'service',
    'dev', 'share', 'teachers', 'shop', 'rewards', 'forum', 'comments', 'chat', 'lessons', 'appraisals',
    'analysis', 'ocr', 'practice', 'library', 'clubs', 'matching', 'rooms', 'computer', 'tutor', 'wallet', 'records', 'trees',
    'members', 'ratings', 'endings', 'engine', 'orders', 'accounts', 'providers', 'purse', 'common', 'wire', 'core', 'settings',
  ],
}
const pure = ['records', 'rules', 'core']

/**
 * For `src/kit/parts.ts` this is area `src` and folder `kit`; for `src/main.ts` the folder is
 * `main`. So `orders` can name single files next to folders.
 */
function place(file) {
  const [area, next = ''] = path.relative(root, file).split(path.sep)
  return { area, folder: next.replace(/\.ts$/, '') }
}

function mayImport(here, there, isType) {
  // Between areas, `src` opens only its pure folders to others, or all of itself to `e2e`. The
  // service is open to the other areas, but not to `src`.
  if (here.area !== there.area) return there.area === 'src' ? pure.includes(there.folder) || here.area === 'e2e' : here.area !== 'src'
  // Operations and seeds are handed the whole service.
  if (here.folder === there.folder || (isType && there.area === 'service' && there.folder === 'service')) return true
  // Both areas are the same by now, and `check` has made sure that the imported one is a key of
  // `orders`, so there is a list.
  const order = orders[here.area]
  // `kit` at 12 may import `core` at 15, but not the other way round. A folder that isn't listed
  // may not import from others here, and one that isn't listed as a target has the index -1, which
  // is never the greater. A new folder therefore needs its place in `orders` first.
  return order.includes(here.folder) && order.indexOf(there.folder) > order.indexOf(here.folder)
}

const importLines = {
  create(context) {
    // Tests and benchmarks may import from anywhere.
    if (/\.(test|bench)\.ts$/.test(context.filename)) return {}
    const here = place(context.filename)
    function check(node, source) {
      // An export without `from` has no source, and an `import()` may be given an expression
      // instead of a string. Both end at the next line, as packages do.
      const name = source?.value
      if (typeof name !== 'string' || !/^(@\/|\.)/.test(name)) return
      const there = place(name.startsWith('@/') ? path.join(root, 'src', name.slice(2)) : path.resolve(path.dirname(context.filename), name))
      // Targets outside `src` and `service` are not judged. Only a statement that is `import type`
      // as a whole counts as a type import, not one with `type` before single names.
      if (!(there.area in orders) || mayImport(here, there, node.importKind === 'type')) return
      const [from, to] = [here, there].map(({ area, folder }) => `${area}/${folder}`)
      context.report({ node, message: `${from} may not import ${to}: imports point one way, in the order of tools/lint/plugin.mjs.` })
    }
    return {
      ImportDeclaration: (node) => check(node, node.source),
      ExportNamedDeclaration: (node) => check(node, node.source),
      ExportAllDeclaration: (node) => check(node, node.source),
      ImportExpression: (node) => check(node, node.source),
    }
  },
}

const oneClock = {
  create(context) {
    const report = (node, what) => context.report({ node, message: `${what} is for core/clock.ts only: take the injected clock.` })
    return {
      CallExpression({ callee }) {
        // Just the bare global name is meant: a method such as `clock.setTimeout()` is a member
        // expression and passes.
        if (callee.type === 'Identifier' && /^set(Timeout|Interval)$/.test(callee.name)) report(callee, callee.name)
        if (callee.type === 'MemberExpression' && callee.object.name === 'Date' && callee.property.name === 'now') report(callee, 'Date.now')
      },
      NewExpression(node) {
        // With an argument, `new Date(time)` only converts a given time and reads no clock.
        if (node.callee.name === 'Date' && node.arguments.length === 0) report(node, 'new Date()')
      },
    }
  },
}

export default {
  meta: { name: 'project' },
  rules: { 'import-lines': importLines, 'one-clock': oneClock },
}
