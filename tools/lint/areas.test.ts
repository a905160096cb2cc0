/*
 * Finds components that only one page area uses, or that no page uses, and fails with the place to
 * move them to. Imports are read as text and turned round into `users`, a map from a file to those
 * that import it. The test walks up that map from each component until it meets pages or other top
 * folders, so the map has to be filled first.
 */
import { readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, it } from 'vitest'

const src = path.resolve(import.meta.dirname, '../../src')
const files = new Set(readdirSync(src, { recursive: true, encoding: 'utf8' })
  .map((name) => name.replaceAll(path.sep, '/'))
  .filter((name) => /\.(ts|vue)$/.test(name) && !name.endsWith('.test.ts')))

function importsOf(file: string): string[] {
  // Only paths in single quotes that start with `@/` or a dot count; packages are passed over.
  const lines = readFileSync(path.join(src, file), 'utf8').matchAll(/\b(?:from|import)\b\s*\(?\s*'(@\/|\.[^']*\/)([^']+)'/g)
  return [...lines].flatMap(([, folder, name]) => {
    // In `pages/play/Room.vue`, `'../../kit/button'` splits into `../../kit/` and `button` and
    // gives `kit/button`, which is then looked up as it is, with `.ts` and with `.vue`.
    const target = folder === '@/' ? name : path.posix.join(path.posix.dirname(file), folder, name)
    return [target, `${target}.ts`, `${target}.vue`].filter((found) => files.has(found))
  })
}

const users = new Map<string, string[]>()
for (const file of files) for (const used of importsOf(file)) users.set(used, [...(users.get(used) ?? []), file])

/** Where a component ends up, also inside of others: areas of pages, or "app" for all of them. Samples show what others use. */
function placesOf(component: string, seen = new Set<string>()): Set<string> {
  const places = new Set<string>()
  for (const user of users.get(component) ?? []) {
    // `seen` is shared by the whole walk, so components that import each other don't send it round
    // in circles.
    if (seen.has(user)) continue
    seen.add(user)
    const [top, area] = user.split('/')
    if (top === 'components') for (const place of placesOf(user, seen)) places.add(place)
    else if (top !== 'pages') places.add('app')
    else if (area !== 'samples') places.add(area)
  }
  return places
}

it('keeps among the components only what several areas use', () => {
  const misplaced = [...files].filter((file) => file.startsWith('components/')).flatMap((component) => {
    const [place, ...others] = placesOf(component)
    // When `app` isn't the first place found, `others` has something in it, and the component
    // passes all the same.
    if (place === 'app' || others.length > 0) return []
    return place ? `src/${component} serves one area alone: move it to src/pages/${place}/` : `src/${component} serves no page`
  })
  expect(misplaced).toEqual([])
})
