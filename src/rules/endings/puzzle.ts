import { isSideInCheck } from '../legality'
import type { Position } from '../position'

/** "chainMate" wants a mate in time by checks alone, "mateN" one in time, "free" just a won game. */
export type PuzzleMode = 'chainMate' | 'mateN' | 'free'

export interface PuzzleSpec {
  mode: PuzzleMode
  /** Moves of the user in which he has to mate. */
  target: number
}

export interface ResolvedPuzzle extends PuzzleSpec {
  /** Why the level isn't played as a chain of checks. */
  fallback: 'deepMate' | 'noChain' | null
}

export type PuzzleVerdict = { kind: 'continue'; used: number; left: number | null } | { kind: 'fail'; used: number; reason: string }

const deepestMate = 8

export function resolvePuzzleMode(depth: number, hasChain: boolean): ResolvedPuzzle {
  const isMate = Number.isFinite(depth) && depth >= 1
  const target = isMate ? depth : 0
  if (isMate && hasChain) return { mode: 'chainMate', target, fallback: null }
  if (!isMate || depth > deepestMate) return { mode: 'free', target, fallback: 'deepMate' }
  return { mode: 'mateN', target, fallback: 'noChain' }
}

export function puzzleModeText({ mode, target }: PuzzleSpec): string {
  return { chainMate: `${target}步连将杀`, mateN: `${target}步杀`, free: '' }[mode]
}

/** The user moves first from every puzzle. */
export function userMoveCount(moves: readonly string[]): number {
  return Math.ceil(moves.length / 2)
}

/** Judges a move of the user that has not ended the game. */
export function judgePuzzleMove(
  { mode, target }: PuzzleSpec, { moves, after }: { moves: readonly string[]; after: Position },
): PuzzleVerdict {
  const used = userMoveCount(moves)
  const limit = mode !== 'free' && target >= 1 ? Math.trunc(target) : null
  if (limit !== null && used >= limit) return { kind: 'fail', used, reason: `第${limit}着未成杀` }
  if (mode === 'chainMate' && !isSideInCheck(after.board, after.side)) return { kind: 'fail', used, reason: `第${used}着未将军` }
  return { kind: 'continue', used, left: limit === null ? null : limit - used }
}
