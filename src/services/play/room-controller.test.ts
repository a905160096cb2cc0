import { describe, expect, it } from 'vitest'
import { errnoAlreadyInRoom, errnoFailed, errnoForcedRecover, errnoRefused } from '@/core/protocol/errno'
import type { ResultRecord } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import { startBoardFen } from '@/rules/fen'
import { clockRowAt } from './room-clock'
import { outOfRoom, success, TestRoom } from './testing/test-room'

const start = `${startBoardFen} w`
const cannonMoved = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b'
const refused: ResultRecord = { errno: errnoRefused, message: '还没轮到您', data: null }

async function seated(change: ConstructorParameters<typeof TestRoom>[0] = {}): Promise<TestRoom> {
  const room = new TestRoom(change)
  await room.enter()
  return room
}

/** Answers one route in the room's place. */
function answering(room: TestRoom, route: string, reply: ResultRecord | null): void {
  room.override = (_uid, asked) => (asked === route ? reply : null)
}

describe('an own move', () => {
  it('stands at once, and the other one’s board follows', async () => {
    const room = await seated()
    const { red, black, clock } = room
    expect([black.play('h7e7'), red.play('h2e2'), red.play('b2d2')]).toEqual([false, true, false])
    expect(red.state).toMatchObject({ position: cannonMoved, lastMove: { from: { x: 7, y: 7 } }, mover: null })
    await clock.advance(60)
    expect(black.state).toMatchObject({ position: cannonMoved, mover: 'black', currentUser: 1 })
    expect([red.state.ownMove, red.heard, black.heard]).toEqual([null, [], []])
  })

  it('is simply gone again when the service refuses it', async () => {
    const room = await seated()
    const { red, clock } = room
    answering(room, routes.routeChessMove, refused)
    red.play('h2e2')
    await clock.advance(100)
    expect(red.state).toMatchObject({ position: start, lastMove: null, mover: 'red' })
    expect(red.heard).toEqual(['还没轮到您'])

    // The service may put its own record in the move's place.
    const after = { ...room.payload(1), playData: { ...room.payload(1).playData, chessid_map: cannonMoved, move_chess_step: 1, current_user: 1 as const } }
    answering(room, routes.routeChessMove, { errno: errnoForcedRecover, message: '', data: after })
    red.play('b2d2')
    await clock.advance(100)
    expect(red.state).toMatchObject({ position: cannonMoved, ownMove: null, mover: null })
    expect(red.heard).toHaveLength(1)
  })

  it('goes after four seconds without an answer; nothing else can be played until the service tells how the game stands', async () => {
    const { red, clock } = await seated()
    red.line.delay = 2100
    red.play('h2e2')
    await clock.advance(3999)
    expect([red.heard, red.state.position]).toEqual([['slow'], cannonMoved])
    await clock.advance(1)
    expect([red.heard, red.state.position, red.play('b2d2')]).toEqual([['slow', 'timed out'], start, false])
    await clock.advance(9000)
    expect(red.state).toMatchObject({ position: cannonMoved, timeoutLock: false, currentUser: 1 })

    // Never arrived: the old position holds again.
    const dead = await seated()
    dead.red.line.copies = (what) => (what === routes.routeChessMove ? 0 : 1)
    dead.red.play('h2e2')
    await dead.clock.advance(4100)
    expect(dead.red.state).toMatchObject({ position: start, timeoutLock: false, mover: 'red' })
  })
})

describe('what doesn’t follow', () => {
  it.each([
    ['a move that was missed', { movesIndex: 2 }],
    ['a move from before', { movesIndex: -1 }],
    ['a move of another position', { movesIndex: 1, prev_board: cannonMoved }],
    ['a move from an empty point', { movesIndex: 1, move_chess_data: { from_pos: { x: 4, y: 4 }, to_pos: { x: 4, y: 5 } } }],
  ])('makes it read the room anew: %s', async (_name, change) => {
    const { red, clock } = await seated()
    const asked = red.line.asked.length
    const move = { from_pos: { x: 7, y: 7 }, to_pos: { x: 4, y: 7 } }
    const time = { gametime: 1, steptime: 1, steptimeTotal: 1 }
    const push = { movesIndex: 1, move_chess_data: move, move_chess_user: 0, current_user: 1, player_time: time, prev_board: '', action: 0 } as const
    red.line.push(routes.pushChessMove, { ...push, ...change })
    await clock.advance(100)
    expect(red.line.asked.slice(asked)).toEqual([routes.routeGetPlayData])
    expect(red.state.position).toBe(start)
  })

  it('takes a move back with its mark', async () => {
    const room = await seated()
    const { red, black, clock } = room
    red.play('h2e2')
    await clock.advance(100)
    const before = room.playData
    black.play('h7e7')
    await clock.advance(100)
    room.playData = before
    room.tell(routes.pushUndoChess, null)
    await clock.advance(100)
    for (const { state } of [red, black]) {
      expect(state).toMatchObject({ position: cannonMoved, lastMove: { from: { x: 7, y: 7 }, to: { x: 4, y: 7 } }, currentUser: 1 })
    }
  })
})

describe('entering', () => {
  it.each<[string, (room: TestRoom) => ResultRecord, object, string[]]>([
    ['is inside already', (room) => ({ errno: errnoAlreadyInRoom, message: '您已在房间中', data: room.payload(1) }), { errno: 0 }, []],
    ['is told nothing of the room', () => success(null), { errno: 0 }, []],
    ['is refused', () => ({ errno: errnoAlreadyInRoom, message: '', data: null }), { errno: errnoAlreadyInRoom }, ['room_enter_fail join']],
  ])('whoever %s', async (_name, answer, reply, heard) => {
    const room = new TestRoom()
    const { red, clock } = room
    answering(room, routes.routeJoinRoom, answer(room))
    const entry = red.controller.enterRoom({ roomID: '100001', password: ' 12 ' })
    await clock.advance(200)
    expect(await entry).toMatchObject(reply)
    expect(red.heard).toEqual(heard)
    expect(red.state).toMatchObject({ loading: false, position: heard.length ? '' : start, error: heard.length ? '进房失败' : '' })
  })

  it('follows the newest wish, whatever arrives last', async () => {
    const room = new TestRoom()
    const { red, clock } = room
    red.line.delay = 500
    const first = red.controller.enterRoom({ roomID: '100001', skipJoinRoom: true })
    await clock.advance(100)
    red.line.delay = 20
    const second = red.controller.enterRoom({ roomID: '100001', role: 3 })
    await clock.advance(50)
    room.playData = { ...room.playData, chessid_map: cannonMoved, move_chess_step: 1 }
    await clock.advance(2000)
    expect(await first).toBe(await second)
    expect(red.state).toMatchObject({ position: start, loading: false })
  })

  it('keeps the seat’s page while the user changes places', async () => {
    const room = await seated({ roomType: 'HYDZ' })
    const { red, clock } = room
    answering(room, routes.routeGetPlayData, outOfRoom)
    const moved = red.controller.standUp()
    void red.controller.syncPlayData()
    await clock.advance(200)
    expect([(await moved).errno, red.heard]).toEqual([0, []])
  })
})

describe('leaving', () => {
  it('asks once, however many want to', async () => {
    const { red, clock } = await seated()
    const both = Promise.all([red.controller.leaveRoom(), red.controller.leaveRoom({ skipExitEvent: true })])
    await clock.advance(100)
    await both
    expect((await red.controller.leaveRoom()).message).toBe('already left')
    expect(red.line.asked.filter((route) => route === routes.routeLeaveRoom)).toHaveLength(1)
    expect([red.heard, red.left]).toEqual([['exit leave'], ['100001']])
  })

  it('sends nothing without a room', async () => {
    const { red } = new TestRoom()
    expect(await red.controller.leaveRoom()).toMatchObject({ errno: 0 })
    expect([red.line.asked, red.heard]).toEqual([[], []])
  })

  it.each<[string, ResultRecord | null, boolean, number]>([
    ['leaves a game that has just ended', null, true, 2],
    ['is out already', outOfRoom, true, 1],
    ['can’t know without an answer', { errno: -1, message: 'lost', data: null }, false, 1],
  ])('%s', async (_name, answer, isLeft, requests) => {
    const room = await seated()
    const { red, clock } = room
    answering(room, routes.routeLeaveRoom, { errno: errnoRefused, message: '游戏已结束', data: null })
    void red.controller.leaveRoom()
    await clock.advance(100)
    answering(room, routes.routeGetPlayData, answer)
    if (answer?.message === 'lost') red.line.copies = () => 0
    await clock.advance(15_000)
    expect(red.left).toEqual(isLeft ? ['100001'] : [])
    expect(red.line.asked.filter((route) => route === routes.routeLeaveRoom)).toHaveLength(requests)
  })
})

describe('the end of a game', () => {
  it('keeps a friend’s last position until the result is closed; the next game starts in the same room', async () => {
    const room = await seated({ roomType: 'HYDZ', chessid_map: '4k4/R8/1R7/9/9/9/9/9/9/3K5 w' })
    const { red, black, clock } = room
    red.play('b7b9')
    await clock.advance(10)
    const { chessid_map: _map, move_chess_step: _step, player_times: _times, ...waiting } = room.playData
    await clock.advance(90)
    const mate = '1R2k4/R8/9/9/9/9/9/9/9/3K5 b'
    expect(red.state).toMatchObject({ position: mate, mover: null, currentUser: null, gameOver: { raw: { gameOver: { result: 1, reason: '绝杀' } } } })
    room.playData = waiting
    void black.controller.syncPlayData()
    await clock.advance(100)
    expect(black.state.position).toBe(mate)
    void black.controller.closeResult()
    await clock.advance(100)
    expect(black.state).toMatchObject({ position: startBoardFen, lastMove: null, gameOver: null, clocks: null })

    room.playData = { ...waiting, chessid_map: start, move_chess_step: 0, current_user: 0 }
    room.start()
    await clock.advance(100)
    for (const { state } of [red, black]) expect(state).toMatchObject({ position: start, gameOver: null, currentUser: 0 })
  })

  it('stops the clocks, and leaves nothing to whose time ran out', async () => {
    const room = await seated()
    const { red, clock } = room
    const shown = () => [0, 1].map((seat) => clockRowAt(red.state.clocks, red.state.currentUser, seat, clock.now())?.steptime)
    await clock.advance(12_000)
    expect(shown().map((time) => Math.ceil(time ?? 0))).toEqual([48, 60])
    // A report that is half a second late sets no clock.
    const { clocks } = red.state
    clock.after(500, () => room.check())
    await clock.advance(600)
    expect(red.state.clocks).toBe(clocks)
    room.end(2, '超时', 0)
    await clock.advance(5000)
    expect(shown()).toEqual([0, 60])
  })

  it('lets go of a rated game that ended while nothing was heard', async () => {
    const room = await seated()
    room.isPlaying = 0
    void room.red.controller.syncPlayData()
    await room.clock.advance(1000)
    expect(room.red.heard).toEqual([])
    await room.clock.advance(1000)
    expect([room.red.heard, room.red.left]).toEqual([['对局已结束', 'exit roomGone'], ['100001']])
  })
})

describe('the people in a room', () => {
  it('lists the newest lines, and counts what others have said', async () => {
    const { red, clock } = await seated()
    const line = { nickname: '', name: '', content: '你好' }
    for (let uid = 1; uid <= 61; uid++) red.line.push(routes.pushUserChat, { uid, ...line })
    await clock.advance(50)
    expect(red.state).toMatchObject({ chatUnread: 60, chatMessages: { length: 60, 0: { uid: '2', chairId: null } } })
    void red.controller.syncPlayData()
    await clock.advance(50)
    expect(red.state.chatMessages).toHaveLength(60)
    expect((await red.controller.sendRoomChat('  ')).message).toBe('消息为空')
  })

  it('goes on watching when the user is put out of his seat', async () => {
    const room = await seated({ roomType: 'HYDZ' })
    const { red, clock } = room
    red.line.push(routes.pushKickRoom, null)
    await clock.advance(100)
    expect(red.heard).toEqual(['您已被请出座位，转为旁观'])
    answering(room, routes.routeJoinRoom, { errno: errnoFailed, message: '', data: null })
    red.line.push(routes.pushKickRoom, null, '房主请您离座')
    await clock.advance(100)
    expect(red.heard.slice(1)).toEqual(['房主请您离座', 'room_enter_fail join', 'exit kickRoomGone'])
  })

  it('hears nothing of the room any more once the user has been taken elsewhere', async () => {
    const room = await seated()
    const { red, clock } = room
    red.controller.markLeftSilently()
    room.playData = { ...room.playData, roomID: 100_002, chessid_map: cannonMoved }
    room.start()
    await clock.advance(100)
    expect([red.state.position, red.heard]).toEqual([start, []])
  })
})
