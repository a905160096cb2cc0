import type { OpeningRow } from '@/core/protocol/engine'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import { scoreOf, type Evaluations } from './evaluations'
import { legalMoves, positionAfterMove, positionText, type Position } from './position'

/** Whose games a move comes from; the opening families are the openings that have a name. */
export type Pool = 'masters' | 'amateurs' | 'families'

/** How often a move was played in a position, and how those games ended. */
export interface LibraryMove {
  /** Board part and side letter. */
  position: string
  /** In coordinates. */
  move: string
  pool: Pool
  red: number
  draw: number
  black: number
}

/** The library that the app asks for: 3 is what the engines have thought, for whoever asked them. */
type LibraryKind = 1 | 2 | 3 | 4

/** Knows what has been played in a position. */
export class Library {
  private readonly moves: Table<LibraryMove>
  private readonly core: Core
  private readonly evaluations: Evaluations

  constructor(core: Core, evaluations: Evaluations) {
    this.core = core
    this.evaluations = evaluations
    this.moves = core.store.table('library_move')
  }

  /** Adds to what is known of the move. */
  add({ position, move, pool, red, draw, black }: LibraryMove): void {
    this.core.store.write(
      `insert into library_move (position, move, pool, red, draw, black) values (?, ?, ?, ?, ?, ?)
       on conflict (position, pool, move) do update set red = red + excluded.red, draw = draw + excluded.draw, black = black + excluded.black`,
      position, move, pool, red, draw, black,
    )
  }

  /** The position belongs to a named opening. */
  isBook(position: Position): boolean {
    return this.moves.get({ position: positionText(position), pool: 'families' }) !== undefined
  }

  find(kind: LibraryKind, position: Position): OpeningRow[] {
    if (kind === 1) return this.played(position, 'masters')
    if (kind === 2) return this.played(position, 'amateurs')
    if (kind === 3) return this.thought(position)
    return this.played(position, 'families').map((row) => {
      const [move, red, draws, black] = row
      const score = this.scoreAfter(position, move)
      return score === undefined ? row : [move, red, draws, black, score, score]
    })
  }

  private played(position: Position, pool: Pool): OpeningRow[] {
    const rows = this.moves.find({ position: positionText(position), pool }, { order: 'red + draw + black desc, move' })
    return rows.map(({ move, red, draw, black }) => [move, red, draw, black])
  }

  /** The best first. */
  private thought(position: Position): OpeningRow[] {
    const sign = position.side === 'red' ? 1 : -1
    const scored = legalMoves(position).flatMap((move) => {
      const score = this.scoreAfter(position, move)
      return score === undefined ? [] : [{ move, score }]
    })
    return scored.sort((a, b) => sign * (b.score - a.score)).map(({ move, score }) => [move, 0, 0, 0, score, score])
  }

  /** As red sees it. */
  private scoreAfter(position: Position, move: string): number | undefined {
    const after = positionAfterMove(position, move)
    const known = this.evaluations.known(after)
    if (known) return after.side === 'red' ? scoreOf(known) : 0 - scoreOf(known)
    const before = this.evaluations.known(position)
    if (before?.lines.at(-1)?.moves[0] !== move) return undefined
    return position.side === 'red' ? scoreOf(before) : 0 - scoreOf(before)
  }
}
