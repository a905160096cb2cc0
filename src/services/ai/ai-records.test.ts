/*
 * Checks what an AI game leaves outside its controller: the unfinished game stored for each user,
 * the level rows read from the service's list, and the two handoffs that can be taken once within
 * a time limit. Signing in is only a write of the user record to storage, so a test can switch
 * users between a save and a read. Storage and the pending handoffs outlive a single test, so each
 * test must use up or remove what it wrote.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openPage, relaunch } from '@/kit/pages'
import { readItem, removeItem, writeItem } from '@/kit/storage'
import { parsePosition } from '@/rules/position'
import { clearAiHistory, readAiHistory, writeAiHistory } from './ai-history'
import { normalizeAiLevels } from './ai-levels'
import { openAiRoom, takeAiRoomHandoff } from './ai-room-handoff'
import { takeEditedPosition, writeEditedPosition } from '@/services/position-editor'
import { AiTable, level } from './testing/ai-table'

vi.mock('@/kit/pages', () => ({ openPage: vi.fn(() => Promise.resolve()), relaunch: vi.fn(() => Promise.resolve()) }))

/**
 * The shared place of older saves; a user's own game lies under this key with a colon and the uid
 * added, so the cleanup below doesn't reach it.
 */
const historyKey = '__velk_aiHistory__'
const signIn = (uid: number) => writeItem('userinfo', { uid })

afterEach(() => {
  vi.useRealTimers()
  removeItem(historyKey)
})

it('keeps an unfinished game for the user who plays it', async () => {
  signIn(7)
  const table = new AiTable()
  await table.start({ userSide: 'black', start: parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 w') })
  await table.play('a0a1')
  // The login ends before the save: the game must still be filed under the uid it began with, and
  // a reader without that login must not see it.
  removeItem('userinfo')
  writeAiHistory(table.controller, { levelId: 2, flip: true, uid: '7' })
  expect(readAiHistory()).toBeNull()
  signIn(7)
  // The start position is stored as text and parsed again on reading, so equality here covers the
  // whole round trip.
  const config = { levelRow: level, userSide: 'black', start: parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 w') }
  const saved = { v: 1, ts: expect.any(Number), config, levelId: 2, moves: ['a0a1'], flip: true, uid: '7' }
  expect(readAiHistory()).toEqual(saved)

  signIn(8)
  expect(readAiHistory()).toBeNull()
  // Saving for 8 writes to another key; the last reads for 7 show that neither this nor the
  // clearing touched the first game.
  writeAiHistory(table.controller, { levelId: 3, flip: false, uid: '8' })
  expect(readAiHistory()).toMatchObject({ levelId: 3, uid: '8' })
  clearAiHistory('8')
  expect(readAiHistory()).toBeNull()
  signIn(7)
  expect(readAiHistory()).toEqual(saved)
  clearAiHistory('7')
  expect(readAiHistory()).toBeNull()
})

it('reads older saved games and removes broken ones', () => {
  // Without a uid the record belongs to whoever reads it. The level number given as text and the
  // capitals in the move are put right on reading.
  const record = { v: 1, ts: 5, config: { levelRow: null, userSide: 'red' }, levelId: '3', moves: ['H2E2'] }
  writeItem(historyKey, JSON.stringify(record))
  expect(readAiHistory()).toEqual({ ...record, levelId: 3, moves: ['h2e2'] })
  // Each change spoils one field. A single bad move, here the one with a trailing plus, rejects
  // the whole game, since the moves after it would have no position to stand on.
  const broken = [{ v: 2 }, { config: null }, { config: { userSide: 'white' } }, { moves: [] }, { moves: ['h2e2', 'h9g7+'] }]
  for (const change of broken) {
    writeItem(historyKey, JSON.stringify({ ...record, ...change }))
    // The array is evaluated from left to right, so the second entry shows the storage after the
    // read has removed the record.
    expect([readAiHistory(), readItem(historyKey)]).toEqual([null, undefined])
  }
})

it('hands a game to its room once, within 15 s', async () => {
  vi.useFakeTimers()
  const args = { config: { levelRow: level, userSide: 'red' }, levelId: 2 } as const
  await openAiRoom(args)
  // The limit is inclusive: at 15 000 ms the handoff still counts, at 15 001 it is dropped.
  vi.advanceTimersByTime(15_000)
  expect([takeAiRoomHandoff(), takeAiRoomHandoff()]).toEqual([args, null])
  // When the page can't be opened, the room is reached by a relaunch; the handoff was stored
  // before either, so it is still there to take.
  vi.mocked(openPage).mockRejectedValueOnce(new Error('full'))
  await openAiRoom(args)
  expect(relaunch).toHaveBeenCalledWith('/pages/play/ai-room')
  vi.advanceTimersByTime(15_001)
  expect(takeAiRoomHandoff()).toBeNull()
})

it('hands an edited position over once, within 10 minutes', () => {
  vi.useFakeTimers()
  const position = parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 b')
  writeEditedPosition(position)
  vi.advanceTimersByTime(600_000)
  expect([takeEditedPosition(), takeEditedPosition()]).toEqual([position, null])
  writeEditedPosition(position)
  vi.advanceTimersByTime(600_001)
  expect(takeEditedPosition()).toBeNull()
})

it('reads the levels in the order of their numbers', () => {
  // The null entry is dropped before the rows are numbered, so key 10 becomes index 2 and gets its
  // default name from that. A Cjk of null is kept, as only undefined leaves it out.
  const rows = normalizeAiLevels({ 2: { name: '二', vip: '1' }, 10: { level: 5, Cjk: null }, 1: { name: '一', vip: '0' }, 3: null })
  expect(rows).toEqual([
    { index: 0, name: '一', level: '16', caltime: '0', kaiju: '4|10,10|', vip: false },
    { index: 1, name: '二', level: '16', caltime: '0', kaiju: '4|10,10|', vip: true },
    { index: 2, name: '第3级', level: '5', caltime: '0', kaiju: '4|10,10|', Cjk: null, vip: false },
  ])
  expect([normalizeAiLevels([7, { name: 'x' }]).length, normalizeAiLevels('x')]).toEqual([1, []])
})
