/*
 * Checks sharing against a running service, over its socket and by fetching the pages behind the
 * links. The client of user 1002 and the game saved at the start are common to the tests, so their
 * order counts: the second one expects exactly that game in the player's list, and it leaves his
 * games hidden.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ShareInfo } from '@/core/protocol/chat'
import type { RecordRow, SavedRecord } from '@/core/protocol/records'
import { startBoardFen } from '@/rules/fen'
import { startFen } from '@/rules/position'
import { courses } from '../lessons/courses/courses'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

let service: TestService
let client: Client
let game: number
// The service chooses the game's id, so it is kept for the tests. The two moves make one round,
// which `desc` and `movesLength` are compared with later.
beforeAll(async () => {
  service = await startService()
  client = service.client()
  await client.enterAs(1002)
  const { data } = await client.request<SavedRecord>('ws.wsHandler.saveChess', {
    moves: ' 7747 1 0 0 7062 2 1 1', source: 'man_machine', fen: startFen, newnotes: '[]', chessid: '', computer: 'black', level: 2,
    result: 1, reason: '对方认输',
  })
  game = data.chessid
})
afterAll(() => service.close())

/**
 * Asks as user 1002. The payload is spread last, so it could also replace the platform.
 */
const share = async (payload: object) =>
  (await client.request<{ shareInfo: ShareInfo }>('game.gameHandler.getShare', { platform: 'APP', ...payload })).data.shareInfo
/**
 * Fetches without signing in, as a stranger's browser does. The target is cut out of the refresh
 * tag, where "&" is written as "&amp;"; a page without that tag gives undefined.
 */
const open = async (link: string) => {
  const page = await (await fetch(link)).text()
  return { page, target: /url=\/#([^"]+)/.exec(page)?.[1]?.replaceAll('&amp;', '&') }
}

it('describes what is shared, with an address that opens it in the app', async () => {
  const person = await share({ type: 'self_page', infoUid: 1001 })
  expect(person).toEqual({
    title: '楚河渔翁 的名片', desc: expect.stringContaining('对局46'), link: `${service.url}/s/user/1001`, image: `${service.url}/media/gen/avatar/1001.png`,
  })
  expect((await open(person.link)).target).toBe('/pages/user/profile?infoUid=1001')

  const played = await share({ type: 'man_machine', chessid: game })
  expect(played).toMatchObject({ title: expect.stringMatching(/^汉界飞霜 对 /), desc: '红胜，共 1 回合，对方认输' })
  expect((await open(played.link)).target).toBe(`/pages/manual/detail?chessid=${game}`)

  const player = await share({ type: 'player', playerid: 1 })
  expect(player).toMatchObject({ title: expect.stringMatching(/.的棋谱$/), link: `${service.url}/s/player/1` })
  const event = await share({ type: 'competition', eventId: 3 })
  // The name at the end of the route comes from the landing page, which resolves the card again
  // with its title.
  expect((await open(event.link)).target).toBe(`/pages/world/event-detail?eventId=3&name=${encodeURIComponent(event.title ?? '')}`)

  // Taken from the service's own list, so the test holds whichever course comes first there.
  const [course] = courses
  expect(await share({ type: 'lesson', lessonid: course?.id })).toMatchObject({
    title: course?.title, desc: expect.stringMatching(/^.+主讲，共 \d+ 节$/), link: `${service.url}/s/lesson/${course?.id}`,
  })
  expect(await share({ type: 'teacher', teacherid: course?.teacher.id })).toMatchObject({ title: `${course?.teacher.name}讲师` })

  // "user_s" makes 1001 an account's id and not a player's, and role "b" chooses 黑 for the title.
  const openings = await share({ type: 'tree', cateType: 'user_s', infoUid: 1001, role: 'b' })
  expect(openings.title).toBe('楚河渔翁 - 执黑开局树')
  expect((await open(openings.link)).target).toBe(`/pages/practice/tree?cateType=user_s&role=b&infoUid=1001&name=${encodeURIComponent('楚河渔翁 - 执黑开局树')}`)

  // What the service doesn't know, the page that shares tells.
  expect(await share({ type: 'lesson', lessonid: 7 })).toEqual({ link: `${service.url}/s/lesson/7` })
  expect((await open((await share({ type: 'hydz', roomID: 12, mode: 'hydz' })).link)).target).toBe('/pages/play/room?mode=hydz&roomID=12')
  expect((await open((await share({ type: 'analyse', fen: `${startBoardFen} b` })).link)).target).toBe(`/pages/analyse/index?fen=${encodeURIComponent(`${startBoardFen} b`)}`)
  const post = await share({ type: 'index_vsko', postid: 1 })
  expect(post).toMatchObject({ title: expect.stringMatching(/.{5}/), desc: expect.stringMatching(/./) })
  expect((await open(post.link)).target).toBe('/pages/lesson/post-detail?id=1')
  // Without a post the same type is an invitation to the app, and its link names the sender, 1002.
  const invitation = await share({ type: 'index_vsko' })
  expect([invitation.link, (await open(invitation.link)).target]).toEqual([`${service.url}/s/app?parentid=1002`, '/pages/tabs/play?parentid=1002'])
  // Unknown types and an id that is no number fall back to the app. `toEqual` makes sure that no
  // words come along.
  for (const payload of [{ type: 'qlcp' }, { type: 'x' }, { type: 'lesson', lessonid: '../1' }]) {
    expect(await share(payload)).toEqual({ link: `${service.url}/s/app` })
  }
  expect((await open(`${service.url}/s/app`)).target).toBe('/pages/tabs/play')
})

it('shows strangers a private game only once it was shared', async () => {
  // Whoever asks, the list is that of user 1002; only the eyes differ.
  const games = async (who: Client) => (await who.request<RecordRow[]>('ws.wsHandler.getSelfChesses', { infoUid: 1002, page: 1 })).data
  const visitor = service.client()
  await visitor.enterAs(1003)
  expect(await games(visitor)).toMatchObject([{ chessid: game, redname: '汉界飞霜', reduid: 1002, movesLength: 1, onlinesource: 6 }])
  // Value 0 hides the games from others, while the player's own list keeps its one.
  await client.request('ws.wsHandler.updateSetting', { type: 'show_chess', value: 0 })
  expect([await games(visitor), (await games(client)).length]).toEqual([[], 1])

  const { data } = await client.request<SavedRecord>('ws.wsHandler.saveChess', {
    moves: ' 7747 1 0 0', source: 'man_machine', fen: startFen, newnotes: '[]', chessid: '', computer: 'black', result: 2, reason: '我方认输',
  })
  // Put together by hand, because asking for it as the player would already share the game.
  const link = `${service.url}/s/chess/${data.chessid}`
  // What a stranger has passed on while he could see it stays the player's to hide.
  for (const value of [1, 0]) {
    await client.request('ws.wsHandler.updateSetting', { type: 'show_chess', value })
    await visitor.request('game.gameHandler.getShare', { type: 'chess', chessid: data.chessid, platform: 'APP' })
  }
  // The loop ended with 0, so the games are hidden again, and the visitor's two requests have
  // opened nothing.
  expect((await open(link)).page).not.toContain('汉界飞霜')
  // The setting is still 0: it is the player's own request that opens this one game to strangers.
  await share({ type: 'chess', chessid: data.chessid })
  expect((await open(link)).page).toContain('汉界飞霜')
})

it('makes nothing of an address that somebody has changed', async () => {
  // No kind, no id, an unknown kind, then markup in an id and in a query. The path is passed as
  // the message, so a failure names its case.
  for (const path of ['/s/', '/s/user', '/s/x/1', '/s/user/1%22%3E%3Cscript%3E', '/s/room/1?mode="><script>']) {
    expect((await fetch(service.url + path)).status, path).toBe(404)
  }
})
