import { reactive } from 'vue'
import type { Clock } from '@/core/clock'
import { pause } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import type { SaveChessBody } from '@/core/protocol/rows'
import type { ComputerApi } from '@/network/computer-api'
import type { RecordService } from '@/network/record-service'
import { boardPartOf, sideLetter, sideOfPosition, startBoardFen } from '@/rules/fen'
import { buildLinearTree } from '@/rules/tree/build-tree'
import { buildSaveChessPayload } from '@/rules/tree/save-payload'
import { buildLocalSettleView, type LocalGame } from '@/services/play/settle-view'
import type { ReportHandoff } from '@/utils/handoff'
import { currentUid } from '@/utils/stored'
import type { AiGameController } from './ai-game-controller'
import { aiOpponentName } from './ai-levels'

interface AiGameSettlementOptions {
  clock: Clock
  game: AiGameController
  records: Pick<RecordService, 'saveChess'>
  computerApi: Pick<ComputerApi, 'submitAiRank' | 'loadAiWinRate'>
  ensureConnected(): Promise<void>
}

const retryMs = 10_000
const mostTries = 30

export type AiWinRate = Awaited<ReturnType<ComputerApi['loadAiWinRate']>>

/** What becomes of a finished game: its record, its place in the ranking, its result card and its review. */
export class AiGameSettlement {
  readonly view = reactive({
    /** The record of the game that has just ended, 0 while it has none. */
    aiChessid: 0,
    /** The user's games against this level. */
    aiWinRate: null as AiWinRate,
  })

  private readonly options: AiGameSettlementOptions
  private saving = Promise.resolve()

  constructor(options: AiGameSettlementOptions) {
    this.options = options
  }

  /** With every reset of the board. */
  reset(): void {
    this.view.aiChessid = 0
  }

  buildSettle(me: LocalGame['me']) {
    const { game } = this.options
    const { gameOver, movesIndex, levelName, userSide } = game.getState()
    return buildLocalSettleView({
      userWin: gameOver?.userWin ?? null,
      reason: gameOver?.reason ?? '',
      movesIndex,
      levelName,
      userIsRed: userSide === 'red',
      userIsFirst: game.baseSide() === userSide,
      me,
      opponent: { nickname: aiOpponentName, rankText: levelName || 'AI' },
    })
  }

  /** Once for each end. */
  persistAiChess(): Promise<void> {
    this.saving = this.save()
    return this.saving
  }

  /** A game whose end the service has confirmed is kept by the service. */
  private async save(): Promise<void> {
    const { clock, game } = this.options
    const { gameOver, moves } = game.getState()
    if (!gameOver || moves.length === 0) return
    if (gameOver.byServer) {
      this.view.aiChessid = Number(gameOver.chessid) || 0
      return
    }
    const body = savedGame(game)
    const uid = currentUid()
    let reply = await this.send(body, uid)
    // Who knows the game already keeps it once, however often it comes. Until then it can be reviewed from the device.
    for (let tries = 1; !reply && body.gid && tries < mostTries; tries++) {
      await pause(clock, retryMs)
      reply = await this.send(body, uid)
    }
    // A new game may have begun: the record isn't that game's.
    if (reply && succeeded(reply) && game.getState().gameOver === gameOver) this.view.aiChessid = Number(reply.data.chessid) || 0
  }

  /** Null without a connection of this user: another one may have signed in. */
  private async send(body: SaveChessBody, uid: string) {
    const { records, ensureConnected } = this.options
    try {
      await ensureConnected()
      return uid === currentUid() ? await records.saveChess(body) : null
    } catch {
      return null
    }
  }

  /** Only games from the standard start count. */
  async reportAiRank(levelId: number): Promise<void> {
    const { game, computerApi } = this.options
    const { gameOver } = game.getState()
    const initialFen = game.getInitialFen()
    const gid = game.getRefereeGid()
    // Only a game that the service knows to be over counts.
    await this.saving
    if (gameOver && boardPartOf(initialFen) === startBoardFen && sideOfPosition(initialFen) === 'red') {
      const result = gameOver.userWin === null ? 3 : gameOver.userWin ? 1 : 2
      await computerApi.submitAiRank(result, levelId, gid).catch(() => null)
    }
    await this.refreshAiWinRate(levelId)
  }

  async refreshAiWinRate(levelId: number): Promise<void> {
    this.view.aiWinRate = await this.options.computerApi.loadAiWinRate(levelId).catch(() => null)
  }

  /** For the review page: the saved record, or the game itself. */
  reviewHandoff(nickname: string): ReportHandoff {
    const { game } = this.options
    const { gameOver, levelName, userSide: mySide, moves } = game.getState()
    const common = { mySide, result: gameOver?.result ?? 4, title: levelName ? `人机·${levelName}` : '人机对局' }
    if (this.view.aiChessid) return { kind: 'chessid', chessid: this.view.aiChessid, ...common }
    const [redName, blackName] = mySide === 'red' ? [nickname, aiOpponentName] : [aiOpponentName, nickname]
    return { kind: 'local', initialFen: game.getInitialFen(), moves, redName, blackName, ...common }
  }
}

function savedGame(game: AiGameController): SaveChessBody {
  const { moves, gameOver } = game.getState()
  const gid = game.getRefereeGid()
  const initialFen = game.getInitialFen()
  const boardPart = boardPartOf(initialFen)
  const { nodes } = buildLinearTree(moves, boardPart)
  return {
    ...buildSaveChessPayload({ nodes, boardPart, side: sideLetter(sideOfPosition(initialFen)), source: 'man_machine' }),
    computer: game.getAiSide(),
    level: game.getLevelIndex(),
    result: gameOver?.result,
    reason: gameOver?.reason,
    ...(gid && { gid }),
  }
}
