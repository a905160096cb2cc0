import type { GameEndPush, RoomWatcher } from '@/core/protocol/room'
import { words } from '@/core/protocol/words'
import type { Side } from '@/rules/board'
import type { MovePoints } from '@/rules/move-text'
import { isSamePosition, parseStart, type Position } from '@/rules/position'
import type { RoomChatMessage } from './chat/room-chat'
import { clockRowAt, stoppedClocks, toldClocks, type ClockSnapshot } from './clock/room-clock'
import { playDataStep, resolveViewerSide, roomPlayStatus, type HeldPlayData } from './play-data'

/** What the room knows by itself; the rest follows from it. */
export interface RoomFacts {
  /** The room is being entered. */
  loading: boolean
  /** Why the room can't be entered, or is over. */
  error: string
  roomID: string
  /** The side that the user is expected to play, until the service says it. */
  sideHint: Side | ''
  playData: HeldPlayData | null
  /** A move of the user that isn't in the record yet: nothing else can be played until the service has taken or refused it. */
  ownMove: OwnMove | null
  /** Every end has its own record. */
  gameOver: { raw: GameEndPush; ts: number } | null
  chatUnread: number
  /** Oldest first. */
  chatMessages: readonly RoomChatMessage[]
  /** Players of whom nothing was heard are missing. */
  playerOnlineByUid: Readonly<Record<string, boolean>>
  /** Who has come and gone since the service counted. */
  spectatorDelta: number
  spectatorList: readonly RoomWatcher[]
}

export interface OwnMove {
  /** Of the position that it was played in. */
  step: number
  move: MovePoints
  /** After the move. */
  position: Position
}

/** A room as its page shows it. Every change makes a new record; what hasn't changed in it is the same object. */
export interface RoomState extends RoomFacts {
  /** For the board: an own move stands here at once, and the last position stays until its result is closed. Null is no room yet. */
  position: Position | null
  lastMove: MovePoints | null
  /** Null for whoever watches. */
  mySide: Side | null
  /** Whose pieces the user may move now; null: nobody's. */
  mover: Side | null
  /** Whose clock runs, 0 red's, 1 black's; null while none does. */
  currentUser: 0 | 1 | null
  clocks: ClockSnapshot | null
}

export const emptyRoom: RoomState = {
  loading: false,
  error: '',
  roomID: '',
  sideHint: '',
  playData: null,
  ownMove: null,
  gameOver: null,
  chatUnread: 0,
  chatMessages: [],
  playerOnlineByUid: {},
  spectatorDelta: 0,
  spectatorList: [],
  position: null,
  lastMove: null,
  mySide: null,
  mover: null,
  currentUser: null,
  clocks: null,
}

const seats = { red: 0, black: 1 } as const

export function changedRoom(before: RoomState, change: Partial<RoomFacts>, { uid, now }: { uid: unknown; now: number }): RoomState {
  const facts = { ...before, ...change }
  const { playData, gameOver } = facts
  const ownMove = facts.ownMove?.step === playDataStep(playData) ? facts.ownMove : null
  const mySide = resolveViewerSide(playData, uid, facts.sideHint)
  const currentUser = gameOver ? null : runningSeat(playData)
  const mayMove = mySide !== null && seats[mySide] === currentUser && !ownMove
  return {
    ...facts,
    ownMove,
    ...boardOf(before, { ...facts, ownMove }),
    mySide,
    mover: mayMove ? mySide : null,
    currentUser,
    clocks: clocksOf(before, facts, now),
  }
}

function boardOf({ position: shown, lastMove }: RoomState, { playData, ownMove, gameOver }: RoomFacts): Pick<RoomState, 'position' | 'lastMove'> {
  const position = ownMove?.position ?? playData?.position
  // A friend room waits again, and has forgotten its game, as soon as that is over.
  const isForgotten = gameOver !== null && !position
  if (isForgotten || (position && shown && isSamePosition(position, shown))) return { position: shown, lastMove }
  if (position) return { position, lastMove: ownMove?.move ?? playData?.lastMove ?? null }
  return { position: playData && parseStart(playData.initMap), lastMove: null }
}

function runningSeat(playData: HeldPlayData | null): 0 | 1 | null {
  const seat = playData?.current_user
  return playData?.position && roomPlayStatus(playData) === 'playing' && (seat === 0 || seat === 1) ? seat : null
}

function clocksOf(before: RoomState, { playData, gameOver }: RoomFacts, now: number): ClockSnapshot | null {
  const { clocks, playData: held } = before
  if (gameOver && gameOver === before.gameOver) return clocks
  if (gameOver) {
    const { gameOver: { reason, end_user = null }, player_times } = gameOver.raw
    const own = [0, 1].map((seat) => clockRowAt(clocks, before.currentUser, seat, now))
    return stoppedClocks(player_times ?? own, reason.includes(words.timeOut) ? end_user : null, now)
  }
  const times = playData?.player_times
  if (!times) return null
  return times === held?.player_times ? clocks : toldClocks(times, now)
}

export interface RoomEvents {
  state: RoomState
  /** The service takes its time with a move. */
  networkSlow: undefined
  /** The service doesn't take the move: it is off the board again. */
  moveRefused: { message: string }
  /** For a toast. */
  notice: { message: string }
  /** The room is over for its page; comes once. */
  roomExit: { reason: 'roomGone' | 'leave' | 'closeRoom' | 'kickRoomGone' }
  /** A line has come in, the user's own included. */
  chat: RoomChatMessage
}
