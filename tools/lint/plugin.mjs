// Two lines of the design that a linter can hold: imports point one way, and the service has one clock.
import path from 'node:path'

const root = path.resolve(import.meta.dirname, '../..')

/** From the page at the top to what everything stands on: a folder imports only what comes after it. */
const order = [
  'main', 'app', 'pages', 'components', 'board', 'charts', 'page-services', 'wiring', 'services', 'platform', 'network',
  'utils', 'kit', 'records', 'rules', 'core',
]
const pure = ['records', 'rules', 'core']

function place(file) {
  const [top, next = ''] = path.relative(root, file).split(path.sep)
  return top === 'src' ? next.replace(/\.ts$/, '') : top
}

const importLines = {
  create(context) {
    const here = place(context.filename)
    const test = context.filename.endsWith('.test.ts')
    function check(node, source) {
      const name = source?.value
      if (typeof name !== 'string' || !/^(@\/|\.)/.test(name)) return
      const target = name.startsWith('@/') ? path.join(root, 'src', name.slice(2)) : path.resolve(path.dirname(context.filename), name)
      const there = place(target)
      const from = order.indexOf(here)
      const to = order.indexOf(there)
      if (to < 0 || here === there || test) return
      const fits = from >= 0 ? to > from : pure.includes(there) || here === 'e2e'
      if (!fits) context.report({ node, message: `${here} may not import ${there}: imports point one way (see tools/lint/plugin.mjs).` })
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
        if (callee.type === 'Identifier' && /^set(Timeout|Interval)$/.test(callee.name)) report(callee, callee.name)
        if (callee.type === 'MemberExpression' && callee.object.name === 'Date' && callee.property.name === 'now') report(callee, 'Date.now')
      },
      NewExpression(node) {
        if (node.callee.name === 'Date' && node.arguments.length === 0) report(node, 'new Date()')
      },
    }
  },
}

export default {
  meta: { name: 'project' },
  rules: { 'import-lines': importLines, 'one-clock': oneClock },
}
