import { normalizeIccsMove } from '@/rules/move-text'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import { positionAfter } from '../engine/game-moves'
import { positionText, type Position } from '../engine/position'
import type { Records } from './records'
import { movesOf } from './saved-tree'

/** What an engine has said about a position of a game. */
export interface ReviewedPly {
  /** Plies played before it. */
  ply: number
  /** As red sees it. */
  score: number
  /** The engine's move in coordinates, "" where the game is over. */
  best: string
}

interface ReviewRow extends ReviewedPly {
  chess: number
}

/**
 * What the players' own reviews have found out about their games. Statistics and exercises that are made from a user's games
 * begin here.
 */
export class GameReviews {
  private readonly records: Records
  private readonly rows: Table<ReviewRow>

  constructor(core: Core, records: Records) {
    this.records = records
    this.rows = core.store.table('chess_review')
  }

  /** Only for a player of the game, and only what belongs to it. */
  keep(uid: number, chess: number, position: Position, { ply, score, best }: ReviewedPly): void {
    const record = this.records.get(chess)
    if (!record || ![record.red_uid, record.black_uid].includes(uid)) return
    const moves = movesOf(record).slice(0, ply).map(({ step }) => normalizeIccsMove(step))
    if (moves.length < ply || positionText(positionAfter(record.fen, moves)) !== positionText(position)) return
    this.rows.put({ chess, ply, score, best })
  }

  /** In the order of the game; it is reviewed as a whole once the position after its last move is among them, and all before. */
  find(chess: number): ReviewedPly[] {
    return this.rows.find({ chess }, { order: 'ply' }).map(({ ply, score, best }) => ({ ply, score, best }))
  }
}
