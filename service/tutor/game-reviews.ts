import { normalizeIccsMove } from '@/rules/move-text'
import { isSamePosition, parsePosition, positionAfter, type Position } from '@/rules/position'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import type { Look } from '../engine/evaluations'
import type { Judgements } from './judgements'
import type { ChessRecord } from '../records/chess-record'
import type { Records } from '../records/records'
import { movesOf } from '../records/saved-tree'

/** What an engine has said about a position of a game. */
export interface ReviewedPly extends Look {
  /** Plies played before it. */
  ply: number
}

interface Parts {
  judgements: Judgements
  records: Records
}

interface ReviewRow extends ReviewedPly {
  chess: number
}

/**
 * What the players' own reviews have found out about their games. Statistics and exercises that are made from a user's games
 * begin here.
 */
export class GameReviews {
  private readonly core: Core
  private readonly judgements: Judgements
  private readonly records: Records
  private readonly rows: Table<ReviewRow>

  constructor(core: Core, { judgements, records }: Parts) {
    this.core = core
    this.judgements = judgements
    this.records = records
    this.rows = core.store.table('chess_review')
  }

  /** Only for a player of the game, and only what belongs to it. */
  keep(uid: number, chess: number, position: Position, { ply, score, best }: ReviewedPly): void {
    const record = this.records.get(chess)
    if (!record || ![record.red_uid, record.black_uid].includes(uid)) return
    const moves = movesOf(record).slice(0, ply).map(({ step }) => normalizeIccsMove(step))
    if (moves.length < ply || !isSamePosition(moves.reduce(positionAfter, parsePosition(record.fen)), position)) return
    this.rows.put({ chess, ply, score, best })
    this.judge(record)
  }

  /** What an engine has thought while the game was played. */
  keepLooks(chess: number, looks: readonly (Look | null)[]): void {
    const known = looks.flatMap((look, ply) => (look ? [[ply, look.score, look.best]] : []))
    this.core.store.write(
      'insert or replace into chess_review (chess, ply, score, best) select ?, value ->> 0, value ->> 1, value ->> 2 from json_each(?)', chess, JSON.stringify(known),
    )
    const record = this.records.get(chess)
    if (record) this.judge(record)
  }

  /** Once nothing of its main line is missing. */
  private judge(record: ChessRecord): void {
    const looks = this.find(record.id ?? 0)
    if (looks.length === record.line.length / 4 + 1) this.judgements.judge(record, looks)
  }

  /** In the order of the game; it is reviewed as a whole once the position after its last move is among them, and all before. */
  find(chess: number): ReviewedPly[] {
    return this.rows.find({ chess }, { order: 'ply' }).map(({ ply, score, best }) => ({ ply, score, best }))
  }
}
