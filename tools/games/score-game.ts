import { legalMoves } from '@/rules/legality'
import { startPosition } from '@/rules/position'
import { positionInGame } from '../../service/engine/game-moves'
import type { Engine } from '../../service/engine/search'

/** How long it looks at each position. */
const scoringNodes = 6000

export interface GameScores {

  /** Of the first position and that after each move, as red sees them. */
  scores: number[]
  /** What the engine would have played in place of each move. */
  best: string[]
}


/** Looks at every position as long as at any other, the last ones first: so the engine knows already where it leads. */
export async function scoreGame(moves: readonly string[], engine: Engine): Promise<GameScores> {
  const scores: number[] = []
  const best: string[] = []
  for (let plies = moves.length; plies >= 0; plies--) {
    const position = positionInGame(startPosition, moves.slice(0, plies))
    const line = legalMoves(position).length > 0 ? (await engine.search({ position, multiPv: 1, nodes: scoringNodes })).at(-1)?.[0] : undefined
    const score = line?.score ?? -30_000
    scores.unshift(position.side === 'red' ? score : 0 - score)
    if (plies < moves.length) best.unshift(line?.moves[0] ?? '')
  }
  return { scores, best }
}
