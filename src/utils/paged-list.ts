import { reactive } from 'vue'
import { Newest } from '@/core/late'
import { nextFrame } from '@/kit/screen/frames'
import { tellLostLine } from './line-back'

/** A whole page at once would hold up the finger that scrolls. */
const rowsAtOnce = 4
/** What stands further down stays as it was read. */
const mostRenewed = 10

export interface ListPage<T> {
  rows: T[]
  finished: boolean
}

/** Answers the rows of a page, counted from 1; what it throws is shown to the user. */
type PageLoader<Row, Filters> = (page: number, filters: Filters) => ListPage<Row> | Promise<ListPage<Row>>

/** What a list has to know from which single rows go. */
interface RowRules<Row> {
  pageSize: number
  /** Tells the rows apart. */
  keyOf: (row: Row) => string | number
}

export interface PagedList<Row, Filters = object> {
  list: Row[]
  /** The page that is loaded next. */
  page: number
  loading: boolean
  finished: boolean
  refreshing: boolean
  /** A refresh that the user pulled down for. */
  pulling: boolean
  /** What the user reads about the last failure. */
  error: string
  filters: Filters
  load(): Promise<void>
  /** Starts anew from page 1; the rows stay until the new ones are there. */
  refresh(): Promise<void>
  /** The same, but with all pages that are shown: whoever comes back finds his place. */
  renew(): Promise<void>
  /** Repeats what failed. */
  retryList(): Promise<void>
  pullRefresh(): Promise<void>
  /** Empties the list at once. */
  applyFilters(patch: Partial<Filters>): Promise<void>
  reset(): void
}

export interface KeyedList<Row, Filters = object> extends PagedList<Row, Filters> {
  /** Takes out what the server has removed, too: its later rows have moved up, some to pages that were read before. */
  drop(isGone: (row: Row) => boolean): void
}

/** A list that grows page by page. Answers that a refresh, a reset or another filter has overtaken are dropped. */
export function usePagedList<Row>(loader: PageLoader<Row, object>): PagedList<Row>
export function usePagedList<Row, Filters extends object>(loader: PageLoader<Row, Filters>, initialFilters: Filters): PagedList<Row, Filters>
export function usePagedList<Row, Filters extends object>(loader: PageLoader<Row, Filters>, initialFilters: Filters, rules: RowRules<Row>): KeyedList<Row, Filters>
export function usePagedList<Row>(loader: PageLoader<Row, object>, initialFilters: object = {}, rules?: RowRules<Row>): KeyedList<Row> {
  const newest = new Newest()
  const keyOf = (row: Row) => rules?.keyOf(row) ?? row
  let refreshRun = Promise.resolve()
  let refreshFailed = false

  /** The pages from `first` to `last`, without what comes after the end of the list. */
  async function readPages(first: number, last: number): Promise<ListPage<Row> & { end: number }> {
    const filters = { ...paged.filters }
    if (first === last) return { ...await loader(first, filters), end: first }
    const pages = await Promise.all(Array.from({ length: last - first + 1 }, (_, more) => loader(first + more, filters)))
    const end = pages.findIndex(({ finished }) => finished)
    const read = end < 0 ? pages : pages.slice(0, end + 1)
    // A row that moves up between two answers comes twice.
    const rows = new Map(read.flatMap((page) => page.rows).map((row) => [keyOf(row), row]))
    return { rows: [...rows.values()], finished: end >= 0, end: first + read.length - 1 }
  }

  async function fetchPage(isRefresh: boolean, shown = 1): Promise<void> {
    const isNewest = newest.begin()
    const asked = isRefresh ? 1 : paged.page
    paged.loading = true
    paged.error = ''
    try {
      const { rows: loaded, finished, end } = await readPages(asked, isRefresh ? Math.min(shown, mostRenewed) : asked)
      if (!isNewest()) return
      if (shown > mostRenewed && !finished) return renewTop(loaded)
      const scrolling = !isRefresh && paged.list.length > 0
      const rows = scrolling ? without(paged.list, loaded) : loaded
      paged.list = scrolling ? [...paged.list, ...rows.slice(0, rowsAtOnce)] : rows
      for (let from = rowsAtOnce; scrolling && from < rows.length; from += rowsAtOnce) {
        await nextFrame()
        if (!isNewest()) return
        paged.list = [...paged.list, ...rows.slice(from, from + rowsAtOnce)]
      }
      paged.finished = finished
      paged.page = finished ? end : end + 1
    } catch (error) {
      if (!isNewest()) return
      refreshFailed = isRefresh
      paged.error = listErrorText(error)
    } finally {
      if (isNewest()) paged.loading = paged.refreshing = false
    }
  }

  /** What stands below goes on after the last of them that was here before. */
  function renewTop(rows: Row[]): void {
    const places = new Map(paged.list.map((row, place) => [keyOf(row), place]))
    const last = rows.flatMap((row) => places.get(keyOf(row)) ?? []).at(-1) ?? rows.length - 1
    paged.list = [...rows, ...without(rows, paged.list.slice(last + 1))]
    paged.page = nextPage()
  }

  function without(known: Row[], rows: Row[]): Row[] {
    const keys = new Set(known.map(keyOf))
    return rows.filter((row) => !keys.has(keyOf(row)))
  }

  /** When rows have gone, later ones have moved up to pages that were read before. */
  const nextPage = () => (rules ? Math.min(paged.page, Math.floor(paged.list.length / rules.pageSize) + 1) : paged.page)

  function startAnew(pages: number): Promise<void> {
    if (!paged.refreshing) {
      paged.refreshing = true
      refreshRun = fetchPage(true, pages)
    }
    return refreshRun
  }

  const paged: KeyedList<Row> = reactiveRecord<KeyedList<Row>>({
    list: [],
    page: 1,
    loading: false,
    finished: false,
    refreshing: false,
    pulling: false,
    error: '',
    filters: { ...initialFilters },
    async load() {
      if (!paged.loading && !paged.finished) await fetchPage(false)
    },
    refresh: () => startAnew(1),
    renew: () => startAnew(Math.max(1, paged.finished ? paged.page : paged.page - 1)),
    retryList: () => (refreshFailed ? paged.renew() : paged.load()),
    async pullRefresh() {
      if (paged.pulling) return
      paged.pulling = true
      try {
        await paged.refresh()
      } finally {
        paged.pulling = false
      }
    },
    async applyFilters(patch) {
      Object.assign(paged.filters, patch)
      paged.reset()
      tellLostLine()
      await paged.refresh()
    },
    reset() {
      newest.cancel()
      Object.assign(paged, { list: [], page: 1, loading: false, finished: false, refreshing: false, error: '' })
    },
    drop(isGone) {
      const list = paged.list.filter((row) => !isGone(row))
      if (list.length === paged.list.length) return
      const { loading, refreshing } = paged
      // What is on its way was counted before.
      newest.cancel()
      Object.assign(paged, { list, loading: false, refreshing: false })
      paged.page = nextPage()
      if (refreshing) void paged.renew()
      else if (loading || list.length === 0) void paged.load()
    },
  })
  return paged
}

/** Messages in other words than the user's are for developers. */
function listErrorText(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error ?? '')
  if (/timeout|超时/i.test(text)) return '加载超时，请重试'
  if (/request:fail|fetch|network|socket|discover|econn|xhr|dial|跨域|wssRuntimeConfig/i.test(text)) return '加载失败，请检查网络后重试'
  return /\p{Script=Han}/u.test(text) ? text : '加载失败，请重试'
}

/** Rows hold no refs, so nothing is unwrapped and the type stays. */
function reactiveRecord<T extends object>(record: T): T
function reactiveRecord(record: object): object {
  return reactive(record)
}
