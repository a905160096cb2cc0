/*
 * Plays challenges between two test phones that share one local service. A test sends or answers
 * through `invites`, lets the service's time pass, and then looks at what a phone's user was told
 * (`heard`), which rooms were opened (`opened`) and whether the challenger is still waiting.
 * Faults are staged on a phone's `line`, by dropping pushes or replacing replies, so that the ways
 * out of a failed challenge can be seen too.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { errnoInviteState } from '@/core/protocol/errno'
import { messageTypes } from '@/core/protocol/chat'
import { pushChatMessage, pushMatchTable, routeInvitePlay, routeInvitePlayApply } from '@/core/protocol/routes'
import { LocalService } from '../../../../service/testing/local-service'
import { TestPhone } from '../testing/test-phone'
import { readRoomArgs } from '../ways/room-args'

let service: LocalService
let challenger: TestPhone
let challenged: TestPhone
// Service and phones are made anew for each test, so no open challenge or override reaches the
// next one.
beforeEach(() => {
  service = new LocalService()
  ;[challenger, challenged] = [1003, 1004].map((uid) => new TestPhone(service, uid))
  for (const { invites } of [challenger, challenged]) invites.install()
})
afterEach(() => service.close())

it('takes both into one room when the challenge is accepted', async () => {
  void challenger.invites.sendInvite(challenged.uid)
  await service.pass(50)
  expect(challenger.invites.getWaitState()).toEqual({ visible: true, text: '正在等待约战结果...' })
  // One challenge at a time: a second is turned down with errno -1, even though it goes to
  // somebody else.
  expect(await challenger.invites.sendInvite(1005)).toMatchObject({ errno: -1 })
  expect(challenger.heard).toEqual(['已有约战进行中，请稍候'])
  // No card claims it: the page asks with a dialog, and its user accepts.
  await service.pass(1000)
  const rooms = [challenger, challenged].map(({ opened }) => opened.map(readRoomArgs))
  expect(rooms).toEqual([[expect.objectContaining({ mode: 'hydz', seated: '1' })], [expect.anything()]])
  expect(rooms[0][0].roomID).toBe(rooms[1][0].roomID)
  expect(rooms.map(([{ side }]) => side).sort()).toEqual(['black', 'red'])
  expect(challenger.invites.getWaitState().visible).toBe(false)
  // Time runs on well past the start to show that neither phone opens the room a second time.
  await service.pass(15_000)
  expect([challenger.opened, challenged.opened].map(({ length }) => length)).toEqual([1, 1])
})

// The middle column answers for the challenged user; for a lapse it does nothing, and the 6000
// that pass below outlast the challenge.
it.each<[string, (uid: string) => void, string[]]>([
  ['is refused', (uid) => void challenged.invites.reply(uid, false), ['对方拒绝了你的约战请求']],
  ['lapses', () => {}, ['对方没有应答']],
])('tells the challenger when his challenge %s', async (_name, answer, heard) => {
  let shown = ''
  challenged.invites.onIncoming(({ uid }) => {
    shown = uid
    // Claiming the challenge leaves the answer to the test; unclaimed, it would be asked in a
    // dialog, as in the test above.
    challenged.invites.claimIncoming()
  })
  void challenger.invites.sendInvite(challenged.uid)
  await service.pass(50)
  expect(shown).toBe(String(challenger.uid))
  answer(shown)
  await service.pass(6000)
  expect([challenger.heard, challenger.invites.getWaitState().visible, challenger.opened]).toEqual([heard, false, []])
  // A yes that comes after the refusal or the lapse opens no room, and the one who gave it is told
  // that the challenge has expired.
  void challenged.invites.reply(shown, true)
  await service.pass(100)
  expect(challenged.heard).toEqual(['战书已过期'])
})

it('asks whoever gets the card of a friend room, unless he is there already', async () => {
  const send = (kind: string, mode: string, uid1 = challenger.uid) =>
    challenged.line.push(pushChatMessage, { uid1, type: messageTypes.card, content: JSON.stringify({ v: 1, kind, id: '123456', extra: { mode } }) })
  // Each of these misses one condition: the first has the right kind with another mode, the second
  // the right mode with another kind.
  for (const [kind, mode] of [['room', 'qlcp'], ['chess', 'hydz']] as const) send(kind, mode)
  await service.pass(1000)
  expect(challenged.opened).toEqual([])
  send('room', 'hydz')
  await service.pass(1000)
  expect(challenged.opened.map(readRoomArgs)).toEqual([{ mode: 'hydz', roomID: '123456' }])
  // Once he is in room 123456, the same card that opened it before must leave the count at 1.
  void challenged.room.enterRoom({ roomID: '123456' })
  send('room', 'hydz')
  await service.pass(1000)
  expect(challenged.opened).toHaveLength(1)
})

it('takes the question back when the challenge has lapsed', async () => {
  const withdrawn: boolean[] = []
  // This answer settles only when the signal aborts, so an entry in `withdrawn` proves that the
  // lapse itself took the question back. The challenged user is told nothing about it.
  challenged.answerInvite = (signal) => new Promise((resolve) => signal.addEventListener('abort', () => {
    withdrawn.push(signal.aborted)
    resolve(false)
  }))
  void challenger.invites.sendInvite(challenged.uid)
  await service.pass(6000)
  expect([withdrawn, challenger.heard, challenged.heard]).toEqual([[true], ['对方没有应答'], []])
})

it('finds the room whose news was lost', async () => {
  // No copy of the table push arrives on either phone, while other pushes still come once. Both
  // must therefore reach the room by another way, within 11000, and exactly once.
  for (const { line } of [challenger, challenged]) line.copies = (what) => (what === pushMatchTable ? 0 : 1)
  void challenger.invites.sendInvite(challenged.uid)
  await service.pass(11_000)
  for (const { opened, heard } of [challenger, challenged]) {
    expect([opened.length, heard]).toEqual([1, ['对局已开始']])
  }
})

it('says why nothing comes of it', async () => {
  const stuck = { errno: errnoInviteState, message: '您已在约战中', data: null }
  // Only the invitation gets the faked reply; null for other routes leaves them as they are.
  challenger.line.override = (route) => (route === routeInvitePlay ? stuck : null)
  void challenger.invites.sendInvite(challenged.uid)
  await service.pass(100)
  // The second challenge is sent without a connection, so it ends in the network message, last in
  // the list.
  challenger.cut()
  void challenger.invites.sendInvite(challenged.uid)
  await service.pass(100)
  expect(challenger.heard).toEqual(['约战状态异常，正在重连恢复，请稍后重试', 'reconnect', '网络未连接，请检查网络后重试'])

  // Accepted, and nothing follows.
  challenged.line.override = (route) => (route === routeInvitePlayApply ? { errno: 0, message: '', data: null } : null)
  // The reply reports success but no table comes of it, so the wait has to end by itself with a
  // message within 6000.
  void challenged.invites.reply(challenger.uid, true)
  await service.pass(6000)
  expect(challenged.heard).toEqual(['成局失败，请重试'])
})
