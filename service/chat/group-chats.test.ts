import { expect, it, onTestFinished } from 'vitest'
import type { ChatMessageType, GroupChatRow } from '@/core/protocol/chat'
import { openInside } from '../testing/inside'
import { chatOperations } from './ops'

const handler = 'game.gameHandler'
const groupType = 'association'

it('lets the people of a group talk, and nobody else listen', async () => {
  const { service, registry, enter, close } = openInside(chatOperations)
  onTestFinished(close)
  const members = new Set([1001, 1002, 1003])
  service.groupChats.open(groupType, (uid, channel) => channel === '8' && members.has(uid))
  const people = Object.fromEntries([1001, 1002, 1003, 1004].map((uid) => [uid, enter(uid)]))
  const ask = async (uid: number, route: string, body: object) => {
    const { connection } = people[uid]!
    return registry.answer(`${handler}.${route}`, { uid, login: connection.login, address: connection.address, connection }, { ...body })
  }
  const join = (uid: number, creatorID = '8', type = groupType) => ask(uid, 'joinGroup', { creatorID, type })
  const send = (uid: number, content: string, msgType: ChatMessageType = 1) =>
    ask(uid, 'sendGroupChatMessage', { msgType, groupType, content, creatorID: '8' })
  const pushed = (uid: number) => people[uid]!.pushes.filter(([name]) => name === 'onMsg_chatGroup').map(([, data]) => data as GroupChatRow)
  const heard = (uid: number) => pushed(uid).map(({ messageid }) => messageid)

  for (const uid of [1001, 1002, 1003]) expect(await join(uid)).toMatchObject({ errno: 0 })
  for (const refused of [join(1004), join(1001, '9'), join(1001, '8', 'lesson'), send(1004, 'x')]) expect(await refused).toMatchObject({ errno: 40300 })

  // The app decodes texts once, and shows pictures by their own address.
  const text = await send(1001, '100% 赢')
  expect(text.data).toMatchObject({
    uid: 1001, nickname: '楚河渔翁', content: encodeURIComponent('100% 赢'), groupid: '8', groupType, avatar: expect.stringMatching(/^http:\/\/1001\.test\/media/),
  })
  await expect.poll(() => heard(1003)).toHaveLength(1)
  members.delete(1003)
  const picture = await send(1002, 'data:image/gif;base64,R0lGODlhAQABAIAAAP///wAAACH5BAEAAAAALAAAAAABAAEAAAICRAEAOw==', 2)
  const ids = [text, picture].map(({ data }) => (data as GroupChatRow).messageid)
  await expect.poll(() => heard(1001)).toEqual(ids)
  expect([heard(1002), heard(1003), heard(1004)]).toEqual([ids, ids.slice(0, 1), []])
  expect(pushed(1001)[1]!.content).toMatch(/^http:\/\/1001\.test\/media\/up\/.+\.gif$/)

  const history = await ask(1001, 'getChatGroupMessage', { groupType, groupid: 8, page: 1, psize: 18 })
  expect((history.data as GroupChatRow[]).map(({ messageid }) => messageid)).toEqual([...ids].reverse())
  expect(await ask(1003, 'getChatGroupMessage', { groupType, groupid: '8', page: 1 })).toMatchObject({ errno: 40300 })
})
