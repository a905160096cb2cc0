import { reactive } from 'vue'
import type { Clock } from '@/core/clock'
import type { ComputerApi } from '@/network/play/computer-api'
import { formatPosition, isSamePosition, startPosition } from '@/rules/position'
import { buildLocalSettleView, type LocalGame } from '@/services/play/result/settle-view'
import type { ReportHandoff } from '@/utils/handoff'
import { currentUid } from '@/utils/stored'
import type { AiGameOver } from './ai-game'
import type { AiGameController } from './ai-game-controller'
import { aiOpponentName } from './ai-levels'
import type { GameReport, GameReports } from './game-reports'
import { saveBodyOf } from './save-body'

interface AiGameSettlementOptions {
  clock: Clock
  game: AiGameController
  reports: Pick<GameReports, 'report'>
  computerApi: Pick<ComputerApi, 'loadAiWinRate'>
}

/** After this the result card shows the figures without the game. */
const patienceMs = 5000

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
  /** His login may end while he plays. */
  private player = currentUid()

  constructor(options: AiGameSettlementOptions) {
    this.options = options
    options.game.onBoardReset(({ reason }) => {
      if (reason === 'start') this.player = currentUid()
    })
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
      userIsFirst: game.getStart().side === userSide,
      me,
      opponent: { nickname: aiOpponentName, rankText: levelName || 'AI' },
    })
  }

  /** Once for each end: the service gets the record and counts the game, now or when it can be reached. */
  async reportGame(levelId: number): Promise<void> {
    const { clock, game, reports } = this.options
    const { gameOver } = game.getState()
    if (!gameOver) return
    this.view.aiChessid = Number(gameOver.chessid) || 0
    const stopWaiting = clock.after(patienceMs, () => void this.refreshAiWinRate(levelId))
    const chessid = await reports.report(reportOf(game, gameOver, levelId), this.player)
    stopWaiting()
    // A new game may have begun: the record isn't that game's.
    if (chessid && game.getState().gameOver === gameOver) this.view.aiChessid = chessid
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
    return { kind: 'local', initialFen: formatPosition(game.getStart()), moves, redName, blackName, ...common }
  }
}

/** The service has the record of a game whose end it has confirmed. Only games from the standard start count in the ranking. */
function reportOf(game: AiGameController, { byServer, userWin }: AiGameOver, levelId: number): GameReport {
  const counts = isSamePosition(game.getStart(), startPosition)
  return {
    body: byServer || game.getState().moves.length === 0 ? null : saveBodyOf(game, 'man_machine'),
    rank: counts ? { levelId, result: userWin === null ? 3 : userWin ? 1 : 2 } : null,
    gid: game.getRefereeGid(),
  }
}
