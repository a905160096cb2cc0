/*
 * Plays online games between simulated phones and a local service, and checks what each phone's
 * room shows and reports. Time is moved on by `service.pass`, in milliseconds, so requests are
 * mostly started with `void` and their effects are checked after a pass. Faults are made on a
 * phone's line: it can be cut, slowed, made to drop messages, or given a false answer. `heard`
 * keeps notices, tracked events and exits in one ordered list, so an empty list also proves that
 * nothing needless was told.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { errnoFailed, errnoForcedRecover, errnoNotInRoom, errnoRefused } from '@/core/protocol/errno'
import type { ResultRecord } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import { formatPosition, parsePosition, positionAfter, startPosition } from '@/rules/position'
import { LocalService } from '../../../service/testing/local-service'
import { clockRowAt } from './clock/room-clock'
import { TestPhone } from './testing/test-phone'
import { friendTable, ratedTable, startGame } from './testing/test-table'

const cannonMoved = positionAfter(startPosition, 'h2e2')
/**
 * The same move as h2e2: x counts the files from a = 0, so h is 7 and e is 4, and y counts from
 * the top, 9 - 2 = 7.
 */
const cannonMove = { from: { x: 7, y: 7 }, to: { x: 4, y: 7 } }
const outOfRoom: ResultRecord = { errno: errnoNotInRoom, message: '您不在任何房间中', data: null }

let service: LocalService
beforeEach(() => {
  service = new LocalService()
})
afterEach(() => service.close())

/** Answers one route in the service's place, for this phone. */
function answering({ line }: TestPhone, route: string, reply: ResultRecord | null): void {
  // A phone has one override at a time, so a second call replaces the first. Null lets the request
  // through to the service, and so does a null `reply`.
  line.override = (asked) => (asked === route ? reply : null)
}

function asked({ line }: TestPhone, route: string): number {
  return line.asked.filter((other) => other === route).length
}

describe('an own move', () => {
  it('stands at once, and on the other board when the service has it', async () => {
    const { red, black } = await ratedTable(service)
    // Black isn't to move, and red's second move is turned down because his first still waits for
    // its answer.
    expect([black.play('h7e7'), red.play('h2e2'), red.play('b2d2')]).toEqual([false, true, false])
    expect(red.state).toMatchObject({ position: cannonMoved, lastMove: cannonMove, mover: null })
    await service.pass(60)
    expect(black.state).toMatchObject({ position: cannonMoved, lastMove: cannonMove, mover: 'black', currentUser: 1 })
    expect([red.state.ownMove, red.heard, black.heard]).toEqual([null, [], []])
  })

  it('is simply gone again when the service refuses it', async () => {
    const { red, black } = await ratedTable(service)
    // The refusal never reaches the service's game, so red can play the same move again further
    // down.
    answering(red, routes.routeChessMove, { errno: errnoRefused, message: '不能这样走', data: null })
    red.play('h2e2')
    await service.pass(100)
    expect(red.state).toMatchObject({ position: startPosition, lastMove: null, mover: 'red' })
    expect(red.heard).toEqual(['不能这样走'])

    // The service may put its own record in the move's place.
    red.line.override = () => null
    red.play('h2e2')
    await service.pass(100)
    const { data } = await waitFor(black.rooms.getPlayData())
    // The record is black's own view from before his move, but with red to move. The room has to
    // take it over as it is: black's move vanishes, he may not move, and he hears no notice.
    answering(black, routes.routeChessMove, { errno: errnoForcedRecover, message: '局面已更新', data: { ...data, playData: { ...data.playData, current_user: 0 } } })
    black.play('h7e7')
    await service.pass(100)
    expect(black.state).toMatchObject({ position: cannonMoved, ownMove: null, mover: null })
    expect(black.heard).toEqual([])
  })

  it('waits on its square without an answer, and counts once, whether it had arrived or not', async () => {
    const { red, black } = await ratedTable(service)
    // 0 copies drops a message, 1 delivers it. Red loses both signs that his move was taken, the
    // answer and the push, although the service has it and black sees it.
    red.line.copies = (what) => (what === `answer ${routes.routeChessMove}` || what === routes.pushChessMove ? 0 : 1)
    red.play('h2e2')
    await service.pass(3900)
    // The waiting move stays on red's board and blocks another one; all that he hears is that it
    // is slow.
    expect([red.heard, red.state.position, red.play('b2d2'), black.state.position]).toEqual([['slow'], cannonMoved, false, cannonMoved])
    black.play('h7e7')
    red.line.copies = () => 1
    await service.pass(2000)
    // Red's board equals black's, with both moves on it, so the move that had arrived wasn't
    // counted a second time.
    expect([red.state.position, red.state.mover]).toEqual([black.state.position, 'red'])

    // Now the other case: the line is cut before the move is played, so the service can't have it
    // until red is back. Meanwhile neither side may move.
    red.cut()
    red.play('h0g2')
    await service.pass(10_000)
    expect([red.state.mover, black.state.mover]).toEqual([null, null])
    red.comeBack()
    await service.pass(1100)
    expect([red.heard, red.state.position, black.state.mover]).toEqual([['slow', 'slow'], black.state.position, 'black'])
  })

  it('is gone with a game that has ended without it', async () => {
    const { red } = await ratedTable(service)
    // Only the move itself is lost on the way. The service goes on waiting for red until his 30
    // seconds for a move are over, hence the 31 seconds below.
    red.line.copies = (what) => (what === routes.routeChessMove ? 0 : 1)
    red.play('h2e2')
    await service.pass(31_000)
    expect(red.state).toMatchObject({ position: startPosition, ownMove: null, gameOver: { raw: { gameOver: { reason: '红方超时' } } } })
    expect(red.heard).toEqual(['slow', 'game_settle'])
  })
})

/** An answer that comes while time passes. */
async function waitFor<T>(answer: Promise<T>): Promise<T> {
  // The request is already under way when it is passed in. Time has to move before the await, or
  // the answer could not come.
  await service.pass(100)
  return answer
}

describe('a room', () => {
  // In the starting position the next move has index 1. The first two rows miss that index; the
  // other two have it, but with a board that differs from the held one or a start square without a
  // piece.
  it.each([
    ['a move that was missed', { movesIndex: 2 }],
    ['a move from before', { movesIndex: -1 }],
    ['a move of another position', { movesIndex: 1, prev_board: formatPosition(cannonMoved) }],
    ['a move from an empty point', { movesIndex: 1, move_chess_data: { from_pos: { x: 4, y: 4 }, to_pos: { x: 4, y: 5 } } }],
  ])('is read anew after %s', async (_name, change) => {
    const { red } = await ratedTable(service)
    const before = asked(red, routes.routeGetPlayData)
    const move = { from_pos: cannonMove.from, to_pos: cannonMove.to }
    red.line.push(routes.pushChessMove, { move_chess_data: move, move_chess_user: 0, current_user: 1, prev_board: '', action: 0, ...change })
    await service.pass(100)
    // Entering has read the room already, so only the difference counts: exactly one new reading,
    // and the unfit move isn't put on the board.
    expect(asked(red, routes.routeGetPlayData) - before).toBe(1)
    expect(red.state.position).toEqual(startPosition)
  })

  it('takes a move back with its mark', async () => {
    const { red, black } = await ratedTable(service)
    red.play('h2e2')
    await service.pass(100)
    black.play('h7e7')
    await service.pass(100)
    // Vote type 1 asks for a take-back. Once red agrees, black's h7e7 is gone, red's cannon move
    // is marked as the last one again, and black is to move.
    void black.room.voteRequest(1)
    await service.pass(100)
    void red.room.voteApplyResponse(1, true)
    await service.pass(100)
    for (const { state } of [red, black]) expect(state).toMatchObject({ position: cannonMoved, lastMove: cannonMove, currentUser: 1 })
  })

  it('is the same after the line was cut, or the app was closed', async () => {
    const { red, black } = await ratedTable(service)
    black.cut()
    red.play('h2e2')
    await service.pass(20_000)
    black.comeBack()
    // The page does this when its connection is back; the test has to do it in the page's place.
    void black.room.syncPlayData()
    await service.pass(100)
    expect(black.state).toMatchObject({ position: cannonMoved, mover: 'black' })
    const [mine, yours] = [red, black].map(({ state }) => clockRowAt(state.clocks, state.currentUser, 1, service.clock.now()))
    // The fallbacks 0 and 99 lie far apart, so a missing clock row fails here instead of passing
    // as equal.
    expect(Math.abs((mine?.steptime ?? 0) - (yours?.steptime ?? 99))).toBeLessThanOrEqual(1)
    // Black's time ran on while he was cut off: of 30 seconds, some 20 have passed since red's
    // move.
    expect(mine?.steptime).toBeLessThan(11)
  })
})

describe('entering', () => {
  it('tells why the service refuses it, and joins a game that was begun', async () => {
    const { red } = await ratedTable(service)
    const reply = await waitFor(red.room.enterRoom({ roomID: '123' }))
    expect(reply).toMatchObject({ message: '房间不存在' })
    expect([red.heard, red.state.loading, red.state.error]).toEqual([['room_enter_fail join'], false, reply.message])
    // A blank password is left out of the request. The successful entry also clears the error that
    // the failed one left behind.
    expect(await waitFor(red.room.enterRoom({ roomID: red.opened[0], password: ' ' }))).toMatchObject({ errno: 0 })
    expect(red.state).toMatchObject({ position: startPosition, mover: 'red', error: '' })
  })

  it('follows the newest wish, whatever arrives last', async () => {
    const { red } = await ratedTable(service)
    const watcher = new TestPhone(service, 1005)
    // The first request is slowed to 500 ms and the second goes out at 20 ms, so the answer about
    // the older wish comes last and must not overwrite the newer room.
    watcher.line.delay = 500
    const first = watcher.room.enterRoom({ roomID: '999999' })
    await service.pass(100)
    watcher.line.delay = 20
    const second = watcher.room.enterRoom({ roomID: red.opened[0], role: 3 })
    await service.pass(2000)
    // Both callers get the very same reply object, because `enterRoom` goes on waiting until the
    // entry it awaited is still the newest.
    expect(await first).toBe(await second)
    expect(watcher.state).toMatchObject({ position: startPosition, mySide: null, error: '', loading: false })
  })
})

describe('leaving', () => {
  it('asks once, however many want to', async () => {
    const { red, black } = await ratedTable(service)
    // Two calls at once share one request. One of them skips the exit event, the other doesn't, so
    // the page hears of it exactly once.
    await waitFor(Promise.all([red.room.leaveRoom(), red.room.leaveRoom({ skipExitEvent: true })]))
    expect((await red.room.leaveRoom()).message).toBe('already left')
    expect([asked(red, routes.routeLeaveRoom), red.heard, red.left]).toEqual([1, ['exit leave'], red.opened])
    expect(black.state.gameOver?.raw.gameOver).toMatchObject({ result: 2, reason: '红方离开' })
    expect(await new TestPhone(service, 1005).room.leaveRoom()).toMatchObject({ errno: 0 })
  })

  it.each<[string, ResultRecord | null, boolean]>([
    ['again when the game has ended just then', null, true],
    ['is done when the user is in no room any more', outOfRoom, true],
    ['is open as long as nobody answers', { errno: errnoFailed, message: '', data: null }, false],
  ])('%s', async (_name, answer, isLeft) => {
    const { red } = await ratedTable(service)
    // A refused leave doesn't count as having left. What the service tells afterwards decides, and
    // each row gives another answer to that.
    answering(red, routes.routeLeaveRoom, { errno: errnoRefused, message: '游戏已结束', data: null })
    await waitFor(red.room.leaveRoom())
    // This also lifts the refusal above, since a phone has one override, so a later request to
    // leave reaches the service.
    answering(red, routes.routeGetPlayData, answer)
    // With every message dropped, nothing can confirm that the user is out, and the room has to
    // stay open.
    if (!isLeft) red.line.copies = () => 0
    await service.pass(12_000)
    expect(red.left).toEqual(isLeft ? red.opened : [])
  })
})

describe('the end of a game', () => {
  it('leaves a friend’s last position until the result is closed; the next game starts in the same room', async () => {
    // Mate in one: the rook from b7 to b9 gives check along the top rank, while the rook on a8
    // guards the rank below it.
    const table = await friendTable(service, '4k4/R8/1R7/9/9/9/9/9/9/3K5 w')
    const { red, black } = table
    red.play('b7b9')
    await service.pass(100)
    const mate = parsePosition('1R2k4/R8/9/9/9/9/9/9/9/3K5 b')
    // Reading the room anew must not wipe the final position or the result while the user is still
    // looking at them.
    void black.room.syncPlayData()
    await service.pass(100)
    for (const { state } of [red, black]) {
      expect(state).toMatchObject({ position: mate, mover: null, currentUser: null, gameOver: { raw: { gameOver: { result: 1, reason: '绝杀' } } } })
    }
    for (const { room } of [red, black]) void room.closeResult()
    await service.pass(100)
    expect(black.state).toMatchObject({ position: parsePosition('4k4/R8/1R7/9/9/9/9/9/9/3K5 w'), lastMove: null, gameOver: null, clocks: null })

    // Whose line was cut may hear of the end again.
    black.cut()
    black.comeBack()
    await service.pass(100)
    expect(black.state.gameOver).toBeNull()
    await startGame(service, table)
    for (const { state } of [red, black]) expect(state).toMatchObject({ gameOver: null, currentUser: 0, mySide: expect.any(String) })
  })

  it('stops both clocks at one time, and leaves no time for his move to whose time ran out', async () => {
    const { red, black } = await ratedTable(service)
    // Black hears everything 700 ms late, yet his clocks must stop at the same values as red's.
    black.line.delay = 700
    const shown = ({ state }: TestPhone) => [0, 1].map((seat) => clockRowAt(state.clocks, state.currentUser, seat, service.clock.now())?.steptime)
    await service.pass(12_000)
    // Red's first move is running: 30 - 12 = 18 seconds are left to him, and black's 30 are
    // untouched.
    expect(shown(red).map((time) => Math.round(time ?? 0))).toEqual([18, 30])
    // Vote type 3 resigns.
    void red.room.voteRequest(3)
    await service.pass(5000)
    expect(red.state.clocks?.rows).toEqual(black.state.clocks?.rows)

    const slow = await ratedTable(service, [1005, 1006])
    await service.pass(31_000)
    // The time for a move stops at 0 and doesn't go below it, and it isn't filled up again for the
    // side that lost, on either phone.
    expect([shown(slow.red), shown(slow.black)]).toEqual([[0, 30], [0, 30]])
    // There was game time left.
    expect(slow.red.state.clocks?.rows[0].gametime).toBe(870)
  })

  it('is heard by whoever was away, and lets go of a game whose end nobody tells any more', async () => {
    const { red, black } = await ratedTable(service)
    black.cut()
    void red.room.voteRequest(3)
    await service.pass(5000)
    black.comeBack()
    await service.pass(2000)
    expect(black.state).toMatchObject({ gameOver: { raw: { gameOver: { reason: '红方认输' } } } })

    // He may be on his way into another room by then.
    const left = await ratedTable(service, [1007, 1008])
    left.black.cut()
    void left.red.room.voteRequest(3)
    void left.black.room.enterRoom({ roomID: '100000', role: 3 })
    await service.pass(5000)
    left.black.comeBack()
    await service.pass(2000)
    expect(left.black.state.gameOver).toBeNull()

    const lost = await ratedTable(service, [1005, 1006])
    // Only the push of the end is lost. The reading below then shows a waiting room without a
    // result, which starts the controller's wait of 1500 ms.
    lost.black.line.copies = (what) => (what === routes.pushGameEnd ? 0 : 1)
    void lost.red.room.voteRequest(3)
    await service.pass(100)
    void lost.black.room.syncPlayData()
    await service.pass(1000)
    // After 1000 ms the push might still come, so nothing is told yet; after 2000 ms the room is
    // given up, with the notice before the exit.
    expect(lost.black.heard).toEqual([])
    await service.pass(1000)
    expect(lost.black.heard).toEqual(['对局已结束', 'exit roomGone'])
  })
})

describe('the people in a room', () => {
  it('lists what they say, and counts what is new', async () => {
    const { red, black } = await ratedTable(service)
    for (const content of ['你好', '请多指教']) void black.room.sendRoomChat(content)
    void red.room.sendRoomChat('你好')
    await service.pass(100)
    // All three lines are listed, but red's own isn't unread, which leaves 2. The empty object
    // stands for a line whose content doesn't matter here.
    expect(red.state).toMatchObject({ chatUnread: 2, chatMessages: [{ chairId: 1, content: '你好' }, {}, { chairId: 0 }] })
    expect((await red.room.sendRoomChat('  ')).message).toBe('消息为空')
  })

  it('lets them stand up, sit down, and be put out of their seats', async () => {
    const { red, black } = await friendTable(service)
    // The game has to be over and its result closed on both phones before the seats change.
    void black.room.voteRequest(3)
    await service.pass(100)
    for (const { room } of [red, black]) void room.closeResult()
    await service.pass(100)

    // Between leaving and coming back the user is in no room; that isn't its end.
    const standing = black.room.standUp()
    void black.room.syncPlayData()
    await waitFor(standing)
    expect([black.state.mySide, red.state.playData?.players[1], red.state.spectatorDelta]).toEqual([null, null, 0])
    await waitFor(black.room.joinPlay())
    await service.pass(100)
    expect([black.state.mySide, red.state.playData?.players[1]]).toEqual(['black', expect.objectContaining({ uid: black.uid })])
    // Sent straight over red's line, as the controller has no method for it. Black stays in the
    // room as a watcher.
    void red.line.sendMessage(routes.routeKickRoom, { kickUid: black.uid })
    await service.pass(100)
    expect([black.state.mySide, black.heard.at(-1)]).toEqual([null, '您已被请出座位，转为旁观'])
  })

  it('hears nothing of the room any more once the user has been taken elsewhere', async () => {
    const { red, black } = await friendTable(service)
    // Closes the room for pushes without a request and without an exit event, so the resignation
    // below leaves no trace on red's phone.
    red.room.markLeftSilently()
    void black.room.voteRequest(3)
    await service.pass(100)
    expect([red.state.gameOver, red.heard]).toEqual([null, []])
  })
})
