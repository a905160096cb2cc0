import { words } from '@/core/protocol/words'
import type { MoveAction } from '@/rules/judge/foul'
import type { GameJudge } from '../engine/game-judge'

const mateBits = 3
const stalemateBit = 1
const captureBit = 8
const actionBits: Record<MoveAction, number> = { jiang: 2, sha: 4, zhuo: 16, xian: 0 }

/** What a judged move does, in the bits of its push; `ending` is the reason for which it ends the game. */
export function moveAction({ lastMove }: GameJudge, ending = ''): number {
  if (ending === words.mate) return mateBits
  if (ending === words.stalemate) return stalemateBit
  return lastMove ? actionBits[lastMove.action] | (lastMove.isCapture ? captureBit : 0) : 0
}
