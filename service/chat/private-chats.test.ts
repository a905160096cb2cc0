/*
 * Tests private chats against a started service, with clients that sign in and use its socket and
 * HTTP routes. The service and its first two people are shared by all tests and nothing is reset
 * in between, so later tests meet the messages of earlier ones. That is why some compare with a
 * state taken before, or look at the newest rows only, and why a new test in the middle can upset
 * the counts after it.
 */
import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { ChatListRow, ChatRow } from '@/core/protocol/chat'
import { normalizeShareCard, serializeShareCard } from '@/core/protocol/share-card'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'

const handler = 'game.gameHandler'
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

/**
 * `facts` comes last and may replace any field, the receiver and the content included.
 */
const send = (client: Client, friendid: number, content: string, facts: object = {}) =>
  client.request<ChatRow>(`${handler}.sendChatMessage`, { type: 1, content, friendid, ...facts })
const history = async (client: Client, friendid: number, page = 1) =>
  (await client.request<ChatRow[]>(`${handler}.getChatMessage`, { friendid, page, psize: 18 })).data
const chats = async (client: Client) => (await client.request<ChatListRow[]>(`${handler}.getChatList`, { page: 1 })).data
const nums = async (client: Client) => (await client.request<{ nums: number }>(`${handler}.getMessageNums`)).data.nums
const pushed = (client: Client) => client.pushes.filter(([name]) => name === 'onMsg_chatMessage').map(([, payload]) => payload)

it('brings texts, pictures and cards to the other as they were sent', async () => {
  expect(await one.request(`${handler}.getChatList`, { page: 1 })).toEqual({ errno: 1, message: '', data: [] })
  expect(await one.request(`${handler}.getChatMessage`, { friendid: 1005, page: 1 })).toEqual({ errno: 0, message: '', data: [] })

  const html = '<script>alert(1)</script> & 你好 😀'
  // The blank at the start and the line break at the end are trimmed; the markup in between comes
  // back unchanged, neither escaped nor removed.
  const { data: text } = await send(one, 1005, ` ${html}\n`)
  expect(text).toEqual({ messageid: expect.any(Number), uid1: 1004, content: html, type: 1, addtime: expect.any(Number), previd: 0 })
  const picture = readFileSync('public/static/brand/logo.png')
  const { data: shown } = await send(one, 1005, `data:image/png;base64,${picture.toString('base64')}`, { type: 2 })
  // A picture goes in as a data URL and comes back as an address that can be fetched, with the
  // same bytes behind it.
  const reply = await fetch(shown.content)
  expect([reply.headers.get('content-type'), reply.headers.get('x-content-type-options')]).toEqual(['image/png', 'nosniff'])
  expect(Buffer.from(await reply.arrayBuffer()).equals(picture)).toBe(true)
  expect((await chats(two))[0]).toMatchObject({ friendid: 1004, nickname: '新来的棋友', isLogin: 1, noread: 2, content: '[图片]' })
  const { data: card } = await send(one, 1005, serializeShareCard(normalizeShareCard({ kind: 'chess', id: 5, title: '妙手' })), { type: 10 })

  // Pushes arrive apart from the answers, hence the polling. Each must carry exactly what the
  // sender got as his answer.
  await expect.poll(() => pushed(two)).toEqual([text, shown, card].map((data) => ({ errno: 0, message: '', data })))
  expect(await history(two, 1004)).toEqual([card, shown, text])
  expect((await chats(two))[0]).toMatchObject({ type: 'user', noread: 3, content: '[分享] 妙手' })
})

it('refuses what can’t be shown, and keeps nothing of it', async () => {
  const before = await history(one, 1005)
  // Each body spoils one thing in a message that would otherwise pass: 5001 characters are one too
  // many, 1004 is the sender himself, and 999999 is nobody. Malformed input gives 40001, content
  // or a receiver that is turned down 40000, an unknown person 40400.
  const refused: [body: object, errno: number][] = [
    [{ content: ' \n ' }, 40000], [{ content: 'x'.repeat(5001) }, 40000], [{ content: '加我 私 彩 稳赚' }, 40000], [{ content: { a: 1 } }, 40001],
    [{ type: 2, content: 'data:image/png;base64,aGVsbG8=' }, 40000], [{ type: 10, content: '{"v":1,"kind":"x"}' }, 40000], [{ type: 3 }, 40001],
    [{ friendid: 1004 }, 40000], [{ friendid: 999_999 }, 40400],
  ]
  for (const [body, errno] of refused) {
    const reply = await send(one, 1005, 'x', body)
    // The reason has to be readable for people, so it must contain Chinese characters. The label
    // is cut because one of the bodies is thousands of characters long.
    expect([reply.errno, /\p{Script=Han}/u.test(reply.message)], JSON.stringify(body).slice(0, 80)).toEqual([errno, true])
  }
  expect(await history(one, 1005)).toEqual(before)
  // Half a character would make a whole page unreadable for some readers.
  expect((await send(one, 1005, 'a\ud83d')).data.content).toBe('a\ufffd')
})

it('keeps a message once, however often it is sent', async () => {
  const first = await send(two, 1004, '收到了吗', { sendid: 'abc' })
  expect(await send(two, 1004, '收到了吗', { sendid: 'abc' })).toEqual(first)
  expect((await history(one, 1005)).filter(({ content }) => content === '收到了吗')).toHaveLength(1)
  // The same `sendid` from the other person is a message of its own, as names are looked up
  // together with the sender.
  expect((await send(one, 1005, '收到了', { sendid: 'abc' })).data.messageid).toBeGreaterThan(first.data.messageid)
})

it('counts what is unread until it is read', async () => {
  // Clears what the tests before have left unread, so that the counts below start from 0.
  await two.request(`${handler}.dealNotice`, { type: 'user', friendid: 1004 })
  expect(await nums(two)).toBe(0)
  const sent = [await send(one, 1005, '一'), await send(one, 1005, '二'), await send(one, 1005, '三')].map(({ data }) => data.messageid)
  expect([await nums(two), (await chats(two))[0]!.noread]).toEqual([3, 3])
  // Who answers from elsewhere, as the share sheet does, hasn't read them.
  await send(two, 1004, '分享')
  // Reading reaches up to the given message and takes in the earlier ones: of the three, '一' and
  // '二' are read and '三' remains.
  await two.request(`${handler}.updateMessageStatus`, { messageid: sent[1] })
  expect(await nums(two)).toBe(1)
  expect(await two.request(`${handler}.updateMessageStatus`, { messageid: 1 })).toMatchObject({ errno: 40400 })

  const stranger = service.client()
  await stranger.enterAs(1006)
  // To somebody outside the chat its messages are answered as not found, not as forbidden.
  for (const messageid of sent) expect(await stranger.api('do=message&op=chat_delete', { messageid: `${messageid}` })).toMatchObject({ errno: 40400 })
  expect(await two.api('do=message&op=chat_delete', { messageid: `${sent[2]}` })).toMatchObject({ errno: 0, message: '已删除' })
  expect((await history(two, 1004)).map(({ content }) => content).slice(0, 3)).toEqual(['分享', '二', '一'])
  expect((await history(one, 1005)).map(({ content }) => content).slice(0, 3)).toEqual(['分享', '三', '二'])
  // The one message still unread was the one just hidden, and hidden messages aren't counted.
  expect(await nums(two)).toBe(0)
})

it('lets nobody fill the list of a stranger who doesn’t answer', async () => {
  const [stranger, owner] = [service.client(), service.client()]
  await stranger.enterAs(1006)
  await owner.enterAs(1007)
  const write = async (times: number) => {
    // All requests start at once, so the limit has to hold for messages that arrive together as
    // well.
    const answers = await Promise.all(Array.from({ length: times }, (_, index) => send(stranger, 1007, `第${index}句`)))
    return answers.filter(({ errno }) => errno === 0).length
  }
  // 20 of the 22 get through, and the one sent after them is refused with the reason.
  expect([await write(22), (await send(stranger, 1007, '在吗')).message]).toEqual([20, '对方回复前，每小时最多发送 20 条消息'])
  await send(owner, 1006, '您好')
  // One reply lifts the limit, within the same hour.
  expect(await write(22)).toBe(22)
})

it('lets nobody write to those who don’t want to hear from him', async () => {
  await send(one, 1005, '在吗')
  expect(await nums(two)).toBe(1)
  await two.request(`${handler}.black`, { blackUid: 1004 })
  expect(await nums(two)).toBe(0)
  expect(await send(one, 1005, '在吗')).toMatchObject({ errno: 40000, message: '对方拒收您的私信' })
  // The block works both ways: whoever set it can't write to the other either.
  expect(await send(two, 1004, '在吗')).toMatchObject({ errno: 40000 })
  // The same call again lifts the block, as the next refusal shows: it speaks of fans.
  await two.request(`${handler}.black`, { blackUid: 1004 })

  await two.request('ws.wsHandler.updateSetting', { type: 'fan_chat', value: 1 })
  // Having exchanged messages before doesn't help; only following does.
  expect(await send(one, 1005, '在吗')).toMatchObject({ errno: 40000, message: '对方仅接受粉丝私信，请先关注对方' })
  await one.request(`${handler}.follow`, { followUid: 1005 })
  expect(await send(one, 1005, '在吗')).toMatchObject({ errno: 0 })
})
