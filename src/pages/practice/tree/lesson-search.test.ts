/*
 * Checks the lesson search against a faked tree service that notes each query it gets. One test
 * walks through a failure, a retry, repeated searches and the chapters of a found lesson, and the
 * order matters: what earlier steps left in the module's memory decides which later ones still
 * reach the service.
 */
import { expect, it, vi } from 'vitest'
import type { LessonTreeQuery } from '@/core/protocol/trees'
import { OpeningTreeSession } from '@/services/practice/opening-tree-session'
import { useLessonSearch } from './lesson-search'

/**
 * Vitest lifts `vi.mock` above the imports, so the object that the fakes use has to be hoisted
 * with them. The test steers the fakes by changing its fields.
 */
const service = vi.hoisted(() => ({ rows: [] as object[], isOnline: true, asked: [] as LessonTreeQuery[] }))

vi.mock('@/utils/usage/track', () => ({ trackEvent: () => {}, setTrackUid: () => {} }))
vi.mock('@/page-services', () => ({
  treeService: {
    async getQpzj(query: LessonTreeQuery) {
      service.asked.push(query)
      if (!service.isOnline) throw new Error('socket not connected')
      return { errno: 0, message: '', data: service.rows }
    },
  },
}))
vi.mock('@/wiring', () => ({
  ensureSocketConnected: async () => {},
}))

const unasked = async () => ({ errno: 1, message: '', data: [] })
/**
 * The search needs a session as an argument, but this test passes its positions directly, so these
 * stubs have nothing to deliver.
 */
const session = new OpeningTreeSession({
  trees: { getUserTree: unasked, getQpzj: unasked, getChessesByFen: async () => ({ rows: [], finished: true }) },
  engine: { getScore: async () => ({ errno: 1, message: '', data: { score: 0 } }) },
  ensureConnected: async () => {},
})

it('remembers what it has found, not that it has failed, and looks for chapters with the same position', async () => {
  const search = useLessonSearch(session, { cateType: 'all', infoUid: 0, role: 'r' })
  // `openLessonPopup` returns nothing to wait for, so this polls until the position has been taken
  // over and loading has ended.
  const look = (fen: string) => expect.poll(() => [search.lessons.filters.fen, search.lessons.loading]).toEqual([fen, false])
  service.isOnline = false
  search.openLessonPopup('当前局面', 'a w')
  await look('a w')
  expect(search.lessons.error).toBe('加载失败，请检查网络后重试')

  Object.assign(service, { isOnline: true, rows: [{ id: 5, bookname: '屏风马' }] })
  await search.lessons.retryList()
  for (const fen of ['b b', 'a w']) {
    search.openLessonPopup('', fen)
    await look(fen)
  }
  // Four lookups make three queries: the failed 'a w', its retry and 'b b'. The last 'a w' comes
  // from memory.
  expect([search.lessons.list[0]?.bookname, service.asked.map(({ fen }) => fen)]).toEqual(['屏风马', ['a w', 'a w', 'b b']])

  const [lesson] = search.lessons.list
  // An empty answer isn't remembered, so the same query goes out again in the second round and
  // finds its one row.
  for (const rows of [[], [{ id: 1, title: '第一讲' }]]) {
    service.rows = rows
    expect(await search.loadSections(lesson)).toHaveLength(rows.length)
    expect(service.asked.at(-1)).toEqual({ type: 'all', lid: 5, infoUid: 5, op: 'getSectionsBylid', fen: 'a w' })
  }
})
