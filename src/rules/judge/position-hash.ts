import { squareCount } from './squares'

/** Two random numbers for each piece on each square, at 2 × (piece × 90 + square); none for an empty square. */
export const pieceHashes = new Int32Array(2 * 16 * squareCount)

let state = 0x2545f491
function nextRandom(): number {
  state ^= state << 13
  state ^= state >>> 17
  state ^= state << 5
  return Math.imul(state, 0x9e3779b1) ^ (state >>> 15)
}

for (let index = 2 * squareCount; index < pieceHashes.length; index++) pieceHashes[index] = nextRandom()

export const blackToMoveHash = [nextRandom(), nextRandom()] as const
