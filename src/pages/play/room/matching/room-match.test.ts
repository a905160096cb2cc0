/*
 * Runs matching against a local service that moves on only when a test passes time, with a test
 * phone as the user's connection. Dialogs and navigation are mocked, so the tests look at the
 * calls they receive. Each test opens the composable in its own effect scope, which stands for the
 * life of the page.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive, type EffectScope } from 'vue'
import { createMemberService } from '@/network/members/member-service'
import { defaultMatchTimeRule } from '@/services/play/clock/time-rule'
import type { RoomMode } from '@/services/play/room-mode'
import { TestPhone } from '@/services/play/testing/test-phone'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { navigatePage } from '@/utils/navigation'
import { sessionState } from '@/utils/session'
import { woodConfirm } from '@/utils/wood-confirm'
import { LocalService } from '../../../../../service/testing/local-service'
import { useRoomMatch } from './room-match'

let service: LocalService
let phone: TestPhone
let scope: EffectScope

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))
vi.mock('@/services/play/ways/room-navigation', () => ({ openRoomPage: vi.fn() }))
vi.mock('@/utils/navigation', () => ({ navigatePage: vi.fn() }))
vi.mock('@/utils/wood-confirm', () => ({ woodConfirm: vi.fn(async () => true) }))
vi.mock('@/page-services', () => ({
  // A getter, because the phone is made anew before each test and one test replaces it; a plain
  // value would be read too soon.
  get matchService() { return phone.lobby },
}))
vi.mock('@/wiring', () => ({
  ensureSocketConnected: async () => {},
  // Different times for the two rules show which of them a mode takes.
  loadCommonData: async () => ({ rule: { strength: [{ gametime: '1200' }], integral: [{ gametime: '300' }] } }),
  get memberService() { return createMemberService({ sendMessage: phone.line.sendMessage }) },
  get roomService() { return phone.rooms },
  get socketClient() { return phone.line.pushes },
}))

beforeEach(() => {
  vi.clearAllMocks()
  service = new LocalService()
  phone = new TestPhone(service, 1001)
  sessionState.uid = 1001
  scope = effectScope()
})
afterEach(() => {
  scope.stop()
  service.close()
})

function openPage(roomMode: RoomMode, options?: { autostart: boolean }) {
  // Setting the room id, as the page would, is also what ends `matchMode`.
  const room = reactive({ roomMode, roomID: '', enterFound: ({ roomID }: { roomID: string }) => void (room.roomID = roomID) })
  return { room, match: scope.run(() => useRoomMatch(room, options))! }
}

it('shows the rule and the user, and finds him a room of its own accord', async () => {
  const { room, match } = openPage('guanka', { autostart: true })
  // Checked before any time passes: the page offers matching while the search is still to come.
  expect(match).toMatchObject({ matchMode: true, matchTitle: '华山论剑', matchRematchInPlace: true })
  await service.pass(200)
  // The 300 comes from the integral rule, which this mode uses, and not from the 1200 beside it.
  expect(match).toMatchObject({
    matchMode: false, matchActive: false, matchRule: { ...defaultMatchTimeRule, gametime: '300' }, matchMySlot: { nickname: '楚河渔翁' },
  })
  expect(room.roomID).toMatch(/^\d{6}$/)
})

it('sends a newcomer to the computer first', async () => {
  phone = new TestPhone(service, 1004)
  const { match } = openPage('qlcp')
  // Not awaited, since the answer comes only when the service's time passes below.
  void match.onMatchStart()
  await service.pass(200)
  // The mocked question is answered with yes: asked once, the user is taken to the computer's page
  // and no search begins.
  expect([vi.mocked(woodConfirm).mock.calls.length, vi.mocked(navigatePage).mock.lastCall, match.matchActive]).toEqual([1, ['/pages/play/ai-guanka'], false])
})

it('leads whoever plays already back to his game', async () => {
  const { match } = openPage('guanka')
  // Puts the user into a room behind the page's back, so that the search below is refused and the
  // active room is looked up.
  void phone.line.sendMessage('game.gameHandler.inGuanka', { num: 1 })
  await service.pass(100)
  void match.onMatchStart()
  await service.pass(200)
  expect(openRoomPage).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/mode=guanka&roomID=\d+&seated=1/), 'redirectTo')
})

it('looks for nobody any more when the page goes', async () => {
  const { room, match } = openPage('qlcp')
  void match.onMatchStart()
  await service.pass(100)
  expect(match.matchActive).toBe(true)
  // Stopping the scope runs the teardown, which calls off the search.
  scope.stop()
  const other = new TestPhone(service, 1002)
  await service.pass(100)
  // A second player now looks for a game of his own; a search left behind could be paired with
  // his, and then a room would turn up on either side.
  void other.match.startMatch()
  await service.pass(100)
  expect([room.roomID, other.opened]).toEqual(['', []])
})
