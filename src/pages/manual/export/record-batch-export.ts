/*
 * Copies many records to the clipboard as one PGN text. An export runs in a fixed order:
 * membership, the choice between ticked records and the whole list, the day's allowance,
 * collecting ids, confirming, converting, copying. Ids are gathered into one Choice, which keeps
 * practice records apart so that they can be counted as skipped. A flag keeps a second export from
 * starting during the work, and another stops the steps once the user has left the page. The day's
 * count grows only after the text has reached the clipboard.
 */
import { onScopeDispose } from 'vue'
import { useAiMember } from '@/components/analysis/member'
import type { Ticks } from '@/components/lists/ticks'
import { loadRecordListPage, type RecordList } from '@/components/records/record-lists'
import { isPracticeArchive, type RecordRowVm } from '@/components/records/record-row'
import { loadStoredRecord } from '@/components/records/stored-record'
import { positive, record } from '@/core/json'
import { copyText } from '@/kit/clipboard'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { gateRecordExportBatch } from '@/services/membership/purchase-gate'
import { chooseAction } from '@/utils/action-sheet'
import { formatDateTime } from '@/utils/dates'
import { queueModal } from '@/utils/modal-queue'
import { aiMemberProductName } from '@/utils/product'
import { currentUid, stored } from '@/utils/stored'
import { trackEvent } from '@/utils/usage/track'
import { usageEventRecordExportBatch } from '@/utils/usage/usage-events'
import type { PgnExport } from './records-as-pgn'

type Source = 'own' | 'collect'

const mostADay = 2000
/** They go over the clipboard. */
const mostAtOnce = 20
const rowsAPage = 30
/**
 * Ends the reading of a list that holds few records fit for export.
 */
const mostRowsRead = 5000
const progressStep = 5
const noticeMs = 2500

const scopes = { own: 'publish', collect: 'collect' } as const
const failures = { own: '读取棋谱列表失败', collect: '读取收藏列表失败' } as const

/** What is to be exported. */
interface Choice {
  ids: Set<string>
  /** Records from practice, which stay in the app. */
  archived: Set<string>
  /** There is more in the list. */
  cut: boolean
}

/** How many records the user has copied today. */
function copiedToday() {
  const today = formatDateTime(Date.now(), 'YYYY-MM-DD')
  // Kept apart for each user; without one the key ends in 0.
  return stored(`record:exportBatchDay:${currentUid() || 0}`, {
    read(value) {
      const { d, n } = record(value)
      // A count from another day reads as 0, so 1500 copied yesterday take nothing from today.
      return d === today ? positive(n) : 0
    },
    write: (n: number) => ({ d: today, n }),
  })
}

/** Gives a member the text of many records: of those that are ticked, or of the whole list. */
export function useRecordBatchExport(source: Source, list: RecordList, { ticks }: { ticks: Pick<Ticks, 'ticked'> }) {
  const member = useAiMember()
  let busy = false
  let left = false
  onScopeDispose(() => {
    // Waits can't be broken off, so the steps after them look at this flag.
    left = true
    if (busy) hideLoading()
  })

  /** One thing at a time, which taps can't disturb. */
  async function during<T>(work: () => Promise<T>): Promise<T> {
    busy = true
    try {
      return await work()
    } finally {
      // Also reached when the work throws, so neither the lock nor the loading sign stays behind.
      busy = false
      hideLoading()
    }
  }

  async function start(): Promise<void> {
    if (busy) return
    const isAllowed = await during(() => member.allows(gateRecordExportBatch, `开通${aiMemberProductName}后可批量导出棋谱`))
    if (!isAllowed || left) return
    // A copy, so that ticks changed while the sheet is open don't alter the choice.
    const ticked = new Set(ticks.ticked)
    const ways = [...(ticked.size ? [`导出选中的 ${ticked.size} 盘`] : []), '导出全部棋谱']
    const way = await chooseAction('导出棋谱', ways)
    if (way < 0) return
    const rest = Math.max(0, mostADay - copiedToday().read())
    if (rest === 0) return toast(`今天已导出 ${mostADay} 盘，明天再来吧`, { ms: noticeMs })
    // The whole list is the last entry. With 3 ticked there are two ways, and 0 means the ticked
    // ones; with none ticked, 0 is already the last and reads the list.
    const choice = way < ways.length - 1 ? chosen(list.list.filter(({ id }) => ticked.has(id))) : await readAll(rest)
    if (choice && !left) await confirm(choice, rest)
  }

  function chosen(rows: readonly RecordRowVm[], into: Choice = { ids: new Set(), archived: new Set(), cut: false }): Choice {
    // Rows without an id are passed over, and the sets drop a record that turns up on two pages.
    for (const { id, raw } of rows) if (id) into[isPracticeArchive(raw) ? 'archived' : 'ids'].add(id)
    return into
  }

  /** Reads no further than to know that there are too many; null when it can't be read. */
  async function readAll(rest: number): Promise<Choice | null> {
    showLoading('正在读取列表', true)
    const choice = chosen([])
    try {
      return await during(async () => {
        for (let page = 1, read = 0; ; page++) {
          const { rows, finished } = await loadRecordListPage(source, page, { ...list.filters, psize: rowsAPage, failure: failures[source] })
          chosen(rows, choice)
          read += rows.length
          // Looked at before the limits, so a list that ends on this page isn't called cut.
          if (finished || left) return choice
          // With 2000 left today the smaller limit is 20, and reading stops after the page that
          // brings the 21st id; with 5 left, the 6th is enough.
          choice.cut = choice.ids.size > Math.min(rest, mostAtOnce) || read >= mostRowsRead
          if (choice.cut) return choice
        }
      })
    } catch (error) {
      toast(toUserErrorText(error, '网络异常'))
      return null
    }
  }

  async function confirm({ ids, archived, cut }: Choice, rest: number): Promise<void> {
    if (ids.size === 0) return toast(archived.size ? '练习存档的棋谱不支持导出' : '没有可导出的棋谱')
    // Comes before the day's allowance, so the offer to take just the first ones is made for 20
    // records or fewer.
    if (ids.size > mostAtOnce) return tell(`当前环境不能保存文件，只能复制文本，一次最多 ${mostAtOnce} 盘。`)
    if (ids.size > rest) {
      // After a cut the full number isn't known, so the text says more than the allowance instead
      // of a total.
      const content = `${cut ? `超过 ${rest} 盘` : `共 ${ids.size} 盘`}，今天还可导出 ${rest} 盘。先导出列表里的前 ${rest} 盘？`
      if (!(await queueModal({ title: '批量导出', content, confirmText: '导出' }))) return
    }
    // The last value is true when reading stopped at the row limit: 5000 rows with 12 fit for
    // export are a part of the list. Where the allowance cut it, the user has already been told.
    await convert([...ids].slice(0, rest), archived.size, cut && ids.size <= rest)
  }

  async function tell(content: string): Promise<void> {
    await queueModal({ title: '批量导出', content, contentAlign: 'justify', showCancel: false, confirmText: '知道了' })
  }

  async function convert(ids: string[], archived: number, isPart: boolean): Promise<void> {
    function onProgress(done: number, total: number): void {
      // Of 12 records, the text shows 0, 5, 10 and 12.
      if (!left && (done === total || done % progressStep === 0)) showLoading(`正在整理 ${done}/${total}`, true)
    }
    onProgress(0, ids.length)
    const result = await during(async () => {
      // Loaded when first needed; a failed import ends in the same catch as a failed export.
      const { exportRecordsAsPgn } = await import('./records-as-pgn')
      return exportRecordsAsPgn(ids, { load: loadStoredRecord, onProgress })
    }).catch(() => null)
    if (left) return
    if (!result) return toast('网络异常')
    const skipped = skippedText(result, archived)
    // Nothing to copy, so the reasons are told and the day's count stays as it is.
    if (result.exported === 0) return tell(`没有可导出的棋谱。${skipped}`)
    const note = isPart ? '列表太长，本次只读取了前面的一部分。' : ''
    const content = `已整理好 ${result.exported} 盘棋谱（PGN 格式，象棋桥等打谱软件可直接打开）。${note}${skipped}`
    if (!(await queueModal({ title: '导出棋谱', content, contentAlign: 'justify', confirmText: '复制文本' }))) return
    if (!(await copyText(result.text))) return toast('复制失败，请重试')
    const copied = copiedToday()
    // Read again here rather than using the allowance from the start, as the count may have grown
    // since.
    copied.write(copied.read() + result.exported)
    // Practice records were never among the ids, so they are added: 12 ids, 9 exported and 4
    // archived give 7.
    const skippedCount = ids.length - result.exported + archived
    trackEvent(usageEventRecordExportBatch, { scope: scopes[source], how: 'copy', n: result.exported, skipped: skippedCount })
    toast(`已复制 ${result.exported} 盘棋谱文本`, { ms: noticeMs })
  }

  return start
}

function skippedText({ blocked, empty, failed }: PgnExport, archived: number): string {
  // Records blocked while converting and practice records put aside earlier share one reason: 2
  // and 3 are told as 5.
  const kept = blocked + archived
  const reasons = [
    kept > 0 && `课程棋谱、他人创建的棋谱和练习存档 ${kept} 盘不支持导出`,
    empty > 0 && `没有着法 ${empty} 盘`,
    failed > 0 && `读取失败 ${failed} 盘`,
  ].filter(Boolean)
  return reasons.length ? `已跳过：${reasons.join('；')}。` : ''
}
