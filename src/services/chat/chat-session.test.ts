/*
 * Runs ChatSession against a fake source whose messages are plain numbers, so that order and gaps
 * can be read off a list. The source answers from `kept`, and each case changes that list, the
 * line or the session while an answer is under way, through `meanwhile`. Pushes go in by hand
 * through `hear`, which the session sets when it opens.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { ChatPart } from '@/core/protocol/chat'
import type { ChatMessage } from '@/network/talk/message-rows'
import { ChatSession, type ChatSource } from './chat-session'

/** What the service has, by number. */
let kept: number[]
let hear: (message: ChatMessage) => void
let online: boolean
/** Runs before each answer is on its way. */
let meanwhile: () => void
let session: ChatSession

/**
 * `previd` is read from `kept` at the time of the call, so numbers must be pushed there first:
 * after 41 and 42, message 42 names 41.
 */
const message = (id: number): ChatMessage => ({
  messageid: String(id), uid: '1002', nickname: '', avatar: '', content: `第${id}条`, type: 1, addtime: id, previd: kept.filter((one) => one < id).at(-1) ?? 0,
})

function part({ psize = 18, before = Infinity, after = 0 }: ChatPart): ChatMessage[] {
  const all = kept.filter((id) => id < Number(before) && id > Number(after))
  // With `after` come the oldest that follow, so a catch-up leaves no gap; otherwise the newest,
  // 23 to 40 of 40.
  return (after ? all.slice(0, psize) : all.slice(-psize)).map(message)
}

const source: ChatSource = {
  name: '',
  connect: async () => undefined,
  async loadHistory(asked) {
    if (!online) throw new Error('request timeout')
    const rows = part(asked)
    meanwhile()
    return rows
  },
  send: vi.fn(),
  onMessage(handler) {
    hear = handler
    return () => (hear = () => undefined)
  },
  markRead: async () => undefined,
}

beforeEach(() => {
  kept = Array.from({ length: 40 }, (_, index) => index + 1)
  online = true
  meanwhile = () => undefined
  session = new ChatSession({ source, subscribeResumed: () => () => undefined })
})

const shown = () => session.state.messages.map(({ messageid }) => Number(messageid))

it('keeps a message that arrives while the history is read, and shows it after those before it', async () => {
  meanwhile = () => {
    meanwhile = () => undefined
    kept.push(41, 42)
    // 42 names 41, which the session lacks, so it isn't added but makes the running catch-up ask
    // once more, after 40.
    hear(message(42))
    expect(shown()).toEqual([])
  }
  await session.open()
  expect(shown()).toEqual(kept.slice(-20))
})

it('says what went wrong, and does just that again', async () => {
  online = false
  await session.open()
  expect([shown(), session.state.error]).toEqual([[], '请求超时，请重试'])
  online = true
  await session.retry()
  expect([shown().length, session.state.error]).toEqual([18, ''])

  online = false
  await session.loadOlder()
  expect(session.state.error).not.toBe('')
  online = true
  // The failed read was `loadOlder`, so this asks for what is before 23 and gets 1 to 22.
  await session.retry()
  expect(shown()).toEqual(kept)
})

it('changes nothing while it is closed, and catches up when it is opened again', async () => {
  meanwhile = () => session.close()
  await session.open()
  kept.push(41)
  hear(message(41))
  await session.sync()
  expect(shown()).toEqual([])

  meanwhile = () => undefined
  await session.open()
  session.close()
  kept.push(42, 43)
  await session.open()
  expect(shown()).toEqual(kept.slice(-20))
})

it('goes on after a message was deleted', async () => {
  await session.open()
  session.remove('40')
  kept.push(41)
  // `previd` is 40, still the session's last number although 40 is no longer shown, so 41 follows
  // without another read.
  hear(message(41))
  expect(shown().slice(-2)).toEqual([39, 41])
})
