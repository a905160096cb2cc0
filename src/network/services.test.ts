import { beforeEach, expect, it, vi } from 'vitest'
import { EventEmitter } from '@/core/event-emitter'
import { readItem, writeItem } from '@/kit/storage'
import { createAccountService } from './account-service'
import { createEventRankService } from './event-rank-service'
import { createGameService } from './game-service'
import { createMemberService } from './member-service'
import { createMessageService } from './message-service'
import type { PushEvents } from './socket-client'

const sendMessage = vi.fn()
const client = new EventEmitter<PushEvents>()
const push = { errno: 0, message: '', data: null }
const answers = (data: unknown, errno = 0) => sendMessage.mockResolvedValue({ errno, message: '', data })
const asked = () => sendMessage.mock.lastCall?.[1]

beforeEach(() => {
  sendMessage.mockReset()
})

it('hands pushes on while it is bound, once each', () => {
  const game = createGameService({ sendMessage, client })
  const heard = vi.fn()
  game.onLeaveRoomPush(heard)
  client.emit('onMsg_leaveRoom', push)
  game.bindPushEvents()
  game.bindPushEvents()
  client.emit('onMsg_leaveRoom', push)
  game.unbindPushEvents()
  client.emit('onMsg_leaveRoom', push)
  expect(heard).toHaveBeenCalledExactlyOnceWith(push)

  const move = { ...push, data: { move: 'h2e2', score: 0, movesIndex: 0, params: {} } }
  const stop = game.onBestMoveData(heard)
  client.emit('onMsg_bestMoveData', move)
  stop()
  client.emit('onMsg_bestMoveData', move)
  expect(heard).toHaveBeenCalledTimes(2)
})

it('forgets the review of a record that was saved, not of one that wasn’t', async () => {
  const game = createGameService({ sendMessage, client })
  const key = '__analyse_cache_v2__5'
  const record = { moves: '', source: 'create', fen: '', newnotes: '[]', chessid: '' }
  writeItem(key, 'review')
  answers({ chessid: 5 }, 40000)
  await game.saveChess(record)
  expect(readItem(key)).toBe('review')
  answers({ chessid: 5 })
  await game.saveChess(record)
  expect(readItem(key)).toBeUndefined()
})

it('ends a list as its server does', async () => {
  const messages = createMessageService({ sendMessage })
  const events = createEventRankService({ sendMessage })
  answers([], 1)
  expect([await messages.getChatList(), await events.getHotEvents('a', {})]).toEqual(Array(2).fill({ rows: [], finished: true }))
  answers({})
  expect(await messages.getChatList()).toEqual({ rows: [], finished: false })
  answers(Array(20).fill({}))
  expect((await events.getHotEvents('getRound', { group: 2 })).finished).toBe(false)
  expect(asked()).toMatchObject({ group: 2, psize: 20 })
  answers(Array(19).fill({}))
  expect((await events.getEventChessList(1)).finished).toBe(true)
})

it('sends only the fields that apply', async () => {
  const members = createMemberService({ sendMessage })
  const messages = createMessageService({ sendMessage })
  answers({ status: '2' })
  expect(await members.follow(5)).toMatchObject({ ok: true, status: 2 })
  expect(asked()).toEqual({ followUid: 5 })
  await members.follow(5, true)
  expect(asked()).toEqual({ followUid: 5, op: 'delete' })
  await messages.dealNotice('user', '')
  expect(asked()).toEqual({ type: 'user' })
  await createEventRankService({ sendMessage }).getPaihangList(2, 1, { ai: true })
  expect(asked()).toEqual({ paihangType: '', page: 1, type: 2, AI: 1 })
})

it('gives numbers and defaults where the server sends texts or refuses', async () => {
  const account = createAccountService({ sendMessage })
  answers({ self_setting: { sound: '1', message: 'x' } })
  expect(await account.getSelfSetting()).toEqual({ sound: 1, message: 0 })
  answers({ self_setting: { sound: 1 }, nums: 3 }, 40000)
  expect([await account.getSelfSetting(), await createMessageService({ sendMessage }).getMessageNums()]).toEqual([{}, 0])
  expect(await createMemberService({ sendMessage }).getMemberInfo(1)).toBeNull()
})
