/*
 * Keeps one game as the service would and lets two phones with real room controllers play it on a
 * manual clock. A request reaches `answer` through the phone's line; an accepted move changes
 * `playData`, and `tell` pushes it to both phones. Nothing moves until the clock is advanced.
 * Reports, starts and ends by time come only when a test calls `check`, `start` or `end`, while a
 * move that leaves the opponent none ends the game by itself.
 */
import { ManualClock } from '@/core/clock'
import { errnoNotInRoom, errnoRefused } from '@/core/protocol/errno'
import type { ResultRecord } from '@/core/protocol/result'
import type { PlayData, PlayPayload, RoomMove, RoomPlayer, RoomRole } from '@/core/protocol/room'
import { pushCheck, pushChessMove, pushGameEnd, pushGameStart } from '@/core/protocol/routes'
import type { PushName, Pushes, Route } from '@/core/protocol/socket-ops'
import { pieceSide } from '@/rules/board'
import { parseFenBoard, startBoardFen } from '@/rules/fen'
import { hasLegalMove, isLegalMove } from '@/rules/legality'
import { joinStep4, parseMoveCoords } from '@/rules/move-text'
import { applyMoveToFen } from '@/rules/play-move'
import { RoomController } from '../room-controller'
import { TestLine } from './test-line'

const stepTime = 60

/** One phone in the room. */
export class TestPhone {
  readonly uid: number
  readonly line: TestLine
  readonly controller: RoomController
  readonly heard: string[] = []
  readonly left: string[] = []

  constructor(room: TestRoom, uid: number) {
    this.uid = uid
    this.line = new TestLine(room.clock, (route, body) => room.answer(uid, route, body))
    this.controller = new RoomController({
      clock: room.clock,
      rooms: this.line.rooms,
      client: this.line.client,
      getUid: () => uid,
      markRoomLeft: (roomID) => this.left.push(roomID),
      track: (event, fields) => this.heard.push([event, fields?.stage].filter(Boolean).join(' ')),
    })
    this.controller.on('notice', ({ message }) => this.heard.push(message))
    this.controller.on('moveRefused', ({ message }) => this.heard.push(message))
    this.controller.on('networkSlow', () => this.heard.push('slow'))
    this.controller.on('moveTimedOut', () => this.heard.push('timed out'))
    this.controller.on('roomExit', ({ reason }) => this.heard.push(`exit ${reason}`))
    this.controller.bind()
  }

  get state() {
    return this.controller.getState()
  }

  play(move: string): boolean {
    const points = parseMoveCoords(move)
    return points !== null && this.controller.play(points)
  }
}

/** A game between two phones as the service keeps it. */
export class TestRoom {
  readonly clock = new ManualClock()
  readonly red: TestPhone
  readonly black: TestPhone
  playData: PlayData
  isPlaying: 0 | 1 = 1
  /** Answers in the room's place; null for what it answers itself. */
  override: (uid: number, route: Route) => ResultRecord | null = () => null
  private readonly phones: TestPhone[]
  /**
   * When the running turn began. `playData` holds the times as of this moment, and what has been
   * spent since is subtracted when it is needed.
   */
  private turnAt: number

  /**
   * `change` replaces whole fields, so a test can begin in the middle of a game; a changed
   * position needs its matching `current_user` and step.
   */
  constructor(change: Partial<PlayData> = {}) {
    const seat = (uid: number, role: 1 | 2): RoomPlayer => ({
      uid, nickname: `棋友${uid}`, avatar: '', strength: 1500, strengthname: '业一', role, status: 0, isLogin: true, isQvxVip: 0,
    })
    const time = { gametime: 600, steptime: stepTime, steptimeTotal: stepTime }
    this.playData = {
      roomID: 100_001, roomType: 'QLCP',
      chessid_map: `${startBoardFen} w`, move_chess_step: 0, current_user: 0, moves: '',
      player_times: [time, time], players: [seat(1, 1), seat(2, 2)],
      observes: [], observesLength: 0, messageContent: [],
      vote_undo_last_count: [3, 3], vote_peace_last_count: [3, 3], forbiddenUids: [], initMap: '',
      ...change,
    }
    this.turnAt = this.clock.now()
    this.phones = [1, 2].map((uid) => new TestPhone(this, uid))
    ;[this.red, this.black] = [this.phones[0], this.phones[1]]
  }

  /** Both have been seated by the service. */
  async enter(): Promise<void> {
    // The entries are started but not awaited yet: their answers travel on the manual clock, and
    // waiting for them before it is advanced would never end.
    const entries = this.phones.map(({ controller }) => controller.enterRoom({ roomID: '100001', skipJoinRoom: true }))
    await this.clock.advance(1000)
    await Promise.all(entries)
  }

  /** To all, after the answer of the request that caused it. */
  tell<N extends PushName>(name: N, data: Pushes[N], message = ''): void {
    // A zero wait still puts the push behind the code that is running now, so `move` can return
    // its answer first.
    this.clock.after(0, () => {
      for (const { line } of this.phones) line.push(name, data, message)
    })
  }

  payload(uid = 0): PlayPayload {
    const { playData, isPlaying, clock } = this
    // Ten seconds into red's first turn, red is told 590 and 50 seconds, black still 600 and 60.
    // The stored times stay untouched, or a second call would subtract the same seconds again.
    const spent = (clock.now() - this.turnAt) / 1000
    const times = playData.player_times?.map((time, index) =>
      index === playData.current_user ? { ...time, gametime: time.gametime - spent, steptime: time.steptime - spent } : time)
    // Whoever has neither seat watches, as role 3. Without a uid the payload is meant for
    // everybody and carries no role.
    const role: RoomRole = playData.players[0]?.uid === uid ? 1 : playData.players[1]?.uid === uid ? 2 : 3
    const room = { ...playData, ...(times && { player_times: [times[0], times[1]] satisfies PlayData['player_times'] }) }
    return { playData: room, roomType: playData.roomType, isplaying: isPlaying, ...(uid && { role }) }
  }

  answer(uid: number, route: Route, body: object): ResultRecord {
    // Asked before anything else, so an overridden move leaves the game unchanged and is told to
    // nobody.
    const other = this.override(uid, route)
    if (other) return other
    if (route === 'game.gameHandler.chessMove') return this.move(uid, body as RoomMove)
    if (route === 'game.gameHandler.getPlayData' || route === 'game.gameHandler.joinRoom') return success(this.payload(uid))
    // Other routes succeed without data, so that the controller's further requests don't fail a
    // test.
    return success(null)
  }

  /** The service's report of every ten seconds. */
  check(): void {
    // Goes through `payload` to report the times as they are now, not as they were when the turn
    // began.
    const { chessid_map: map = '', move_chess_step: movesIndex = 0, current_user = 0, player_times } = this.payload().playData
    if (player_times) this.tell(pushCheck, { map, movesIndex, current_user, player_times })
  }

  start(): void {
    this.isPlaying = 1
    // Only the turn's beginning is renewed. Position, step and times are told as `playData` has
    // them, so a test that wants a fresh game sets them before.
    this.turnAt = this.clock.now()
    this.tell(pushGameStart, { ...this.payload(), roomID: this.playData.roomID })
  }

  /** `end_user`: whose time has run out. */
  end(result: 1 | 2 | 3, reason: string, end_user?: 0 | 1): void {
    // From here on `move` refuses everything until `start`.
    this.isPlaying = 0
    this.tell(pushGameEnd, {
      gameOver: { result, reason, end_user },
      steps: this.playData.move_chess_step ?? 0,
      players: [{ nickname: '', avatar: '' }, { nickname: '', avatar: '' }],
      plenk_game_end_data: { chessid: 7, time: '', nextNum: -1 },
    })
  }

  private move(uid: number, { move_chess_data: { from_pos: from, to_pos: to } }: RoomMove): ResultRecord {
    // The defaults stand for fields that the record may lack; without times a move is refused
    // below.
    const { chessid_map: before = '', current_user: mover = 0, players, move_chess_step: step = 0, moves = '', player_times: times } = this.playData
    const board = parseFenBoard(before)
    const isOwn = pieceSide(board[from.y][from.x]) === (mover === 0 ? 'red' : 'black')
    // All of this is checked before anything changes, so a refused move leaves board, clock and
    // turn as they were, and the other phone hears nothing.
    if (!this.isPlaying || players[mover]?.uid !== uid || !isOwn || !isLegalMove(board, from, to) || !times) {
      return { errno: errnoRefused, message: '走法无效', data: null }
    }
    const next = mover === 0 ? 1 : 0
    const digits = joinStep4(from.x, from.y, to.x, to.y)
    // Has to be taken before `turnAt` is set anew. A first move after 5 seconds leaves 595 of the
    // game's 600, while the step time is back at 60 for the next turn.
    const spent = (this.clock.now() - this.turnAt) / 1000
    const time = { ...times[mover], gametime: times[mover].gametime - spent, steptime: stepTime }
    this.turnAt = this.clock.now()
    this.playData = {
      ...this.playData,
      chessid_map: `${applyMoveToFen(before, digits)} ${next ? 'b' : 'w'}`,
      move_chess_step: step + 1,
      current_user: next,
      moves: moves + digits,
      prevMove: { from_pos: from, to_pos: to },
      player_times: mover === 0 ? [time, times[1]] : [times[0], time],
    }
    // `prev_board` is the position before the move, which a phone compares with its own; after a
    // lost push the two differ, and it reads the room anew.
    this.tell(pushChessMove, {
      movesIndex: step + 1, move_chess_data: { from_pos: from, to_pos: to }, move_chess_user: mover, current_user: next,
      player_time: time, prev_board: before, action: 0,
    })
    // Told after the move, so that the phones can hold the last step when the end comes. If red's
    // move leaves black without a legal one, `next` is 1 and the result 1; the other way round it
    // is 2.
    if (!hasLegalMove(parseFenBoard(this.playData.chessid_map), next ? 'black' : 'red')) this.end(next ? 1 : 2, '绝杀')
    return success(null)
  }
}

export function success<T>(data: T): ResultRecord<T> {
  return { errno: 0, message: '', data }
}

/**
 * For a test's `override`. One object can serve many answers, because the line hands out copies.
 */
export const outOfRoom: ResultRecord = { errno: errnoNotInRoom, message: '您不在房间中', data: null }
