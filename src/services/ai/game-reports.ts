import type { Clock } from '@/core/clock'
import { isPlainObject } from '@/core/json'
import type { SaveChessBody } from '@/core/protocol/records'
import { succeeded } from '@/core/protocol/result'
import { isUndecided } from '@/network/api/api-reply'
import type { ComputerApi } from '@/network/play/computer-api'
import type { RecordService } from '@/network/records/record-service'
import { KeptList } from '@/utils/kept/kept-list'
import { currentUid } from '@/utils/stored'

/** What the service is to learn of a finished game. */
export interface GameReport {
  /** Null: it has the record already. */
  body: SaveChessBody | null
  /** Null: the game counts in no ranking. */
  rank: { levelId: number; result: 1 | 2 | 3 } | null
  /** By which the service knows the game when it is told twice; "" for one that it would count again. */
  gid: string
}

interface GameReportsOptions {
  clock: Clock
  records: Pick<RecordService, 'saveChess'>
  computerApi: Pick<ComputerApi, 'submitAiRank'>
  ensureConnected(): Promise<void>
}

/** Brings the finished games against the computer to the service, however long that takes. */
export class GameReports {
  private readonly options: GameReportsOptions
  private readonly kept: KeptList<GameReport, number>

  constructor(options: GameReportsOptions) {
    this.options = options
    this.kept = new KeptList('game', { clock: options.clock, read: toReport, send: (report, isOwner) => this.send(report, isOwner) })
  }

  /** For the user `uid`, who has played it. Answers the record's id, 0 without one. A game that the service hasn't followed is sent once: it would count it twice. */
  async report(report: GameReport, uid: string): Promise<number> {
    if (report.gid) return this.kept.keep(report.gid, report, uid)
    return (await this.send(report, () => currentUid() === uid).catch(() => null)) ?? 0
  }

  sendAll(): void {
    this.kept.sendAll()
  }

  /** The record goes first: only a game that the service knows to be over counts. */
  private async send({ body, rank, gid }: GameReport, isOwner: () => boolean): Promise<number | null> {
    const { records, computerApi, ensureConnected } = this.options
    let chessid = 0
    if (body) {
      await ensureConnected()
      if (!isOwner()) return null
      const reply = await records.saveChess(body)
      if (isUndecided(reply)) return null
      if (succeeded(reply)) chessid = Number(reply.data.chessid) || 0
    }
    if (!rank) return chessid
    return !isOwner() || isUndecided(await computerApi.submitAiRank(rank.result, rank.levelId, gid)) ? null : chessid
  }
}

function toReport(value: unknown): GameReport | null {
  return isReport(value) ? value : null
}

/** Only this file writes them. */
function isReport(value: unknown): value is GameReport {
  return isPlainObject(value) && typeof value.gid === 'string' && value.gid !== '' && 'body' in value && 'rank' in value
}
