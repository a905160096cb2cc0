/*
 * Checks that wins survive lost requests, lost answers and a change of account without being
 * counted twice. The fake service can be cut off at two points, and the real storage holds both
 * the progress and the wins still to be sent. A win is recorded and reported in two separate
 * calls, as the code under test expects: recording raises the local count, reporting queues the
 * win and sends the queue.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { itemKeys, removeItem, writeItem } from '@/kit/storage'
import { createEndingProgress, normalizeCatalogProgress, readCatalogProgress, recordCatalogWin } from './ending-progress'
import { catalogStatusText, countPracticedEndings } from './ending-status'

const signIn = (uid: number) => writeItem('userinfo', { uid })

/** A service that counts each id once, and can be cut off: before a request arrives, or before its answer does. */
function service() {
  // Keyed by the report's id, so a win that is sent again replaces its entry and the size stays
  // the number of wins.
  const wins = new Map<string, number>()
  const state = { cut: '' as '' | 'request' | 'answer' }
  const callApiAsUser = vi.fn()
  callApiAsUser.mockImplementation(async (_controller: string, op: string, body: { id: string; item: string; moves: number }) => {
    if (state.cut === 'request') throw new Error('offline')
    if (op === 'ending_catalog_pass' && body.item === 'gone') return { errno: 40001, message: '参数错误', data: null }
    if (op === 'ending_catalog_pass') wins.set(body.id, body.moves)
    // Comes after the win has been counted: the service knows it, but the sender doesn't and will
    // send the same id again.
    if (state.cut === 'answer') throw new Error('offline')
    const row = { item_id: 'r-vs-n', wins: wins.size, best_moves: Math.min(...wins.values()), updatetime: 5 }
    return { errno: 0, message: '', data: op === 'ending_catalog_pass' ? row : { items: wins.size ? [row] : [] } }
  })
  return { state, wins, callApiAsUser, ...createEndingProgress({ callApiAsUser }) }
}

beforeEach(() => {
  for (const key of itemKeys()) removeItem(key)
  signIn(7)
})

const countOf = (id = 'r-vs-n') => readCatalogProgress()[id]?.wins ?? 0

it('counts a win once, however late the service hears of it', async () => {
  const { state, wins, reportCatalogPass, fetchCatalogProgress } = service()
  // In the second round the queue still starts with the first win; its answer is lost, so the
  // second win waits behind it.
  for (const cut of ['request', 'answer'] as const) {
    state.cut = cut
    recordCatalogWin(readCatalogProgress(), 'r-vs-n', 9)
    expect(await reportCatalogPass('r-vs-n', 9, 0)).toBeNull()
  }
  expect(await fetchCatalogProgress()).toMatchObject({ fromCache: true, progress: { 'r-vs-n': { wins: 2, best: 9 } } })
  state.cut = ''
  // With the queue sent, the service's row replaces the local one, which the updatetime of 5
  // shows.
  expect(await fetchCatalogProgress()).toEqual({ fromCache: false, progress: { 'r-vs-n': { wins: 2, best: 9, updatetime: 5 } } })
  expect(wins.size).toBe(2)
})

it('gives up what the service calls invalid, and goes on with the next', async () => {
  const { state, reportCatalogPass } = service()
  state.cut = 'request'
  // Stays queued, and is therefore sent ahead of the next win. Its refusal as invalid takes it off
  // the queue; otherwise it would block the wins behind it.
  await reportCatalogPass('gone', 3, 0)
  state.cut = ''
  recordCatalogWin(readCatalogProgress(), 'r-vs-n', 5)
  expect(await reportCatalogPass('r-vs-n', 5, 0)).toMatchObject({ wins: 1, best: 5 })
})

it('keeps the wins of an account that leaves', async () => {
  const { state, wins, reportCatalogPass, fetchCatalogProgress } = service()
  state.cut = 'request'
  recordCatalogWin(readCatalogProgress(), 'r-vs-n', 9)
  await reportCatalogPass('r-vs-n', 9, 0)
  signIn(8)
  state.cut = ''
  await fetchCatalogProgress()
  // User 8 neither sees the win nor sends it: the queue is part of the account's record and waits
  // there for user 7.
  expect([countOf(), wins.size]).toEqual([0, 0])
  signIn(7)
  expect(countOf()).toBe(1)
  await fetchCatalogProgress()
  expect([countOf(), wins.size]).toEqual([1, 1])
})

it('leaves a row alone when the answer has no counts', async () => {
  const { callApiAsUser, reportCatalogPass } = service()
  recordCatalogWin(readCatalogProgress(), 'r-vs-n', 9)
  // A success without counts still confirms the win, but the locally recorded row stays.
  callApiAsUser.mockResolvedValueOnce({ errno: 0, message: '', data: {} })
  expect(await reportCatalogPass('r-vs-n', 9, 0)).toMatchObject({ wins: 1, best: 9 })
})

it('reads whatever was sent or stored', () => {
  // The upper-case id fails the pattern and the 5 is no row; 3.7 is cut to 3 and -2 raised to 0.
  const rows = [{ item_id: 'R-VS-N', wins: 1 }, { id: 'r-vs-n', wins: '3.7', best: -2 }, 5]
  expect(normalizeCatalogProgress(rows)).toEqual({ 'r-vs-n': { wins: 3, best: 0, updatetime: 0 } })
  expect(normalizeCatalogProgress('x')).toEqual({})
  // 12 moves are more than the best of 9, so just the wins go up.
  const progress = recordCatalogWin({ 'r-vs-n': { wins: 2, best: 9, updatetime: 0 } }, 'r-vs-n', 12)
  expect(progress['r-vs-n']).toMatchObject({ wins: 3, best: 9 })
  expect([undefined, progress['r-vs-n'], { wins: 1, best: 0, updatetime: 0 }].map(catalogStatusText)).toEqual(['未练', '已胜 3 次 · 最少 9 回合', '已胜 1 次'])
  expect(countPracticedEndings(progress)).toEqual({ practiced: 1, total: 36 })
})
