/*
 * Drives the list with a loader whose answers the test gives by hand, so that they can come late
 * or out of order. Requests are noted in `asked` with page and filter; a test settles them in the
 * order it wants, then compares rows, flags and the pages asked for. The table at the end checks
 * how errors are worded.
 */
import { describe, expect, it } from 'vitest'
import { usePagedList, type ListPage } from './paged-list'

type Page = ListPage<string>

/** Answers when the test says so. */
function setUp() {
  const asked: { page: number; kind: string; answer(page: Page): Promise<void>; fail(error: unknown): Promise<void> }[] = []
  const list = usePagedList<string, { kind: string }>(
    (page, { kind }) => new Promise((resolve, reject) => {
      const then = <T>(settle: (value: T) => void) => async (value: T) => {
        settle(value)
        // Lets the list work through its promise callbacks before the test goes on.
        await new Promise(setImmediate)
      }
      asked.push({ page, kind, answer: then(resolve), fail: then(reject) })
    }),
    { kind: 'a' },
    { pageSize: 2, keyOf: (row) => row },
  )
  return { list, asked }
}

const more = (...rows: string[]): Page => ({ rows, finished: false })
const last = (...rows: string[]): Page => ({ rows, finished: true })

describe('a paged list', () => {
  it('grows until its end and asks a failed page again', async () => {
    const { list, asked } = setUp()
    void list.load()
    void list.load()
    await asked[0]!.answer(more('1'))
    void list.load()
    await asked[1]!.fail(new Error('稍后再来'))
    expect(list).toMatchObject({ list: ['1'], page: 2, loading: false, finished: false, error: '稍后再来' })
    // The page number moves on only after success, so this asks for page 2 again.
    void list.retryList()
    expect(list.error).toBe('')
    await asked[2]!.answer(last('2'))
    await list.load()
    expect(asked.map(({ page }) => page)).toEqual([1, 2, 2])
    expect(list).toMatchObject({ list: ['1', '2'], page: 2, finished: true })
  })

  it('drops what a refresh has overtaken, and joins refreshes', async () => {
    const { list, asked } = setUp()
    void list.load()
    const both = [list.refresh(), list.pullRefresh()]
    // Overtaken by the refresh: its rows are dropped, and it must not end the loading state of the
    // newer run either.
    await asked[0]!.answer(more('old'))
    expect(list).toMatchObject({ list: [], loading: true, refreshing: true, pulling: true })
    await asked[1]!.answer(more('new'))
    await Promise.all(both)
    expect(list).toMatchObject({ list: ['new'], loading: false, refreshing: false, pulling: false })
    void list.refresh()
    expect(list.list).toEqual(['new'])
    await asked[2]!.fail('')
    // After a failed refresh this starts from page 1, not from page 2 as a load would.
    void list.retryList()
    expect(asked.map(({ page }) => page)).toEqual([1, 1, 1, 1])
  })

  it('never shows rows of another filter', async () => {
    const { list, asked } = setUp()
    void list.refresh()
    await asked[0]!.answer(more('a1'))
    void list.load()
    void list.applyFilters({ kind: 'b' })
    expect(list.list).toEqual([])
    // The new filter has cancelled this load, so its rows are dropped though they come first.
    await asked[1]!.answer(more('a2'))
    expect(list).toMatchObject({ list: [], loading: true })
    await asked[2]!.answer(last('b1'))
    expect(asked.map(({ kind }) => kind)).toEqual(['a', 'a', 'b'])
    expect(list.list).toEqual(['b1'])
  })

  it('misses no row and shows none twice when one has gone', async () => {
    const { list, asked } = setUp()
    void list.load()
    await asked[0]!.answer(more('1', '2'))
    void list.load()
    // One row is left and a page holds two, so floor(1 / 2) + 1 makes page 1 the next. The load
    // under way still counted the gone row and is replaced.
    list.drop((row) => row === '1')
    await asked[1]!.answer(more('3', '4'))
    expect(list).toMatchObject({ list: ['2'], loading: true })
    await asked[2]!.answer(more('2', '3'))
    expect(list).toMatchObject({ list: ['2', '3'], loading: false })
    void list.load()
    await asked[3]!.answer(last('4'))
    expect([asked.map(({ page }) => page), list.list]).toEqual([[1, 2, 1, 2], ['2', '3', '4']])
  })

  it('reads all that is shown again for whoever comes back', async () => {
    const { list, asked } = setUp()
    void list.renew()
    await asked[0]!.answer(more('1', '2'))
    void list.load()
    await asked[1]!.answer(more('3', '4'))
    void list.renew()
    expect(list.list).toEqual(['1', '2', '3', '4'])
    await asked[3]!.answer(more('2', '3'))
    // The second page has answered first, yet rows stand in page order. Row 2 comes on both pages
    // and is kept once.
    await asked[2]!.answer(more('0', '2'))
    void list.load()
    await asked[4]!.answer(last('4'))
    expect([asked.map(({ page }) => page), list.list]).toEqual([[1, 2, 1, 2, 3], ['0', '2', '3', '4']])
    // The list ended at page 3, so three pages are read; the first now says it is the end, and the
    // others are left out.
    void list.renew()
    for (const [index, page] of [last('4'), last(), last()].entries()) await asked[5 + index]!.answer(page)
    expect(list).toMatchObject({ list: ['4'], page: 1, finished: true })
  })

  it('keeps the rows below those that are read again', async () => {
    const { list, asked } = setUp()
    const pages = Array.from({ length: 12 }, (_, page) => [`${page}a`, `${page}b`])
    for (const [index, rows] of pages.entries()) {
      void list.load()
      await asked[index]!.answer(more(...rows))
    }
    void list.renew()
    // One has come, and one from below has moved up.
    const now = ['new', '11a', ...pages.flat().filter((row) => row !== '11a')]
    // The ten pages end with 8b, at place 17 of the old list, so the old rows go on from 9a,
    // without 11a, which already stands on top. That makes 25 rows, and floor(25 / 2) + 1 gives
    // page 13.
    for (let page = 0; page < 10; page++) await asked[12 + page]!.answer(more(...now.slice(2 * page, 2 * page + 2)))
    expect([asked.length, list.list, list.page, list.loading]).toEqual([22, now, 13, false])
  })

  // The first text also matches the network words, but timeout is tested before them. Chinese text
  // is shown as it is only when none of those words is in it.
  it.each([
    [new Error('request:fail timeout'), '加载超时，请重试'],
    [new Error('连接游戏服超时（>8000ms）'), '加载超时，请重试'],
    [new Error('Failed to fetch'), '加载失败，请检查网络后重试'],
    [new Error('xhr poll error'), '加载失败，请检查网络后重试'],
    [new Error('socket closed'), '加载失败，请检查网络后重试'],
    [new Error('游戏服地址未配置：请先完成 HTTP 登录（getWsServer）或在 Storage 配置 wssRuntimeConfig.host/port'), '加载失败，请检查网络后重试'],
    ['课程已下架', '课程已下架'],
    [new Error(''), '加载失败，请重试'],
    [new TypeError('x is undefined'), '加载失败，请重试'],
  ])('tells of %s as %s', async (error, text) => {
    const list = usePagedList(() => {
      throw error
    })
    await list.refresh()
    expect(list).toMatchObject({ error: text, loading: false, refreshing: false })
  })
})
