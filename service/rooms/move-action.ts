import { words } from '@/core/protocol/words'
import type { GameJudge } from '../engine/game-judge'

const mateBits = 3
const stalemateBit = 1
const checkBit = 2
const captureBit = 8

/** What a judged move does, in the bits of its push; `ending` is the reason for which it ends the game. */
export function moveAction({ lastMove }: GameJudge, ending = ''): number {
  if (ending === words.mate) return mateBits
  if (ending === words.stalemate) return stalemateBit
  return (lastMove?.isCheck ? checkBit : 0) | (lastMove?.isCapture ? captureBit : 0)
}
