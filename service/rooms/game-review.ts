import type { BySide, GameReport } from '@/core/protocol/room'
import type { PhaseScores } from '@/rules/analysis/review-report'
import { parsePosition, sideToMove } from '@/rules/position'
import { mateScore, reportGame } from '../tutor/game-report'
import { chairs, sideOfChair, type Chair } from './chair'
import type { Game } from './game'

const missingAtMost = 0.1

export interface GameReview {
  report: BySide<GameReport>
  /** The shares of moves that the engine would have played too. */
  similar: BySide<number>
}

/** How well a game was played, as far as an engine has followed it; null when it has missed too much. */
export function reviewGame(game: Game): GameReview | null {
  const { moves, looks } = game
  const positions = [...moves.keys(), moves.length]
  const missing = positions.filter((ply) => !looks[ply]).length
  if (missing > missingAtMost * positions.length) return null

  const { report } = reportGame({ start: parsePosition(game.start), moves, looks })
  const [red, black] = chairs.map((chair) => similarity(game, chair))
  return { report: { red: partsOf(report.red), black: partsOf(report.black) }, similar: { red: red ?? 0, black: black ?? 0 } }
}

function partsOf({ kaiju = 0, zhongju, canju, losekill }: PhaseScores): GameReport {
  return { kaiju_fen: kaiju, middle_fen: zhongju, can_fen: canju, j_s_z: mateScore(losekill) }
}

/** The share of a player's moves that the engine would have played too. */
function similarity({ start, moves, looks }: Game, chair: Chair): number {
  const first = sideToMove(start) === sideOfChair(chair) ? 0 : 1
  const known = moves.flatMap((move, ply) => (ply % 2 === first && looks[ply] ? [looks[ply].best === move] : []))
  return known.length > 0 ? known.filter(Boolean).length / known.length : 0
}
