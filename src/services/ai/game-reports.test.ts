/*
 * Tests the delivery of finished games with a hand-driven clock, stubbed services and the real
 * storage helpers. Calls to `start` share nothing but the storage, so a second call shows what
 * outlives a restart. Storage is emptied before each test because undelivered games stay in it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { itemKeys, removeItem, writeItem } from '@/kit/storage'
import { GameReports, type GameReport } from './game-reports'

const signIn = (uid: number) => writeItem('userinfo', { uid })
const body = { moves: '', source: 'man_machine', fen: '', newnotes: '[]', chessid: '', gid: 'a' } as const
const game: GameReport = { body, rank: { levelId: 3, result: 1 }, gid: 'a' }
const refusal = (errno: number) => ({ errno, message: '', data: null })
const saved = { errno: 0, message: '', data: { chessid: 7 } }

/** The app as it starts anew on the same device. */
function start() {
  const clock = new ManualClock()
  const saveChess = vi.fn()
  const submitAiRank = vi.fn()
  const ensureConnected = vi.fn(async () => {})
  const reports = new GameReports({ clock, records: { saveChess }, computerApi: { submitAiRank }, ensureConnected })
  return { clock, saveChess, submitAiRank, ensureConnected, reports }
}

/**
 * Each undelivered game has a key of its own, so this is the number of games still waiting.
 */
const kept = () => itemKeys().filter((key) => key.includes('kept')).length

beforeEach(() => {
  for (const key of itemKeys()) removeItem(key)
  signIn(1)
})

it('tries until the service has the record and the result, and says so late', async () => {
  const { clock, saveChess, submitAiRank, reports } = start()
  saveChess.mockRejectedValueOnce(new Error('offline')).mockResolvedValue(saved)
  submitAiRank.mockResolvedValueOnce(refusal(-1)).mockResolvedValueOnce(refusal(50000)).mockResolvedValueOnce(refusal(0))
  const answer = vi.fn()
  void reports.report(game, '1').then(answer)
  await clock.advance(10_000)
  await clock.advance(20_000)
  // The first try fails at the record and never reaches the ranking. By 30 s the ranking has
  // answered -1 and 50000, which both leave the matter open, so the game is still kept.
  expect([submitAiRank.mock.calls.length, kept(), answer.mock.calls]).toEqual([2, 1, []])
  await clock.advance(40_000)
  expect([submitAiRank.mock.lastCall, kept(), answer.mock.calls, clock.pending]).toEqual([[1, 3, 'a'], 0, [[7]], 0])
})

it('keeps results over a restart, each for its user', async () => {
  const first = start()
  // The user changes while the connection is awaited, so the ownership check after it stops the
  // game of user 1 from going out under user 2.
  first.ensureConnected.mockImplementationOnce(async () => {
    signIn(2)
  })
  void first.reports.report(game, '1')
  await first.clock.advance(0)
  void first.reports.report({ ...game, body: null, gid: 'b' }, '1')
  await first.clock.advance(0)
  expect([first.saveChess.mock.calls, first.submitAiRank.mock.calls, kept()]).toEqual([[], [], 2])
  const { clock, saveChess, submitAiRank, reports } = start()
  saveChess.mockResolvedValue(saved)
  submitAiRank.mockResolvedValue(refusal(40000))
  reports.sendAll()
  await clock.advance(0)
  expect([saveChess.mock.calls.length, kept()]).toEqual([0, 2])
  signIn(1)
  // Two calls in a row still send the game once. The refusal 40000 counts as a decision, so
  // nothing is kept afterwards.
  reports.sendAll()
  reports.sendAll()
  await clock.advance(0)
  expect([saveChess.mock.calls, kept()]).toEqual([[[body]], 0])
})

it('sends a game once that the service couldn’t know again', async () => {
  const { clock, submitAiRank, reports } = start()
  submitAiRank.mockRejectedValue(new Error('offline'))
  expect(await reports.report({ ...game, body: null, gid: '' }, '1')).toBe(0)
  await clock.advance(600_000)
  expect([submitAiRank.mock.calls.length, kept()]).toEqual([1, 0])
})
