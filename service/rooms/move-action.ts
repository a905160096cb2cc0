import { words } from '@/core/protocol/words'
import type { MoveAction } from '@/rules/judge/foul'
import { packMoveText } from '@/rules/judge/packed-move'
import { RepetitionKernel } from '@/rules/judge/repetition-kernel'
import type { Position } from '@/rules/position'

const mateBits = 3
const stalemateBit = 1
const captureBit = 8
/** It needs more time to be made than to answer. */
const kernel = new RepetitionKernel()
const actionBits: Record<MoveAction, number> = { jiang: 2, sha: 4, zhuo: 16, xian: 0 }

/** What a move does, in the bits of its push; `ending` is the reason for which it ends the game. */
export function moveAction(before: Position, move: string, ending = ''): number {
  if (ending === words.mate) return mateBits
  if (ending === words.stalemate) return stalemateBit
  kernel.reset(before)
  const { ply, capture } = kernel.push(packMoveText(move))
  return actionBits[kernel.actionOf(ply)] | (capture ? captureBit : 0)
}
