import type { LevelRow } from '@/rules/ai-level'
import type { Side } from '@/rules/board'
import type { MovePoints } from '@/rules/move-text'
import type { Position } from '@/rules/position'
import type { RefereeVerdict } from '@/rules/referee-verdict'

// A game between the user and the engine, as the controller shows it to its page.

export interface AiGameConfig {
  /** Null plays with the engine's default setting. */
  levelRow: LevelRow | null
  userSide: Side
  /** Without it the game begins from the usual one. */
  start?: Position
}

/** "fallback" is a random move in place of the engine's. */
export type AiMover = 'user' | 'ai' | 'fallback'

/** Every end makes a new record: the page tells one game's end from the next by it. */
export interface AiGameOver {
  /** 1 red wins, 2 black wins, 3 draw. */
  result: 1 | 2 | 3
  reason: string
  /** Null for a draw. */
  userWin: boolean | null
  /** The service's verdict, with its record of the game (0 when it keeps none). */
  byServer?: true
  chessid?: RefereeVerdict['chessid']
}

export interface AiGameState {
  phase: 'setup' | 'playing' | 'over'
  userSide: Side
  levelName: string
  position: Position
  lastMove: MovePoints | null
  /** Every ply in coordinates. */
  moves: string[]
  movesIndex: number
  /** An engine move is asked for or waits to be played, or the user's offer awaits its answer. */
  thinking: boolean
  thinkingSlow: boolean
  netStalled: boolean
  undoLeft: number
  gameOver: AiGameOver | null
}

export type BoardResetReason = 'start' | 'resume' | 'undo' | 'resync'

export interface AiGameEvents {
  state: AiGameState
  /** `captured` is the letter of the piece taken, or "". */
  aiMove: { iccs: string; mv: MovePoints; by: 'ai' | 'fallback'; captured: string }
  /** For a short toast. */
  notice: { message: string }
  /** The position changed other than by one move. */
  boardReset: { reason: BoardResetReason }
}

export function isLive(state: Pick<AiGameState, 'phase' | 'gameOver'> | null): boolean {
  return state?.phase === 'playing' && !state.gameOver
}
