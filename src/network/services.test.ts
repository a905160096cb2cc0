/*
 * Runs several services against one mocked `sendMessage`, and checks both what they send and what
 * they make of the replies. `answers` sets the reply for the calls that follow, and `asked` reads
 * the body of the latest call, so each `asked` check has to come before the next request.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { readItem, writeItem } from '@/kit/storage'
import { createEventRankService } from './library/event-rank-service'
import { createAccountService } from './members/account-service'
import { createMemberService } from './members/member-service'
import { createRecordService } from './records/record-service'
import { createMessageService } from './talk/message-service'

const sendMessage = vi.fn()
/**
 * The answer stays until another is set, so several calls in a row can share it.
 */
const answers = (data: unknown, errno = 0) => sendMessage.mockResolvedValue({ errno, message: '', data })
const asked = () => sendMessage.mock.lastCall?.[1]

beforeEach(() => {
  sendMessage.mockReset()
})

it('forgets the review of a record that was saved, not of one that wasn’t', async () => {
  const records = createRecordService({ sendMessage })
  const key = '__analyse_cache_v2__5'
  // The id is empty here, so the key ending in 5 can only be found through the `chessid` of the
  // reply.
  const record = { moves: '', source: 'create', fen: '', newnotes: '[]', chessid: '' } as const
  writeItem(key, 'review')
  // Any cached text must survive this refusal, although the reply names the record.
  answers({ chessid: 5 }, 40000)
  await records.saveChess(record)
  expect(readItem(key)).toBe('review')
  answers({ chessid: 5 })
  await records.saveChess(record)
  expect(readItem(key)).toBeUndefined()
})

it('reads whatever events the server sends, and the rounds of a group', async () => {
  const events = createEventRankService({ sendMessage })
  answers([null, { num: 8 }])
  // A null row isn't dropped but filled with defaults, which keeps two rows.
  expect((await events.getHotEvents('getRound', { group: 2 })).rows).toMatchObject([{ id: '', name: '未知', nums: 0 }, { nums: 8 }])
  expect(asked()).toMatchObject({ group: 2, psize: 20 })
})

it('sends only the fields that apply', async () => {
  const members = createMemberService({ sendMessage })
  const messages = createMessageService({ sendMessage })
  answers({ status: '2' })
  expect(await members.follow(5)).toMatchObject({ ok: true, status: 2 })
  expect(asked()).toEqual({ followUid: 5 })
  await members.follow(5, true)
  expect(asked()).toEqual({ followUid: 5, op: 'delete' })
  // The empty second argument must not travel as a field.
  await messages.dealNotice('user', '')
  expect(asked()).toEqual({ type: 'user' })
  answers([])
  await createEventRankService({ sendMessage }).getPaihangList(2, 1, { ai: true })
  expect(asked()).toEqual({ paihangType: '', page: 1, type: 2, AI: 1 })
})

it('gives numbers and defaults where the server sends texts or refuses', async () => {
  const account = createAccountService({ sendMessage })
  answers({ self_setting: { sound: '1', message: 'x' } })
  // The text "1" becomes 1, and "x", which is no number, becomes 0.
  expect(await account.getSelfSetting()).toEqual({ sound: 1, message: 0 })
  // The refused reply carries data on purpose: none of it may come through.
  answers({ self_setting: { sound: 1 }, nums: 3 }, 40000)
  expect([await account.getSelfSetting(), await createMessageService({ sendMessage }).getMessageNums()]).toEqual([{}, 0])
  expect(await createMemberService({ sendMessage }).getMemberInfo(1)).toBeNull()
})
