/*
 * Runs the app as user 1004 against a real service, with user 1005 as the friend who writes to
 * him. The app's socket goes through the shaky line, while the friend's client talks to the
 * service directly, so only one side suffers when the line drops. Both tests share the service and
 * the two chat sessions, and the second builds on the first: it needs the private chat open and
 * read back to its start.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { systemClock, type Clock } from '@/core/clock'
import { pause } from '@/core/late'
import { messageTypes, type ChatRow } from '@/core/protocol/chat'
import { subscribeResumed } from '@/network/connection/resumed'
import { ChatSession } from '@/services/chat/chat-session'
import { Outbox } from '@/services/chat/outbox'
import { clientConfig } from '@/utils/client-config'
import { setSessionUser, writeStoredUserinfo, type StoredUserRecord } from '@/utils/session'
import * as app from '@/wiring'
import type { Client } from '../testing/client'
import { openShakyLine, type ShakyLine } from '../testing/shaky-line'
import { startService, type TestService } from '../testing/start'

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn(), showLoading: vi.fn(), hideLoading: vi.fn() }))
// Vitest lifts these mocks above the imports, so the app's modules already load with them. Both
// waits resolve at once, as there are no pages here that could be seen or come to rest.
vi.mock('@/kit/pages', () => ({ firstPageSeen: async () => {}, userAtRest: async () => {}, relaunch: vi.fn(() => Promise.resolve()) }))

// The app's whole network layer and its chats against the service, on a line that breaks. All waits are ten times shorter.
const hurried: Clock = { now: () => systemClock.now(), after: (ms, fn) => systemClock.after(ms / 10, fn) }
const friendid = '1005'
const greeting = '你好'

let service: TestService
let line: ShakyLine
let friend: Client
let session: ChatSession
/** The group of a course, at the same time. */
let group: ChatSession

beforeAll(async () => {
  service = await startService()
  line = await openShakyLine(Number(new URL(service.url).port))
  friend = service.client()
  await friend.enterAs(Number(friendid))
  // Strangers write less to each other.
  const own = service.client()
  await own.enterAs(1004)
  await own.request('game.gameHandler.sendChatMessage', { type: 1, content: greeting, friendid })
  own.close()
  app.buildSharedObjects({ config: { ...clientConfig, discoverUrl: `${service.url}/discover`, devWsOverride: line.address }, clock: hurried })
  const { data: user } = await friend.fetch<StoredUserRecord>('/dev/login', { uid: 1004 })
  writeStoredUserinfo(user)
  setSessionUser(user)
  // Loaded only now, with the shared objects built and the user set. An import at the top of the
  // file would run before both.
  const { createGroupChatController, createPrivateChatController } = await import('@/page-services')
  session = new ChatSession({ source: createPrivateChatController(friendid), subscribeResumed })
  group = new ChatSession({ source: createGroupChatController({ type: 'lesson', channel: '22' }, vi.fn()), subscribeResumed })
})
afterAll(async () => {
  session.close()
  group.close()
  app.dropSocketConnection()
  line.close()
  await service.close()
})

const write = (content: string) => friend.request<ChatRow>('game.gameHandler.sendChatMessage', { type: 1, content, friendid: 1004 })
const tellGroup = (content: string) => friend.request('game.gameHandler.sendGroupChatMessage', { msgType: 1, content, groupType: 'lesson', creatorID: 22 })
/**
 * The default is looked up at each call, so it finds the session that `beforeAll` has made by
 * then.
 */
const shown = ({ state } = session) => state.messages.map(({ content }) => content)
/** Again and again, with time for a lost line to come back. */
async function readAll(chat: ChatSession): Promise<void> {
  // A load that fails on a dropped line leaves `finished` false and is simply tried again. Only
  // the time limit of the test ends this if the start is never reached.
  while (!chat.state.finished) {
    await chat.loadOlder()
    await pause(systemClock, 10)
  }
}
const numbers = (count: number, name: string) => Array.from({ length: count }, (_, index) => `${name}${index}`)

it('opens a long chat at its end, and goes back page by page', async () => {
  const before = [greeting, ...numbers(40, '旧')]
  // The greeting was sent in `beforeAll`. The others go one after the other, since their order is
  // what the test compares.
  for (const text of before.slice(1)) await write(text)
  // With waits so short a busy machine may miss the first one.
  while (shown().length === 0) {
    await session.open()
    await pause(systemClock, 10)
  }
  // Of 41 messages the last 18 are there, from 旧22 to 旧39, and older ones remain to be loaded.
  expect([shown(), session.state.finished]).toEqual([before.slice(-18), false])
  await readAll(session)
  expect(shown()).toEqual(before)
})

it('loses, doubles and swaps nothing on a line that comes and goes', async () => {
  const before = shown()
  void group.open()
  const mine = numbers(20, '我')
  let isOver = false
  async function shake(): Promise<void> {
    // Begins by cutting the line, and does so before its first wait: the messages sent right after
    // `shake()` start on a dead line.
    for (let up = false; !isOver; up = !up) {
      line.set(up)
      await pause(systemClock, 100)
    }
    // Whatever the last turn was, the line ends up whole, so that the checks can wait for what is
    // still missing.
    line.set(true)
  }
  const { createPrivateChatController } = await import('@/page-services')
  const source = createPrivateChatController(friendid)
  // Tries until the service accepts, and treats a lost answer like a refusal. The repeat carries
  // the same `sendid`; if it were kept as a second message, the count below would be wrong.
  const outbox = new Outbox(async ({ content, type, sendid }) => {
    for (;;) {
      const sent = await source.send(content, type, sendid).catch(() => null)
      if (sent?.ok) return { fault: '', message: sent.message }
      await pause(systemClock, 20)
    }
  })
  outbox.onSent(({ message }) => message && session.arrive(message))
  const answer = () => Promise.all(mine.map((text) => outbox.send(source.name, text, messageTypes.text)))
  const shaking = shake()
  const answering = answer()
  const theirs = numbers(200, '信')
  // 200 rounds of at least 10 ms take two seconds or more, in which the line changes about twenty
  // times. Each round waits for both messages, which fixes their order.
  for (const text of theirs) {
    await Promise.all([write(text), tellGroup(text)])
    await pause(systemClock, 10)
  }
  expect(await answering).not.toContain(false)
  isOver = true
  await shaking
  // 41 from before, 200 from the friend and 20 of his own make 261. A doubled message would fail
  // this as surely as a lost one.
  await expect.poll(() => shown().length).toBe(before.length + theirs.length + mine.length)

  await expect.poll(() => shown(group).at(-1)).toBe(theirs.at(-1))
  // On a busy machine it opened when more than a page had been said.
  await readAll(group)
  expect(shown(group).slice(-theirs.length)).toEqual(theirs)
  // Every text in the group differs, so a smaller set means that something is shown twice.
  expect(new Set(shown(group)).size).toBe(shown(group).length)

  const kept: string[] = []
  // Pages come newest first, so each is reversed and put in front of those before it. At 100 a
  // page, 261 messages take three. This is the order that the service keeps, to which the app's
  // must be equal.
  for (let page = 1; kept.length < shown().length; page++) {
    const { data } = await friend.request<ChatRow[]>('game.gameHandler.getChatMessage', { friendid: 1004, page, psize: 100 })
    kept.unshift(...data.map(({ content }) => content).reverse())
  }
  expect(shown()).toEqual(kept)
  expect(shown().filter((text) => text.startsWith('信'))).toEqual(theirs)
  expect(shown().filter((text) => text.startsWith('我'))).toEqual(mine)
  await expect.poll(() => app.messageService.getMessageNums()).toBe(0)
})
