/*
 * Tests group chats by asking the registry directly, with the connections of four people who have
 * entered. `openGroups` gives each test its own service and the helpers to join, send, read and
 * look at what was pushed to whom. The first test takes a club from joining to the departure of a
 * member, the second goes through the channels of courses and teachers.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { ChatMessageType, GroupChatRow, GroupType } from '@/core/protocol/chat'
import { seededClubs } from '../clubs/seed'
import { openInside } from '../testing/inside'
import { chatOperations } from './ops'

const club = seededClubs.south
const [owner, member, leaver, visitor] = [1007, 1003, 1131, 1004]

function openGroups() {
  const { service, registry, enter, close } = openInside(chatOperations)
  onTestFinished(close)
  const people = new Map([owner, member, leaver, visitor].map((uid) => [uid, enter(uid)]))
  // Passes on the person's own connection, because `joinGroup` remembers that very object and
  // later pushes go to it.
  const ask = (uid: number, route: string, body: object) => {
    const { connection } = people.get(uid)!
    return registry.answer(`game.gameHandler.${route}`, { uid, login: connection.login, address: connection.address, connection }, { ...body })
  }
  return {
    service,
    join: (uid: number, type: GroupType, creatorID: number | string) => ask(uid, 'joinGroup', { creatorID, type }),
    send: (uid: number, groupType: GroupType, creatorID: number, content: string, msgType: ChatMessageType = 1) =>
      ask(uid, 'sendGroupChatMessage', { msgType, groupType, content, creatorID }),
    read: (uid: number, groupType: GroupType, groupid: number | string) => ask(uid, 'getChatGroupMessage', { groupType, groupid, page: 1, psize: 18 }),
    pushed: (uid: number) => people.get(uid)!.pushes.filter(([name]) => name === 'onMsg_chatGroup').map(([, data]) => data as GroupChatRow),
  }
}

it('lets the members of a club talk, and nobody else listen', async () => {
  const { service, join, send, read, pushed } = openGroups()
  const heard = (uid: number) => pushed(uid).map(({ messageid }) => messageid)

  for (const uid of [owner, member, leaver]) expect(await join(uid, 'association', club)).toMatchObject({ errno: 0 })
  // Club 9 turns away even the owner of the other one. Refusals come back as answers with an
  // errno, so awaiting them doesn't throw.
  for (const refused of [join(visitor, 'association', club), join(owner, 'association', 9), send(visitor, 'association', club, 'x')]) {
    expect(await refused).toMatchObject({ errno: 40300, message: '您不在这个群聊中' })
  }

  // The app decodes texts once, and shows pictures by their own address.
  const text = await send(owner, 'association', club, '100% 赢')
  expect(text.data).toMatchObject({
    uid: owner, nickname: '屏风马后卫', content: encodeURIComponent('100% 赢'), groupid: String(club), groupType: 'association',
    avatar: expect.stringMatching(/^http:\/\/1007\.test\/media/),
  })
  // Listeners are looked up for each push, so the leaver must have heard the first message before
  // he goes.
  await expect.poll(() => heard(leaver)).toHaveLength(1)
  // He never leaves the map of joined connections; the membership check at the next push is what
  // keeps the picture from him.
  service.clubs.leave(leaver, club)
  const picture = await send(member, 'association', club, 'data:image/gif;base64,R0lGODlhAQABAIAAAP///wAAACH5BAEAAAAALAAAAAABAAEAAAICRAEAOw==', 2)
  const ids = [text, picture].map(({ data }) => (data as GroupChatRow).messageid)
  await expect.poll(() => heard(owner)).toEqual(ids)
  expect([heard(member), heard(leaver), heard(visitor)]).toEqual([ids, ids.slice(0, 1), []])
  expect(pushed(owner)[1]!.content).toMatch(/^http:\/\/1007\.test\/media\/up\/.+\.gif$/)

  // Lengths of arrays are compared too, so the visitor's refused 'x' would show up here if it had
  // been stored.
  expect((await read(owner, 'association', club)).data).toMatchObject([...ids].reverse().map((messageid) => ({ messageid })))
  expect(await read(leaver, 'association', club)).toMatchObject({ errno: 40300 })
})

it('has a group for each course and each of their teachers, open to everybody, and tells a connection of the last one joined', async () => {
  const { join, send, pushed } = openGroups()
  const [course, teacher] = [21, 10_000_025]
  // 'x' is turned into channel 0 by `group` in the operations, and like the others names no group.
  for (const channel of ['20', '10000099', '10000000', '-1', '2.5', 'x']) {
    expect(await join(visitor, 'lesson', channel)).toMatchObject({ errno: 40300, message: '群聊不存在' })
  }
  // ' 021' is read as the number 21. The second join replaces the first, as a connection listens
  // to one group.
  for (const channel of [` 0${course}`, teacher]) expect(await join(visitor, 'lesson', channel)).toMatchObject({ errno: 0 })
  await send(owner, 'lesson', course, '一')
  await send(owner, 'lesson', teacher, '二')
  await expect.poll(() => pushed(visitor)).toMatchObject([{ groupid: String(teacher), groupType: 'lesson', content: encodeURIComponent('二') }])
})
