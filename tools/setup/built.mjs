/*
 * Rebuilds the app only when its sources have changed. A text with a line for each source file is
 * compared with the one kept in the output folder by the last build.
 */
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { bin, root } from './run.mjs'

const sources = ['index.html', 'vite.config.ts', 'package-lock.json', 'tsconfig.json', 'tools/engines', 'tools/first-page', 'tools/icons', 'tools/parts', 'src', 'public']
const folders = { production: 'dist', test: 'dist-test' }

/** Builds the app unless the last build saw the same sources: names, sizes and dates. */
export async function ensureBuilt(mode = 'production') {
  const folder = folders[mode]
  const mark = path.join(root, folder, '.sources')
  const now = sources.flatMap((name) => list(path.join(root, name))).join('\n')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === now) return
  console.log(`Building the app (${folder}) …`)
  await bin('vite', ['build', '--mode', mode, '--logLevel', 'warn'], { quiet: true })
  // Written only once the build has succeeded, so a failed one is tried again next time.
  writeFileSync(mark, now)
}

/**
 * A folder gives the lines of all it holds, sorted so that the order of reading can't look like a
 * change. Hidden files, tests and the public libs are left out and cause no rebuild.
 */
function list(place) {
  const facts = statSync(place)
  if (!facts.isDirectory()) return [`${path.relative(root, place)} ${facts.size} ${facts.mtimeMs}`]
  return readdirSync(place)
    .filter((name) => !name.startsWith('.') && !name.endsWith('.test.ts') && path.join(place, name) !== path.join(root, 'public/static/libs'))
    .sort()
    .flatMap((name) => list(path.join(place, name)))
}
