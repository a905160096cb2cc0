import { pieceSide, type Board } from '../board'

/** What a lost point costs in each phase of a reviewed game; the server may send other numbers. */
export const reviewPhaseParams = {
  /** Opening, middle game and ending: a loss above S costs its logarithm to the base `log`. */
  BK: { S: 50, log: 2 },
  BZ: { S: 100, log: 100 },
  BC: { S: 100, log: 100 },
  /** Losses that count as a missed mate and as a mistake. */
  BS: { S: 29_000 },
  SW: { S: 200 },
  /** The ending begins when both sides have less material than this. */
  isCJ: 15,
}

const majorPieces: Record<string, number | undefined> = { r: 9, n: 4.5, c: 4.5 }

export function majorPieceMaterial(board: Board): { red: number; black: number } {
  const material = { red: 0, black: 0 }
  for (const letter of board.flat()) {
    const side = pieceSide(letter)
    if (side) material[side] += majorPieces[letter.toLowerCase()] ?? 0
  }
  return material
}
