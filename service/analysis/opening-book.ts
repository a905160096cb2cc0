import { libraryKinds, type LibraryKind, type OpeningRow } from '@/core/protocol/engine'
import { legalMoves } from '@/rules/legality'
import { positionAfter, type Position } from '@/rules/position'
import { scoreOf, type Evaluations } from '../engine/evaluations'
import type { GameBase } from '../library/game-base'
import { isBlunder, isProven } from '../library/habits'
import type { GameTrees, Pool } from '../trees/game-trees'
import { isBookPosition } from '../trees/openings'

interface Parts {
  base: GameBase
  evaluations: Evaluations
  trees: GameTrees
}

/** Fewer games make no habit. */
const habit = 10

/** Knows what has been played in a position. */
export class OpeningBook {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** The position belongs to a named opening. */
  isBook(position: Position): boolean {
    return isBookPosition(position)
  }

  find(kind: LibraryKind, position: Position): OpeningRow[] {
    const libraries: Readonly<Record<LibraryKind, () => OpeningRow[]>> = {
      [libraryKinds.masters]: () => this.played(position, 'masters'),
      [libraryKinds.amateurs]: () => this.played(position, 'amateurs'),
      [libraryKinds.cloud]: () => this.thought(position),
      [libraryKinds.named]: () => this.named(position),
    }
    return libraries[kind]()
  }

  /**
   * The first of these rows that an arrow or the computer may follow. However many have played a move, somebody has to have
   * looked at it, or it is known theory: rated games count for the rows too.
   */
  followed(position: Position, rows: readonly OpeningRow[]): string | undefined {
    const isTheory = (move: string): boolean => this.isBook(position) && this.isBook(positionAfter(position, move))
    const row = rows.find(([move, red, draws, black]) => red + draws + black >= habit && (isProven(position, move) || isTheory(move)))
    return row?.[0]
  }

  private named(position: Position): OpeningRow[] {
    const named = this.played(position, 'masters').filter(([move]) => this.isBook(positionAfter(position, move)))
    const scores = this.scoresAfter(position, named.map(([move]) => move))
    return named.map((row) => {
      const [move, red, draws, black] = row
      const score = scores.get(move)
      return score === undefined ? row : [move, red, draws, black, score, score]
    })
  }

  private played(position: Position, pool: Pool): OpeningRow[] {
    const { base, trees } = this.parts
    base.open()
    return trees.moves({ pool }, position)
      .filter(({ move }) => !isBlunder(position, move))
      .map(({ move, red, draw, black }) => [move, red, draw, black])
  }

  /** The best first. */
  private thought(position: Position): OpeningRow[] {
    const sign = position.side === 'red' ? 1 : -1
    const scored = [...this.scoresAfter(position, legalMoves(position))]
    return scored.sort(([, a], [, b]) => sign * (b - a)).map(([move, score]) => [move, 0, 0, 0, score, score])
  }

  /** By moves, as red sees it. */
  private scoresAfter(position: Position, moves: readonly string[]): Map<string, number> {
    const { evaluations } = this.parts
    const sign = position.side === 'red' ? 1 : -1
    const scores = new Map<string, number>()
    for (const move of moves) {
      const after = evaluations.known(positionAfter(position, move))
      if (after) scores.set(move, 0 - sign * scoreOf(after))
    }
    // Engines overrate the side to move: what this position was given itself compares with none of those.
    const before = scores.size === 0 && evaluations.known(position)
    const best = before && before.lines.at(-1)?.moves[0]
    if (best && moves.includes(best)) scores.set(best, sign * scoreOf(before))
    return scores
  }
}
