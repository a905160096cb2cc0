import { sideAfter } from '@/rules/board'
import { formatPosition, positionAfter } from '@/rules/position'
import { numberOr } from '@/rules/value'
import type { AiMoveRequest } from './ai-move-request'

/** Better than this, the engine doesn't let the game be drawn by repetition. */
const drawnBelow = 100

interface ChangeMoveOptions {
  getScore(position: string): Promise<unknown>
  trace(text: string): void
}

/**
 * What the engine is told about the move that would go on repeating. A hint that is only four digits heads for a draw: the
 * engine accepts it unless it stands better.
 */
export async function changeMoveText(
  { changeMove, reqIndex, scores, start, moves }: AiMoveRequest, { getScore, trace }: ChangeMoveOptions,
): Promise<string> {
  if (!changeMove) return ''
  if (changeMove.length !== 4) {
    trace(`changeMove foul-form out=${changeMove}`)
    return changeMove
  }
  const plies = Math.max(0, reqIndex - 3)
  const known = plies > 0 ? scores[plies - 1] : null
  let score = known
  if (score === null) {
    let failure = 'getScore-bad'
    const found = await getScore(formatPosition(moves.slice(0, plies).reduce(positionAfter, start))).catch(() => {
      failure = 'getScore-throw'
      return null
    })
    score = numberOr(found, null)
    if (score === null) {
      trace(`changeMove ${failure} out=${changeMove}|1`)
      return `${changeMove}|1`
    }
  }
  const own = sideAfter(start.side, plies) === 'red' ? -score : score
  const text = own > drawnBelow ? `${changeMove}|2` : ''
  const source = known === null ? 'getScore' : 'scores'
  trace(`changeMove cm=${changeMove} nodeIdx=${plies} src=${source} raw=${score} norm=${own} out=${text || 'accept-draw'}`)
  return text
}
