/*
 * Plays whole games through a started service, with two matched players, a fake engine and a clock
 * that moves only when a test advances it. Each test starts from a fresh service and a fresh pair.
 * Requests are checked by their answers, and what the others learn by the pushes they receive. The
 * tests follow a game through its moves, votes and clock to its end, and then to what remains of
 * it: ratings, untold endings and collected records.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { Member, MemberCard } from '@/core/protocol/members'
import type { ScoreRecord } from '@/core/protocol/ranks'
import type { UntoldEnding } from '@/core/protocol/room'
import { FakeEngine } from '../testing/fake-engine'
import { matched, Player, playOn } from '../testing/player'
import { startService, type TestService } from '../testing/start'

const refused = (errno: number) => expect.objectContaining({ errno })
/**
 * Red mates with his fourth move, the seventh ply, while black only moves a rook to and fro.
 */
const mate = ['h2e2', 'a9a8', 'e2e6', 'a8a9', 'b2b4', 'a9a8', 'b4e4']

let clock: ManualClock
let service: TestService
let red: Player
let black: Player
beforeEach(async () => {
  clock = new ManualClock()
  service = await startService({}, { clock, engine: () => new FakeEngine() })
  const people = [await Player.enter(service, 1003), await Player.enter(service, 1004)] as const
  ;[red, black] = await matched(...people)
})
afterEach(() => service.close())

const card = async (player: Player) => (await player.ask<MemberCard>('getMemberInfo', { uid: player.uid })).data

it('plays to mate: both see the same numbers, and may play again at once', async () => {
  await playOn([red, black], mate)
  const [mine, yours] = [(await red.next('onMsg_gameEnd')).data, (await black.next('onMsg_gameEnd')).data]
  expect(yours).toEqual(mine)
  const { plenk_game_end_data: data, ...rest } = mine
  expect(rest).toMatchObject({ gameOver: { result: 1, reason: '绝杀' }, steps: 7, players: [{}, {}] })
  // What one wins the other loses: from 1000 each, 16 points make 1016 and 984.
  expect(data).toMatchObject({
    chessid: expect.any(Number), nextNum: -1, changeNum: { red: 16, black: -16 },
    fen: { red: { orange: 1016, now: 1000, total: 1100 }, black: { orange: 984, now: 900, total: 1000, nextName: '六级棋士' } },
  })
  expect([await card(red), await card(black)]).toMatchObject([
    { strength: 1016, strengthnum: 1, winrate: 1, nationalitypaihang: expect.any(Number), strengthStatic: [{ num: 1016 }] },
    { strength: 984, strengthnum: 1, winrate: 0 },
  ])
  const changes = await red.client.request<ScoreRecord[]>('ws.wsHandler.getScoreRecord', { type: 1, page: 1 })
  expect(changes.data[0]).toMatchObject({ num: 16, reason: '评测对局获胜' })

  // The finished game stays until they leave, and keeps nobody from the next one.
  expect(await red.state()).toMatchObject({ isplaying: 0, role: 1, playData: { move_chess_step: 7, roomID: red.roomID } })
  // The room still shows the finished game, but takes no more moves.
  expect(await red.move('a0a1')).toEqual(refused(40000))
  const before = red.roomID
  const [next] = await matched(red, black)
  expect(next.roomID).not.toBe(before)
  expect(await next.state()).toMatchObject({ isplaying: 1, playData: { move_chess_step: 0 } })
})

it('ends in every way that a game can end', async () => {
  // The ends are functions because red and black are assigned anew after every game: each reads
  // the pair that is playing when it is called.
  const ways: [reason: string, result: number, end: () => Promise<unknown>][] = [
    ['黑方认输', 1, () => black.ask('vote', { type: 3 })],
    ['双方议和', 3, async () => {
      await red.ask('vote', { type: 2 })
      expect((await black.next('onMsg_voteApply')).data).toEqual({ type: 2 })
      await black.ask('voteApply', { type: 2, agree: true })
      expect((await red.next('onMsg_voteApply')).data).toEqual({ type: 2, result: 1, agree: true })
    }],
    ['红方超时', 2, () => clock.advance(30_000)],
    ['红方离开', 2, () => red.ask('leaveRoom', { roomID: red.roomID })],
  ]
  for (const [reason, result, end] of ways) {
    // One move from each side, so that the game counts. It leaves red to move, which the timeout
    // needs.
    await playOn([red, black], ['h2e2', 'h9g7'])
    await end()
    // Whoever has left the room isn't asked for the final push.
    for (const player of reason === '红方离开' ? [black] : [red, black]) {
      expect((await player.next('onMsg_gameEnd')).data.gameOver).toMatchObject({ reason, result })
    }
    ;[red, black] = await matched(red, black)
  }
  // All four games have counted for both players.
  expect([await card(red), await card(black)].map(({ strengthnum }) => strengthnum)).toEqual([4, 4])
  // Looks through both cards, so it doesn't matter which colour the player with the lower credit
  // has by now.
  expect(await Promise.all([red, black].map(card))).toContainEqual(expect.objectContaining({ creditscore: 97 }))
})

it('counts nothing before both have moved', async () => {
  await red.move('h2e2')
  await red.ask('vote', { type: 3 })
  const { data } = await black.next('onMsg_gameEnd')
  // An exact comparison: a game that doesn't count has chessid 0 and no changeNum, and the ratings
  // stay at 1000.
  expect(data.plenk_game_end_data).toEqual({
    chessid: 0, nextNum: -1, time: expect.any(String), fen: { red: expect.objectContaining({ orange: 1000 }), black: expect.objectContaining({ orange: 1000 }) },
  })
  expect((await black.ask<Member>('getMemberInfo', { uid: black.uid })).data).toMatchObject({ strength: 1000, strengthnum: 0 })
  // Both still look at it, and could play somebody else.
  expect((await black.ask('getMemberAllInfo', { infoUid: red.uid, op: 'init' })).data).toMatchObject({ role: 0, myRole: 0 })
})

it('takes moves from whose turn it is, once, and only here', async () => {
  const start = (await red.state()).playData
  const watcher = await Player.enter(service, 1008)
  expect(await watcher.ask('joinRoom', { roomID: red.roomID, role: 3 })).toMatchObject({ errno: 0, data: { role: 3, isplaying: 1 } })
  expect((await watcher.ask('getMemberAllInfo', { infoUid: red.uid, op: 'init' })).data).toMatchObject({
    role: 1, roomID: red.roomID, roomType: 'qlcp', roomPlayersLength: 2, myRole: 3, myRoomID: red.roomID,
  })
  // A move out of turn is answered with the position as it stands, here still the first one.
  const late = { errno: 51002, data: { playData: { move_chess_step: 0, chessid_map: start.chessid_map } } }
  expect(await black.move('h9g7')).toMatchObject(late)
  expect(await black.move('h2e2')).toMatchObject(late)
  expect(await red.move('h2e2', { roomID: 123456 })).toEqual(refused(40300))
  expect(await watcher.move('h2e2', { roomID: red.roomID })).toEqual(refused(40300))
  // A cannon moved diagonally, a piece of the other side, and an empty point.
  for (const move of ['h2i3', 'h9g7', 'e4e5']) {
    expect(await red.move(move), move).toMatchObject({ errno: 40000, data: { playData: { move_chess_step: 0 } } })
  }
  // No target is given, and x 9 lies beyond the last file, i, which is 8.
  expect(await red.ask('chessMove', { roomID: String(red.roomID), move_chess_data: { from_pos: { x: 9, y: 0 } } })).toEqual(refused(40001))
  expect(await red.state()).toMatchObject({ playData: { move_chess_step: 0 } })

  // Sent again, because the first answer was lost.
  const move = () => red.move('h2e2', { board: start.chessid_map })
  // The same move on the same board is accepted twice but played once: movesIndex below is 1.
  expect([await move(), await move()]).toEqual([refused(0), refused(0)])
  const push = await black.next('onMsg_chessMove')
  // In a push, x counts the files from a and y the ranks from the top: h2 becomes 7, 7 because 9 -
  // 2 is 7.
  expect(push).toMatchObject({
    errno: 0,
    data: {
      movesIndex: 1, move_chess_data: { from_pos: { x: 7, y: 7 }, to_pos: { x: 4, y: 7 } }, move_chess_user: 0, current_user: 1,
      player_time: { gametime: 905, steptime: 30, steptimeTotal: 30 }, prev_board: start.chessid_map, action: 0,
    },
  })
  await black.move('h9g7')
  // Once black has replied, the repeated move is no longer a retry but comes too late.
  expect(await move()).toMatchObject({ errno: 51002, data: { playData: { move_chess_step: 2 } } })
  // Two moves were played and red and the watcher hold two pushes, so the repeat wasn't announced.
  expect([red, black, watcher].map((one) => one.client.pushes.filter(([name]) => name === 'onMsg_chessMove').length)).toEqual([2, 1, 2])
})

it('takes a move back when the other one agrees, and asks nobody for ever', async () => {
  await playOn([red, black], ['h2e2', 'h9g7', 'h0g2'])
  const undo = () => red.ask('vote', { type: 1 })
  // Asking again while a request is open succeeds, but costs only one of the three: two are left
  // below.
  expect([await undo(), await undo()]).toEqual([refused(0), refused(0)])
  expect((await black.next('onMsg_voteApply')).data).toEqual({ type: 1 })
  // Nobody can agree to his own request.
  expect(await red.ask('voteApply', { type: 1, agree: true })).toEqual(refused(40000))
  await clock.advance(5000)
  expect(await black.ask('voteApply', { type: 1, agree: true })).toEqual(refused(0))
  await Promise.all([red, black].map((player) => player.next('onMsg_undoChess')))
  // Red keeps the 5 seconds added for each of two moves, 910 in all. Black had 905 and loses the 5
  // he spent before agreeing. The moves are h2e2 and h9g7 in digits, 7747 and 7062.
  expect(await red.state()).toMatchObject({
    playData: {
      move_chess_step: 2, current_user: 0, moves: '77477062', vote_undo_last_count: [2, 3],
      player_times: [{ gametime: 910, steptime: 30 }, { gametime: 900, steptime: 30 }],
    },
  })

  // No answer, and a move in place of one, are refusals.
  await red.next('onMsg_voteApply')
  await red.move('h0g2')
  await undo()
  // Long enough for an open request to lapse, yet within the 30 seconds that black has for his
  // move.
  await clock.advance(12_000)
  expect((await red.next('onMsg_voteApply')).data).toEqual({ type: 1, result: 1, agree: false })
  await undo()
  await black.move('i9h9')
  expect((await red.next('onMsg_voteApply')).data).toEqual({ type: 1, result: 1, agree: false })
  // All three are used: one was granted, one lapsed, and one was answered by a move.
  expect(await undo()).toMatchObject({ errno: 40000, message: '悔棋次数已用完' })
})

it('tells everybody every ten seconds how the game stands', async () => {
  await red.move('h2e2')
  await clock.advance(10_000)
  const [mine, yours] = [(await red.next('onMsg_check')).data, (await black.next('onMsg_check')).data]
  expect(yours).toEqual(mine)
  const { gametime, steptime } = mine.player_times[1]
  expect(mine).toMatchObject({ map: (await red.state()).playData.chessid_map, movesIndex: 1, current_user: 1, player_times: [{ gametime: 905 }, {}] })
  // Both times have run since the same moment, so they must have shrunk by the same amount.
  expect(900 - gametime).toBe(30 - steptime)
  await clock.advance(10_000)
  await red.next('onMsg_check')
  // Twenty seconds bring two reports, and both have been taken by now.
  expect(red.heard('onMsg_check')).toBe(false)
})

it('tells whoever was away how his game ended', async () => {
  await playOn([red, black], ['h2e2', 'h9g7'])
  black.client.close()
  // Waits until the service has noticed the closed line, so that the game ends while black is
  // away.
  await red.next('onMsg_userOutLine')
  await red.ask('vote', { type: 3 })
  await red.next('onMsg_gameEnd')
  const again = await Player.enter(service, black.uid)
  expect((await again.next('onMsg_gameEnd')).data.gameOver).toEqual({ result: 2, reason: '红方认输' })
  // A line alone doesn't bring him back: his app may show another page.
  expect((await red.state()).playData.players).toMatchObject([{ isLogin: true }, { isLogin: false }])
  // This request, unlike the new line, counts as being back at the game.
  await again.ask('getPlayData', { here: 1 })
  await red.next('onMsg_userInLine')
})

/**
 * The ends that the service still keeps for a player to see.
 */
const untold = async (player: Player) => (await player.ask<UntoldEnding[]>('getUntoldEndings')).data

it('tells nobody the end of a game that he has left before it counted', async () => {
  await red.ask('leaveRoom', { roomID: red.roomID })
  // Red left by himself and has nothing to be told; black still has to learn of it.
  expect([await untold(red), await untold(black)]).toMatchObject([[], [{ side: 'black' }]])
})

it('keeps an end for whoever has closed his app, longer than the room lives, until he has seen it', async () => {
  await playOn([red, black], ['h2e2', 'h9g7'])
  black.client.close()
  await red.ask('vote', { type: 3 })
  // Red confirms before he closes his app, which is why his list is empty an hour later.
  await red.ask('confirmEnding', { roomID: red.roomID })
  red.client.close()
  await clock.advance(3_600_000)
  const [winner, loser] = [await Player.enter(service, black.uid), await Player.enter(service, red.uid)]
  const missed = { side: 'black', end: { roomID: red.roomID, gameOver: { reason: '红方认输' }, plenk_game_end_data: { changeNum: { black: 16 } } } }
  expect([await untold(winner), await untold(loser)]).toMatchObject([[missed], []])
  await winner.ask('confirmEnding', { roomID: red.roomID })
  // Confirming removes the end, so it isn't told again.
  expect(await untold(winner)).toEqual([])
})

it('files the record with those who have asked for it during the game', async () => {
  const watchers = [await Player.enter(service, 1008), await Player.enter(service, 1007)] as const
  for (const watcher of watchers) await watcher.ask('joinRoom', { roomID: red.roomID, role: 3 })
  await playOn([red, black], ['h2e2', 'h9g7'])
  const collect = async (player: Player) => (await player.ask('collect')).data
  // Asking a second time withdraws the wish. The calls run one after the other, so the second
  // watcher ends with 0.
  expect([await collect(watchers[0]), await collect(watchers[1]), await collect(watchers[1])]).toEqual([{ isCollect: 1 }, { isCollect: 1 }, { isCollect: 0 }])
  // The mark belongs to the one who looks: red sees 0 although a watcher has asked for the record.
  expect([(await watchers[0].state()).playData.isCollect, (await red.state()).playData.isCollect]).toEqual([1, 0])
  await black.ask('vote', { type: 3 })
  const { chessid } = (await red.next('onMsg_gameEnd')).data.plenk_game_end_data
  const collected = ({ client }: Player) => client.request('ws.wsHandler.getCollects', { type: 'chess', catid: 0, page: 1 })
  expect([await collected(watchers[0]), await collected(watchers[1])]).toMatchObject([{ data: [{ chessid }] }, { data: [] }])
  // The wish has to come during the game; after its end it is refused.
  expect(await watchers[0].ask('collect')).toEqual(refused(40000))
})
