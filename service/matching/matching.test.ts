/*
 * Tests how players come to a game: by searching, by challenging, by entering a level and by
 * playing the computer. Every test gets a fresh service with two players, one and two, a clock
 * that moves when the test advances it, and a fake engine. Requests go out with ask, and what the
 * service pushes is read with next, which waits for a message, or checked with heard. Since
 * waiting times are exact, the order of requests and clock steps is part of what is tested.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { LevelProgress, Matched, TableRow } from '@/core/protocol/room'
import type { Board } from '@/rules/board'
import { parseMoveCoords } from '@/rules/move-text'
import { FakeEngine } from '../testing/fake-engine'
import { Player } from '../testing/player'
import { startService, type TestService } from '../testing/start'

/** Whether a rook can go there, so that it goes to and fro. */
function isPossible(move: string, board: Board): boolean {
  // The target must be empty, so the rook never captures. The squares between are not looked at,
  // which is enough for the single steps used below.
  const { from, to } = parseMoveCoords(move)!
  return /r/i.test(board[from.y]![from.x]!) && board[to.y]![to.x] === ''
}

/**
 * Matches by errno alone; with 0 it stands for a request that went through.
 */
const refused = (errno: number) => expect.objectContaining({ errno })

let clock: ManualClock
let service: TestService
let engine: FakeEngine
let one: Player
let two: Player
beforeEach(async () => {
  clock = new ManualClock()
  // A new engine each time, so that lines scripted in one test don't reach the next.
  engine = new FakeEngine()
  service = await startService({}, { clock, engine: () => engine })
  one = await Player.enter(service, 1002)
  two = await Player.enter(service, 1004)
})
afterEach(() => service.close())

const search = (player: Player, type = 'qlcp') => player.ask<Matched | null>('matchTable', { type })

it('gives who searches alone a bot of his strength, unless he wants none', async () => {
  // With this setting a lone searcher keeps waiting: even after a minute nobody has been seated
  // with him.
  await two.client.request('ws.wsHandler.updateSetting', { type: 'ai', value: 1 })
  expect(await search(two)).toMatchObject({ errno: 0, data: null })
  await clock.advance(60_000)
  expect(two.heard('onMsg_matchTable')).toBe(false)
  expect(await two.ask('cancelGame')).toEqual(refused(0))

  await search(one)
  // The bot comes at exactly 8 s: one millisecond earlier there is no news yet.
  await clock.advance(7999)
  expect(one.heard('onMsg_matchTable')).toBe(false)
  await clock.advance(1)
  const { data } = await one.next('onMsg_matchTable')
  const [red, black] = (await one.state()).playData.players
  const bot = data.side === 'red' ? black : red
  expect(bot).toMatchObject({ nickname: 'Orvalo·入门', strength: 1000, isLogin: true })
  // Found while the line was broken: asking again leads to the same game, and it is too late to cancel.
  expect((await search(one)).data).toMatchObject({ isplaying: 1, playData: { roomID: data.roomID, side: data.side } })
  // The first notice was read above, so this is a second one, sent because the player asked again.
  expect((await one.next('onMsg_matchTable')).data).toEqual(data)
  expect(await one.ask('cancelGame')).toMatchObject({ errno: 40000, message: '对局已开始' })
  expect((await two.ask<TableRow[]>('getTableList')).data).toMatchObject([{ roomID: data.roomID, pgNum: 0, players: [{ role: 1 }, { role: 2 }] }])

  // It moves within 12 seconds, and answers what it is asked.
  one.roomID = data.roomID
  // A bot with black can't move before red has. So two moves have been made if the player has red,
  // and one if the bot opens.
  if (data.side === 'red') await one.move('h2e2')
  await clock.advance(12_000)
  expect((await one.state()).playData.move_chess_step).toBe(data.side === 'red' ? 2 : 1)
  await one.ask('vote', { type: 2 })
  await clock.advance(2000)
  expect((await one.next('onMsg_voteApply')).data).toEqual({ type: 2, result: 1, agree: false })
})

it('carries a challenge to the other one, and says what came of it', async () => {
  const challenge = (from: Player, inviteUid: number) => from.ask('invitePlay', { inviteUid })
  const answer = (player: Player, inviteUid: number, agree: unknown) => player.ask('invitePlayApply', { inviteUid, agree })
  expect(await challenge(one, two.uid)).toEqual(refused(0))
  expect((await two.next('onMsg_invitePlay')).data).toEqual({ uid: one.uid, nickname: '汉界飞霜', avatar: expect.any(String) })
  // The first challenge is still open, and a person can have just one running.
  expect(await challenge(one, two.uid)).toMatchObject({ errno: 51005, message: expect.stringContaining('约战中') })
  // The text 'false' must count as a refusal, although a non-empty string is truthy in JavaScript.
  expect(await answer(two, one.uid, 'false')).toEqual(refused(0))
  expect(await one.next('onMsg_invitePlay')).toEqual({ errno: 0, message: '', data: { result: 1, agree: false } })

  await challenge(one, two.uid)
  // Exactly the time after which an unanswered challenge lapses; an answer that comes later finds
  // nothing to answer.
  await clock.advance(5500)
  expect(await one.next('onMsg_invitePlay')).toEqual({ errno: 0, message: '对方没有应答', data: { result: 1, agree: false } })
  expect(await answer(two, one.uid, true)).toMatchObject({ errno: 51005, message: expect.stringContaining('没有约战信息') })

  // It takes both out of whatever else they were waiting for.
  await search(two)
  await challenge(one, two.uid)
  expect(await answer(two, one.uid, true)).toEqual(refused(0))
  expect((await one.next('onMsg_invitePlay')).data).toEqual({ result: 1, agree: true })
  const [mine, yours] = [(await one.next('onMsg_matchTable')).data, (await two.next('onMsg_matchTable')).data]
  expect(mine).toMatchObject({ roomID: yours.roomID, roomType: 'HYDZ', players: yours.players })
  expect(new Set([mine.side, yours.side]).size).toBe(2)
  expect((await one.next('onMsg_gameStart')).data).toMatchObject({ isplaying: 1, roomID: mine.roomID })
  const third = await Player.enter(service, 1003)
  // If two were still searching, the third player would have been matched with him here.
  expect(await search(third)).toMatchObject({ data: null })

  expect(await challenge(third, one.uid)).toMatchObject({ message: '对方正在对局中' })
  expect(await challenge(third, 1005)).toMatchObject({ message: '对方不在线' })
  // The challenged is in a game all the same, but the blacklist is checked before that, so its
  // message wins.
  await one.ask('black', { blackUid: 1003 })
  expect(await challenge(third, one.uid)).toMatchObject({ message: '对方暂不接受您的约战' })
  // 901 is a bot: it needs no connection to be challenged and agrees by itself after 1.5 s.
  await challenge(third, 901)
  await clock.advance(1500)
  expect((await third.next('onMsg_matchTable')).data.players).toContainEqual({ uid: 901, role: expect.any(Number) })
  // Bots are always up for another game.
  await third.next('onMsg_gameStart')
  await third.ask('vote', { type: 3 })
  await clock.advance(1500)
  await third.ask('updateRoom', { status: 1 })
  await third.next('onMsg_gameStart')
})

// Unanswered challenges to somebody who doesn't follow the challenger are limited to ten an hour.
it('lets nobody cover the screen of somebody who doesn’t answer', async () => {
  const [stranger, other] = [await Player.enter(service, 1007), await Player.enter(service, 1008)]
  const challenge = async () => {
    const { message } = await stranger.ask('invitePlay', { inviteUid: other.uid })
    // Lets the challenge lapse; otherwise the next would be refused because one is still running.
    await clock.advance(5500)
    return message
  }
  // Ten rounds take 55 s, well within the hour, so all of them count and the eleventh is refused.
  for (let time = 0; time < 10; time++) expect(await challenge()).toBe('')
  expect(await challenge()).toBe('对方暂不接受您的约战')
  // A follower is exempt from the limit, so the same challenge goes through at once.
  await other.ask('follow', { followUid: stranger.uid })
  expect(await challenge()).toBe('')
})

it('opens a level when the one before it was won with either colour', async () => {
  const enter = (num: number) => two.ask('inGuanka', { num })
  const isTest = async () => (await two.client.request<{ isAiTest: string }>('ws.wsHandler.getCreditScoreSetting')).data.isAiTest
  // Level 1 hasn't been passed yet, and the refusal names it.
  expect(await enter(2)).toMatchObject({ errno: 40000, message: '请先通过第 1 关' })
  expect(await isTest()).toBe('1')
  const passed = async () => (await two.client.request<LevelProgress>('ws.wsHandler.getGuankaList')).data.list[0]!.successsum
  const before = await passed()
  // It moves its rooks until it is mated, or resigns to a player who has black.
  engine.lines = ({ position }) => [{ depth: 3, score: 0, moves: [['a9a8', 'a8a9', 'a0a1', 'a1a0'].find((move) => isPossible(move, position.board))!] }]
  // The first win, with red, leads back to level 1 for the game with black; the second opens level
  // 2.
  for (const [side, nextNum] of [['red', 1], ['black', 2]] as const) {
    expect(await enter(1)).toEqual(refused(0))
    const { data } = await two.next('onMsg_matchTable')
    expect(data).toMatchObject({ roomType: 'AI', side })
    expect(two.heard('onMsg_gameStart')).toBe(false)
    // The game just seated already counts as one in progress, even though its start hasn't been
    // announced.
    expect(await enter(1)).toMatchObject({ errno: 51005, message: expect.stringContaining('下棋') })
    two.roomID = data.roomID
    // Both lines bring two cannons onto the e file, one behind the other, which mates a king that
    // hasn't moved.
    for (const move of side === 'red' ? ['h2e2', 'e2e6', 'b2b4', 'b4e4'] : ['h7e7', 'e7e3', 'b7b5', 'b5e5']) {
      // The engine has red when the player has black, so it needs its time before the player's
      // move rather than after it.
      if (side === 'black') await clock.advance(12_000)
      expect(await two.move(move)).toEqual(refused(0))
      if (side === 'red') await clock.advance(12_000)
    }
    expect((await two.next('onMsg_gameEnd')).data).toMatchObject({ gameOver: { reason: '绝杀' }, plenk_game_end_data: { nextNum } })
    await two.ask('leaveRoom', { roomID: data.roomID })
  }
  // Two games were won but the level counts as passed once, and the player is no longer a
  // newcomer.
  expect([await isTest(), await passed()]).toEqual(['0', before + 1])
  expect((await two.ask('getMemberInfo', { uid: two.uid })).data).toMatchObject({ integral: 30, integralnum: 2, wininterate: 1, integralStatic: [{ num: 30 }] })
  expect(await enter(2)).toEqual(refused(0))
})

it('answers a match against the computer at once', async () => {
  const { data } = await search(one, 'AI')
  expect(data).toMatchObject({ isplaying: 1, playData: { roomType: 'AI', time_rule: { name: '人机对弈' }, seated: 1 } })
  // This asks for a rated match while the game against the computer runs, which is refused rather
  // than answered with that game.
  expect(await search(one)).toEqual(refused(51001))
  expect((await one.ask<TableRow[]>('getTableList', { type: 2 })).data).toHaveLength(1)
})
