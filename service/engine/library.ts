/*
 * Lists what is known about the moves of a position, as rows of a move with its red, draw and
 * black figures and, where there is one, a score given twice. Depending on the kind asked for, the
 * rows come from the game trees, from stored evaluations of the legal moves, or from master games
 * narrowed to named openings. It starts no search itself: a move without a stored score gets none.
 */
import type { OpeningRow } from '@/core/protocol/engine'
import type { GameBase } from '../library/game-base'
import { isBookPosition } from '../library/openings'
import type { GameTrees, Pool } from '../trees/game-trees'
import { scoreOf, type Evaluations } from './evaluations'
import { legalMoves, positionAfterMove, positionText, type Position } from './position'

interface Parts {
  base: GameBase
  evaluations: Evaluations
  trees: GameTrees
}

/** The library that the app asks for: games of masters, of amateurs, what the engines have thought, and the openings that have a name. */
type LibraryKind = 1 | 2 | 3 | 4

/** Knows what has been played in a position. */
export class Library {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** The position belongs to a named opening. */
  isBook(position: Position): boolean {
    return isBookPosition(positionText(position))
  }

  find(kind: LibraryKind, position: Position): OpeningRow[] {
    if (kind === 1) return this.played(position, 'masters')
    if (kind === 2) return this.played(position, 'amateurs')
    if (kind === 3) return this.thought(position)
    // Keeps the master moves that lead into a named opening; a row without a known score stays at
    // four fields.
    return this.played(position, 'masters').filter(([move]) => this.isBook(positionAfterMove(position, move))).map((row) => {
      const [move, red, draws, black] = row
      const score = this.scoreAfter(position, move)
      return score === undefined ? row : [move, red, draws, black, score, score]
    })
  }

  private played(position: Position, pool: Pool): OpeningRow[] {
    const { base, trees } = this.parts
    base.open()
    return trees.moves({ pool }, positionText(position)).map(({ move, red, draw, black }) => [move, red, draw, black])
  }

  /** The best first. */
  private thought(position: Position): OpeningRow[] {
    // Scores are red's, so black's best is the lowest: of 50 and -20, black gets -20 first.
    const sign = position.side === 'red' ? 1 : -1
    const scored = legalMoves(position).flatMap((move) => {
      const score = this.scoreAfter(position, move)
      return score === undefined ? [] : [{ move, score }]
    })
    return scored.sort((a, b) => sign * (b.score - a.score)).map(({ move, score }) => [move, 0, 0, 0, score, score])
  }

  /** As red sees it. */
  private scoreAfter(position: Position, move: string): number | undefined {
    const { evaluations } = this.parts
    const after = positionAfterMove(position, move)
    const known = evaluations.known(after)
    // An evaluation speaks for the side to move, by now the opponent: 50 with black to move is -50
    // for red. Subtracting from 0 keeps an even score from turning into -0.
    if (known) return after.side === 'red' ? scoreOf(known) : 0 - scoreOf(known)
    const before = evaluations.known(position)
    // Failing that, the evaluation of the position before serves, but just for the move that its
    // last line begins with, since the score belongs to that move.
    if (before?.lines.at(-1)?.moves[0] !== move) return undefined
    return position.side === 'red' ? scoreOf(before) : 0 - scoreOf(before)
  }
}
