/*
 * Runs `useCollect` with a real record service on a `LocalService`, while dialogs, tracking and
 * wiring are mocked. The mocks read `heard`, `user` and `recordService`, which `beforeEach`
 * resets, so a test steers login and connection by changing `user` and reads the toasts from
 * `heard`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { errnoCollectLimit } from '@/core/protocol/errno'
import { createRecordService, type RecordService } from '@/network/records/record-service'
import { startFen } from '@/rules/position'
import { TestPhone } from '@/services/play/testing/test-phone'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { LocalService } from '../../../service/testing/local-service'
import { useCollect } from './collect'

/**
 * Hoisted because `vi.mock` factories are moved above the imports and may run before ordinary
 * constants exist.
 */
const heard = vi.hoisted((): string[] => [])
const user = vi.hoisted(() => ({ isSignedIn: true, isOnline: true, logIn: () => {} }))
let service: LocalService
let recordService: RecordService

vi.mock('@/kit/dialogs', () => ({ toast: (text: string) => heard.push(text) }))
vi.mock('@/utils/usage/track', () => ({ trackEvent: () => {}, setTrackUid: () => {} }))
vi.mock('@/wiring', () => ({
  // A getter, since `beforeEach` makes a new service for each test and a plain property would keep
  // the value of the moment when the factory ran.
  get recordService() { return recordService },
  ensureSocketConnected: async () => {
    if (!user.isOnline) throw new Error('socket not connected')
  },
  requireLogin({ resume }: { resume(): void }) {
    // The resume callback is kept so that a test can finish the login later by calling
    // `user.logIn()`.
    user.logIn = resume
    return user.isSignedIn
  },
}))

beforeEach(() => {
  // Emptied in place: the mocked `toast` pushes into this very array.
  heard.length = 0
  Object.assign(user, { isSignedIn: true, isOnline: true })
  service = new LocalService()
  recordService = createRecordService(new TestPhone(service, 1003).line)
})
afterEach(() => service.close())

const position = { type: 'fen', fen: startFen, reverse: true } as const
const answered = () => service.pass(200)

it('files a position in a folder made on the way, which comes first from then on', async () => {
  const collect = useCollect('fen')
  for (const name of ['杂', '布局']) {
    collect.start(position)
    void collect.addFolder(name)
    await answered()
  }
  const folder = collect.folders.find(({ name }) => name === '布局')!
  // `addFolder` leaves the popup open, and the new folder is still last because nothing has been
  // filed in it yet.
  expect([collect.open, collect.folders.at(-1)]).toEqual([true, folder])
  void collect.pick(folder.id)
  // The first `pick` has already taken the pending item, so this one returns without a request;
  // hence a single '收藏成功' below.
  void collect.pick(0)
  await answered()
  collect.start(position)
  await answered()
  // A successful `pick` stores its folder as the last one used, and the next load moves that one
  // to the front.
  expect(collect.folders[0]).toEqual({ ...folder, chessnums: 1 })
  expect(heard).toEqual(['新建成功', '新建成功', '收藏成功'])
})

it('goes on after the login, and says what went wrong', async () => {
  const collect = useCollect('chess')
  // An empty id is turned away before the login is even asked for.
  collect.start({ type: 'chess', id: '' })
  expect(collect.open).toBe(false)
  user.isSignedIn = false
  collect.start({ type: 'chess', id: '999' })
  expect(collect.open).toBe(false)
  user.isSignedIn = true
  user.logIn()
  expect(collect.open).toBe(true)
  void collect.pick(0)
  await answered()
  // Without an `onFiled`, a refusal is only told and the popup stays closed.
  expect([collect.open, heard]).toEqual([false, ['棋谱不存在或未公开']])
  user.isOnline = false
  collect.start({ type: 'chess', id: '999' })
  // Closed by hand to show that `addFolder` opens it again even when it fails; the item stays
  // pending for the `pick` below.
  collect.open = false
  await collect.addFolder('新')
  expect([collect.open, heard.pop()]).toEqual([true, '网络异常'])
  await collect.pick(0)
  expect(heard).toEqual(['棋谱不存在或未公开', '网络异常，收藏失败'])
})

it('offers the membership when the collection is full', async () => {
  const collect = useCollect('fen')
  collect.start(position)
  recordService.updateCollect = async () => ({ errno: errnoCollectLimit, message: '最多可收藏 50 个局面，开通VIP可无限收藏', data: null })
  await collect.pick(0)
  // The limit is told in a modal with its own wording, so no toast is heard.
  expect([modalState.content, heard]).toEqual(['最多可收藏 50 个局面，开通Zanqo象棋AI会员后可无限收藏', []])
  // The modal queue is shared module state, so the open question is answered before the test ends.
  resolveModal(false)
})
