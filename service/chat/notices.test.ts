/*
 * Follows one person's notices from none at all to read and new again. They are put in through the
 * service's own modules and looked at through the operations of the app. Every step counts on what
 * the earlier ones left behind, so none can be moved alone.
 */
import { expect, it, onTestFinished } from 'vitest'
import type { NoticeTab, SystemNotice } from '@/core/protocol/chat'
import { openInside } from '../testing/inside'
import { chatOperations } from './ops'

const handler = 'game.gameHandler'

it('tells people what happened, and what of it is new', async () => {
  const { service, registry, enter, close } = openInside(chatOperations)
  onTestFinished(close)
  const { connection } = enter(1004)
  const ask = async (route: string, body: object = {}) =>
    registry.answer(`${handler}.${route}`, { uid: 1004, login: connection.login, address: '', connection }, { ...body })
  const tabs = async () => ((await ask('getNoticeNums')).data as NoticeTab[]).map(({ name, num }) => `${name} ${num}`)
  const list = async () => (await ask('getSystemNoticeList', { type: 'system', page: 1, platform: 'APP' })).data as SystemNotice[]

  expect(await tabs()).toEqual(['粉丝 0', '赞 0', '评论 0', '收藏 0'])
  expect(await ask('getSystemNoticeList', { type: 'system', page: 1 })).toMatchObject({ errno: 1, data: [] })
  // The kind is fixed by the operation, so `type` in the body changes nothing; errno 1 stands for
  // the empty list.
  expect(await ask('getPrizeList', { page: 1, type: 'lesson' })).toMatchObject({ errno: 1 })

  service.notices.tell(1004, 'system', { title: '欢迎', content: '' })
  service.notices.tellOf(1004, 'prize', { id: 5, uid: 1002, content: '好棋', type: 2, title: '妙手', commentid: 7, comment_type: 'comment' })
  for (const fan of [1002, 1003]) service.follows.set(fan, 1004, true)
  expect(await tabs()).toEqual(['粉丝 2', '赞 1', '评论 0', '收藏 0'])
  // Two fans, one prize and one system notice make 4, though the tabs above add up to 3: they
  // leave out the system channel.
  expect(await ask('getMessageNums')).toMatchObject({ data: { nums: 4 } })
  expect(await ask('getChatList', { page: 1 })).toMatchObject({ data: [{ type: 'system', noread: 1, content: '欢迎' }] })
  expect((await ask('getPrizeList', { page: 1 })).data).toMatchObject([{ nickname: '汉界飞霜', title: '妙手', addtime: expect.any(Number) }])

  expect((await list()).map(({ status }) => status)).toEqual([0])
  for (const type of ['fans', 'system', 'prize']) expect(await ask('dealNotice', { type })).toMatchObject({ errno: 0 })
  expect((await list()).map(({ status }) => status)).toEqual([1])
  // A fan who goes and comes back is new again.
  service.follows.set(1002, 1004, false)
  service.follows.set(1002, 1004, true)
  expect(await tabs()).toEqual(['粉丝 1', '赞 0', '评论 0', '收藏 0'])
  expect(await ask('dealNotice', { type: 'x' })).toMatchObject({ errno: 40001 })
  // 1003 tries 60 times and is cut off at 30, the most that one person's doings are told to
  // another in an hour. The prize came from 1002 and counts for another pair.
  for (let time = 0; time < 60; time++) service.notices.tellOf(1004, 'comment', { id: 5, uid: 1003, content: '顶', type: 2, title: '妙手', commentid: 8, comment_type: 'comment' })
  expect(await tabs()).toEqual(['粉丝 1', '赞 0', '评论 30', '收藏 0'])
})
