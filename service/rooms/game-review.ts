import type { BySide, GameReport } from '@/core/protocol/room'
import { boardPartOf, sideOfPosition } from '@/rules/fen'
import { buildReviewReport, type PhaseScores } from '@/rules/analysis/review-report'
import { buildPathFens } from '@/rules/tree/path-fens'
import { buildLinearTree } from '@/rules/tree/build-tree'
import { chairs, sideOfChair, type Chair } from './chair'
import type { Game } from './game'

const missingAtMost = 0.1
const missedKillCosts = 20

export interface GameReview {
  report: BySide<GameReport>
  /** The shares of moves that the engine would have played too. */
  similar: BySide<number>
}

/** How well a game was played, as far as an engine has followed it; null when it has missed too much. */
export function reviewGame(game: Game): GameReview | null {
  const { start, moves, looks } = game
  const positions = [...moves.keys(), moves.length]
  const missing = positions.filter((ply) => !looks[ply]).length
  if (missing > missingAtMost * positions.length) return null

  const { nodes } = buildLinearTree(moves, boardPartOf(start), positions.map((ply) => looks[ply]?.score))
  for (const node of nodes) node.tipsStep = [looks[node.id]?.best ?? '']
  const { report } = buildReviewReport({
    nodes, mainBranchIds: positions, stepFens: buildPathFens(nodes, positions, start), offSign: sideOfPosition(start) === 'black' ? 1 : 0,
  })
  const [red, black] = chairs.map((chair) => similarity(game, chair))
  return { report: { red: partsOf(report.red), black: partsOf(report.black) }, similar: { red: red ?? 0, black: black ?? 0 } }
}

function partsOf({ kaiju = 0, zhongju, canju, losekill }: PhaseScores): GameReport {
  return { kaiju_fen: kaiju, middle_fen: zhongju, can_fen: canju, j_s_z: Math.max(0, 100 - missedKillCosts * losekill) }
}

/** The share of a player's moves that the engine would have played too. */
function similarity({ start, moves, looks }: Game, chair: Chair): number {
  const first = sideOfPosition(start) === sideOfChair(chair) ? 0 : 1
  const known = moves.flatMap((move, ply) => (ply % 2 === first && looks[ply] ? [looks[ply].best === move] : []))
  return known.length > 0 ? known.filter(Boolean).length / known.length : 0
}
