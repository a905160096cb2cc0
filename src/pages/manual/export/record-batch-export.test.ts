/*
 * Runs the batch export against a local service, with dialogs, clipboard and membership replaced.
 * A helper starts an export of the whole list and returns the first text that the user would see,
 * from a dialog or a toast. The tests then answer the dialog and look at what was copied.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { useRecordList } from '@/components/records/record-lists'
import { writeItem } from '@/kit/storage'
import { createRecordService, type RecordService } from '@/network/records/record-service'
import { TestPhone } from '@/services/play/testing/test-phone'
import { settleAction } from '@/utils/action-sheet'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { refuse } from '../../../../service/core/refusal'
import { LocalService } from '../../../../service/testing/local-service'
import { useRecordBatchExport } from './record-batch-export'
// Else it is compiled while the first export waits for it.
import './records-as-pgn'

/**
 * Hoisted, because vi.mock is moved above the imports and its factories use this.
 */
const seen = vi.hoisted(() => ({ toasts: [] as string[], copied: [] as string[] }))
let service: LocalService
let recordService: RecordService
let scope: EffectScope

vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => seen.toasts.push(text), showLoading: () => {}, hideLoading: () => {} }))
// push returns the new length, which is at least 1, so copying succeeds here.
vi.mock('@/kit/clipboard', () => ({ copyText: async (text: string) => Boolean(seen.copied.push(text)) }))
vi.mock('@/utils/usage/track', () => ({ trackEvent: () => {}, setTrackUid: () => {} }))
vi.mock('@/components/analysis/member', () => ({ useAiMember: () => ({ allows: async () => true }) }))
vi.mock('@/wiring', () => ({
  // A getter, since the service is made anew for each export, long after the mock is set up.
  get recordService() { return recordService },
  ensureSocketConnected: async () => {},
}))

beforeEach(() => {
  // Puts in fresh lists but keeps the object, which the mocks hold on to.
  Object.assign(seen, { toasts: [], copied: [] })
  scope = effectScope()
  service = new LocalService()
})
afterEach(() => {
  scope.stop()
  service.close()
})

/** The user's whole list, as far as the first thing that he is told. */
async function exportAll(uid: number, title = ''): Promise<string> {
  writeItem('userinfo', { uid })
  recordService = createRecordService(new TestPhone(service, uid).line)
  // The export registers a clean-up with onScopeDispose, so it needs a scope, as a component would
  // give it.
  const start = scope.run(() => {
    const list = useRecordList('own')
    list.filters.title = title
    return useRecordBatchExport('own', list, { ticks: { ticked: [] } })
  })!
  // Not awaited: it goes on only after the action sheet is answered below.
  void start()
  await service.pass(50)
  // With nothing ticked, the sheet has one entry, so 0 is the whole list.
  settleAction(0)
  return vi.waitFor(async () => {
    await service.pass(50)
    // An open dialog goes first. splice empties the toasts, so a second export in the same test
    // doesn't get the old ones.
    const told = modalState.show ? modalState.content : seen.toasts.splice(0).join()
    // Throwing makes waitFor try again until there is a text.
    if (!told) throw new Error('nothing yet')
    return told
  }, 60_000)
}

it('reads a list of full pages to its end, and leaves out what stays in the app', async () => {
  expect(await exportAll(1008)).toBe('已整理好 10 盘棋谱（PGN 格式，象棋桥等打谱软件可直接打开）。已跳过：课程棋谱、他人创建的棋谱和练习存档 20 盘不支持导出。')
  resolveModal(true)
  await expect.poll(() => seen.toasts).toEqual(['已复制 10 盘棋谱文本'])
  // One Game tag opens each record, so ten matches mean ten records in the text.
  expect(seen.copied[0]?.match(/^\[Game /gm)).toHaveLength(10)
})

it('says why nothing goes out', async () => {
  expect(await exportAll(1008, '练习存档')).toBe('练习存档的棋谱不支持导出')
  expect(await exportAll(1004)).toBe('没有可导出的棋谱')
  // Brings this user above the 20 that go at once.
  for (let count = 0; count < 16; count++) {
    service.service.ownRecords.create(1001, { fen: '4k4/9/9/9/9/9/9/9/9/4K4 w', line: '4948', tree: '4948 1 0 1', notes: [] }, { source: 'create', attempt: '', result: 4, reason: '' })
  }
  expect(await exportAll(1001)).toBe('当前环境不能保存文件，只能复制文本，一次最多 20 盘。')
  // Closes the dialog, which would otherwise still be open for the next test.
  resolveModal(true)
})

it('takes a refusal for a failure, not for the end of the list', async () => {
  // Replaced on this test's own service, which beforeEach makes anew, so the other tests don't
  // notice.
  service.service.ownRecords.page = () => {
    throw refuse('')
  }
  expect(await exportAll(1008)).toBe('读取棋谱列表失败')
})
