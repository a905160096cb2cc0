/*
 * Checks which game a room opens with when a fresh choice, a saved game and the page's query
 * compete, and which position that game begins from. The saved game is written straight to storage
 * and removed after each test, so that no test sees another's.
 */
import { afterEach, expect, it, vi } from 'vitest'
import type { Query } from '@/kit/pages'
import { removeItem, writeItem } from '@/kit/storage'
import { parsePosition, startPosition } from '@/rules/position'
import { openAiRoom } from '@/services/ai/ai-room-handoff'
import { firstPositionOf, takeRoomEntry } from './room-entry'

// Opening a page resolves at once and does nothing here; only the choice left by openAiRoom
// matters.
vi.mock('@/kit/pages', () => ({ openPage: () => Promise.resolve() }))

const row = { index: 2, name: '入门', level: '3', caltime: '0', kaiju: '1', vip: false }
const red = { levelRow: row, userSide: 'red' as const }

/**
 * One ply on a turned board, so that a resumed game can be told from a new one with no moves and
 * flip false.
 */
function save(config: object): void {
  writeItem('__velk_aiHistory__', JSON.stringify({ v: 1, ts: 1, config, levelId: 2, moves: ['h2e2'], flip: true }))
}

afterEach(() => removeItem('__velk_aiHistory__'))

it('prefers what was just chosen to what is saved, and both to nothing', async () => {
  const query = { level_id: '2', row: encodeURIComponent(JSON.stringify(row)), userSide: 'red' }
  // The second row decodes to text that isn't JSON. It counts as no level, and with nothing saved
  // the result is null.
  expect([takeRoomEntry({}), takeRoomEntry({ row: '%7Bbroken' })]).toEqual([null, null])
  expect(takeRoomEntry(query)).toMatchObject({ levelId: 2, config: { userSide: 'red', levelRow: { level: '3', index: 2 } }, moves: [] })

  save(red)
  const saved = { levelId: 2, moves: ['h2e2'], flip: true }
  const resuming: Query[] = [{}, { resume: '1' }, query]
  // The full query resumes too, since its side and level match those of the saved game.
  expect(resuming.map(takeRoomEntry)).toMatchObject([saved, saved, saved])
  expect(takeRoomEntry({ ...query, userSide: 'black' })).toMatchObject({ config: { userSide: 'black' }, moves: [], flip: false })
  await openAiRoom({ config: red, levelId: 2 })
  // The same config as the saved one, yet a new game: a handed-over choice is not compared with
  // what is saved.
  expect(takeRoomEntry({})).toEqual({ config: red, levelId: 2, moves: [], flip: false })
})

it('knows the first position, and takes no position that is none', () => {
  const fen = encodeURIComponent('4k4/9/9/9/9/9/9/9/9/R2K5 b - - 0 1')
  const entry = takeRoomEntry({ fen, level_id: '-4' })
  expect(entry).toMatchObject({ levelId: 0, config: { start: parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 b') } })
  // Black's king steps from e9 to f9, after which it is red's turn.
  expect(entry && firstPositionOf({ ...entry, moves: ['e9f9'] })).toEqual(parsePosition('5k3/9/9/9/9/9/9/9/9/R2K5'))
  expect(takeRoomEntry({ fen: '9/9 w' })).toBeNull()
  expect(firstPositionOf({ config: red, levelId: 0, moves: [], flip: false })).toBe(startPosition)
})
