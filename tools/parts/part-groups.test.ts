import { expect, it } from 'vitest'
import { groupSources, type Source } from './part-groups'

/** Each with what it imports; pages begin with a capital letter. */
function grouped(imports: Record<string, string>, sizes: Record<string, number> = {}): string[] {
  const sources = Object.entries(imports).map(([id, others]): [string, Source] =>
    [id, { size: sizes[id] ?? 100, imports: others.split(' ').filter(Boolean), isEntry: /^[A-Z]/.test(id) }])
  const files = groupSources(new Map(sources), 'Home')
  return [...new Set(files.values())].map((file) => [...files].flatMap(([id, its]) => (its === file ? [id] : [])).sort().join(' ')).sort()
}

it('puts what pages share into few files, and what the first page needs into its own', () => {
  const pages = { Home: 'frame', Room: 'frame board clock chat', Review: 'frame board chart', Chat: 'chat', frame: '', board: '', clock: '', chart: '', chat: '' }
  expect(grouped(pages)).toEqual(['Home frame', 'board chat'])
  // Whoever opens the chat would load the whole board.
  expect(grouped(pages, { board: 90_000 })).toEqual(['Home frame', 'board', 'chat'])
  // Or all that one of them brings along.
  const imports = { Home: '', Room: 'board clock', Review: 'board clock', Table: 'board', board: '', clock: 'Film', Film: '' }
  expect(grouped(imports, { Film: 90_000 })).toEqual(['Home', 'board', 'clock'])
})

it('makes no files that wait for each other', () => {
  // The table between the two is a page itself.
  const files = grouped({ Home: '', Room: 'rules Table', Review: 'rules Table', Table: 'rules', Club: 'Table marks', rules: 'marks', marks: '' })
  expect(files).toEqual(['Home', 'marks rules'])
  const far = grouped({ Home: '', One: 'top', Two: 'top', Three: 'Middle', top: 'Middle', Middle: 'low', low: '' })
  expect(far).toEqual(['Home', 'low', 'top'])
})
