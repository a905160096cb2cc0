/*
 * Checks following, what visitors may see, lists of friends, search and reports through requests
 * to one service. The tests share it and the two clients, 1004 and 1005, so what one test changes
 * is still there for the next.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { errnoListEnd, sessionLostErrno } from '@/core/protocol/errno'
import type { FollowCounts, Member, MemberCard } from '@/core/protocol/members'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
let one: Client
let two: Client
beforeAll(async () => {
  service = await startService()
  one = service.client()
  two = service.client()
  await one.enterAs(1004)
  await two.enterAs(1005)
})
afterAll(() => service.close())

const handler = 'game.gameHandler'
/**
 * Without `op` the request follows; only 'delete' ends it.
 */
const follow = (client: Client, followUid: number, op?: 'delete') => client.request<{ status: number }>(`${handler}.follow`, { followUid, op })
const list = async (client: Client, body: object) => (await client.request<Member[]>(`${handler}.getFollowsFans`, { page: 1, ...body })).data
const statesOf = (rows: Member[]) => rows.map(({ uid, status }) => [uid, status])
const card = async (client: Client, infoUid: number) =>
  (await client.request<MemberCard>(`${handler}.getMemberAllInfo`, { infoUid, op: 'init' })).data

it('tells how two people stand to each other, from either side', async () => {
  // An empty list answers errno 1, so this needs 1004 to follow nobody at the start.
  expect(await one.request(`${handler}.getFollowsFans`, { op: 'follows', page: 1 })).toEqual({ errno: 1, message: '', data: [] })
  expect(await follow(one, 1005)).toEqual({ errno: 0, message: '', data: { status: 1 } })
  // Following again neither fails nor switches it off, unlike the blacklist.
  expect((await follow(one, 1005)).data.status).toBe(1)
  // Among one's own fans 1 is somebody to follow back; in the lists of others it is somebody one follows.
  expect(statesOf(await list(two, { op: 'fans' }))).toEqual([[1004, 1]])
  // With `infoUid` the plain state is shown, even if the number is one's own: 1005 doesn't follow
  // 1004 yet, so it is 0.
  expect(statesOf(await list(two, { op: 'fans', infoUid: 1005 }))).toEqual([[1004, 0]])
  // Now each follows the other, and both sides see 2.
  expect((await follow(two, 1004)).data.status).toBe(2)
  expect(statesOf(await list(one, { op: 'follows' }))).toEqual([[1005, 2]])
  expect(await card(one, 1005)).toMatchObject({ isFollow: 2, fans: 1, follows: 1, isLogin: 1, role: 0, myRole: 0 })

  expect((await follow(one, 1005, 'delete')).data.status).toBe(0)
  const counts = await two.request<FollowCounts>(`${handler}.getFollowsFans`, { op: 'init' })
  // 1004 has gone, but 1005 still follows him: no fans, one followed.
  expect(counts.data).toEqual({ fans: 0, follows: 1 })
  expect(await follow(one, 1004)).toMatchObject({ errno: 40000, message: '不能关注自己' })
  expect(await follow(one, 999_999)).toMatchObject({ errno: 40400 })
})

it('shows people, their games and the rankings to visitors, who log in for what is their own', async () => {
  const visitor = service.client()
  await visitor.connect()
  expect(await card(visitor, 1001)).toMatchObject({ uid: 1001, isFollow: 0, myRole: 0 })
  const asked = async (route: string, body: object) => (await visitor.request(route, { page: 1, ...body })).errno
  const games = 'ws.wsHandler.getSelfChesses'
  const rankings = { AI: 0, paihangType: '' }
  // The answers come in the order asked. Games and fans of 1001 and the first ranking are open to
  // a visitor, the second ranking has no rows, and the last three concern the asker himself, so
  // they need a login.
  expect([
    await asked(games, { infoUid: 1001 }), await asked(`${handler}.getFollowsFans`, { op: 'fans', infoUid: 1001 }),
    await asked(`${handler}.getPaihangList`, { ...rankings, type: 1 }), await asked(`${handler}.getPaihangList`, { ...rankings, type: 2 }),
    await asked(games, { type: 2 }), await asked(`${handler}.getFollowsFans`, { op: 'fans' }), await asked(`${handler}.follow`, { followUid: 1001 }),
  ]).toEqual([0, 0, 0, errnoListEnd, sessionLostErrno, sessionLostErrno, sessionLostErrno])
})

it('pages through long lists, friends who are there first', async () => {
  const owner = service.client()
  await owner.enterAs(1001)
  const pages = [await list(owner, { op: 'fans' }), await list(owner, { op: 'fans', page: 2 })]
  const { fans } = (await owner.request<FollowCounts>(`${handler}.getFollowsFans`, { op: 'init' })).data
  // As many different people as the count says: the two pages neither repeat nor miss anybody.
  expect(new Set(pages.flat().map(({ uid }) => uid)).size).toBe(fans)

  const friends = async () => (await owner.request<Member[]>(`${handler}.getFriendList`, { op: 'get', page: 1, psize: 20 })).data
  const friend = service.client()
  await friend.enterAs(1121)
  // 1121 comes first just because he is connected.
  expect((await friends())[0]).toMatchObject({ uid: 1121, isLogin: 1 })
  // Hides that he is there, though his connection stays open.
  await friend.request('ws.wsHandler.updateSetting', { type: 'yinshen', value: 1 })
  expect((await friends()).find(({ uid }) => uid === 1121)).toMatchObject({ isLogin: 0 })
  // The first row stands for the whole list: those who are there are sorted to the front, so if
  // the first is not, nobody is.
  expect((await friends())[0]!.isLogin).toBe(0)
})

it('finds people by number and by name', async () => {
  const search = async (nickname: string) =>
    (await one.request<Member[]>(`${handler}.getFriendList`, { op: 'searchMember', nickname, page: 1, psize: 20 })).data.map(({ uid }) => uid)
  // A number finds the person who has it.
  expect(await search('1002')).toEqual([1002])
  // Spaces around a name don't count.
  expect(await search(' 林老师 ')).toEqual([1005])
  // Part of a name is enough, and all 12 fit on one page.
  expect(await search('观澜')).toHaveLength(12)
  // Signs that mean something in SQL are searched for as plain text; otherwise this would find
  // people.
  expect(await search("%' or 1=1 --")).toEqual([])
  // Spaces alone are no name, so this is refused and not answered with an empty list.
  expect(await one.request(`${handler}.getFriendList`, { op: 'searchMember', nickname: ' ', page: 1 })).toMatchObject({ errno: 40001 })
})

it('takes reports, and shows a number to nobody but its owner', async () => {
  const report = (body: object) => one.request(`${handler}.report`, { reportUid: 1005, type: 'cheat', content: '每步都和引擎一样', ...body })
  expect(await report({})).toEqual({ errno: 0, message: '', data: null })
  // 'x' is no category that reports know, and 1004 is the one who asks.
  expect([await report({ type: 'x' }), await report({ reportUid: 1004 })]).toMatchObject([{ errno: 40001 }, { errno: 40000 }])
  const mobile = async (client: Client) => (await client.request<{ mobile?: string }>(`${handler}.getMemberInfos`, { uid: 1005 })).data.mobile
  // Both ask about 1005, but only the second client is 1005.
  expect([await mobile(one), await mobile(two)]).toEqual([undefined, '13800001005'])
})
