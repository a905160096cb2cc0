import { inPalace, offsetSquare, onOwnHalf, rankOf, fileOf, squareCount } from './squares'

// Every table holds `stride` entries for each square (black's rows follow red's where sides differ):
// single squares or pairs, ended by -1.
export const stride = 17

const orthogonals = [[1, 0], [-1, 0], [0, 1], [0, -1]] as const
const diagonals = [[1, 1], [1, -1], [-1, 1], [-1, -1]] as const
const horseJumps = [
  [1, 2, 0, 1], [-1, 2, 0, 1], [1, -2, 0, -1], [-1, -2, 0, -1],
  [2, 1, 1, 0], [2, -1, 1, 0], [-2, 1, -1, 0], [-2, -1, -1, 0],
] as const

function tableOf(sides: number, entries: (square: number, side: number) => number[]): Int8Array {
  const table = new Int8Array(sides * squareCount * stride).fill(-1)
  for (let row = 0; row < sides * squareCount; row++) {
    table.set(entries(row % squareCount, Math.floor(row / squareCount)), row * stride)
  }
  return table
}

/** Pairs of leg and target. */
export const horseTargets = tableOf(1, (square) =>
  horseJumps.flatMap(([files, ranks, legFiles, legRanks]) => {
    const target = offsetSquare(square, files, ranks)
    return target < 0 ? [] : [offsetSquare(square, legFiles, legRanks), target]
  }))

/** Pairs of leg and origin: from where a horse jumps to the square. */
export const horseOrigins = tableOf(1, (square) =>
  horseJumps.flatMap(([files, ranks, legFiles, legRanks]) => {
    const origin = offsetSquare(square, -files, -ranks)
    return origin < 0 ? [] : [offsetSquare(origin, legFiles, legRanks), origin]
  }))

/** Pairs of eye and target, by side. */
export const elephantTargets = tableOf(2, (square, side) =>
  diagonals.flatMap(([files, ranks]) => {
    const target = offsetSquare(square, 2 * files, 2 * ranks)
    return target < 0 || !onOwnHalf(target, side) ? [] : [offsetSquare(square, files, ranks), target]
  }))

/** Pairs of eye and origin, by side. */
export const elephantOrigins = tableOf(2, (square, side) =>
  diagonals.flatMap(([files, ranks]) => {
    const origin = offsetSquare(square, -2 * files, -2 * ranks)
    return origin < 0 || !onOwnHalf(square, side) ? [] : [offsetSquare(square, -files, -ranks), origin]
  }))

export const advisorTargets = tableOf(2, (square, side) =>
  diagonals
    .map(([files, ranks]) => offsetSquare(square, files, ranks))
    .filter((target) => target >= 0 && inPalace(target, side)))

export const advisorOrigins = tableOf(2, (square, side) =>
  diagonals
    .map(([files, ranks]) => offsetSquare(square, -files, -ranks))
    .filter((origin) => origin >= 0 && inPalace(origin, side) && inPalace(square, side)))

export const generalTargets = tableOf(2, (square, side) =>
  orthogonals
    .map(([files, ranks]) => offsetSquare(square, files, ranks))
    .filter((target) => target >= 0 && inPalace(target, side)))

export const pawnTargets = tableOf(2, (square, side) => {
  const forward = offsetSquare(square, 0, side === 0 ? 1 : -1)
  const sideways = onOwnHalf(square, side) ? [] : [offsetSquare(square, 1, 0), offsetSquare(square, -1, 0)]
  return [forward, ...sideways].filter((target) => target >= 0)
})

export const pawnOrigins = tableOf(2, (square, side) => {
  const behind = offsetSquare(square, 0, side === 0 ? -1 : 1)
  const beside = onOwnHalf(square, side) ? [] : [offsetSquare(square, -1, 0), offsetSquare(square, 1, 0)]
  return [behind, ...beside].filter((origin) => origin >= 0)
})

export const palaceOf = Uint8Array.from({ length: 2 * squareCount }, (_, row) =>
  inPalace(row % squareCount, Math.floor(row / squareCount)) ? 1 : 0)

export const squareFiles = Uint8Array.from({ length: squareCount }, (_, square) => fileOf(square))
export const squareRanks = Uint8Array.from({ length: squareCount }, (_, square) => rankOf(square))

/** Stands in a line stop where the line ends without a piece. */
export const noStop = 15

/**
 * The pieces that a line of up to ten points shows to one of its points, by (point << 10 | occupied points):
 * four bits each for the first and second above, then the first and second below.
 */
export const lineStops = Uint16Array.from({ length: 10 << 10 }, (_, index) => {
  const point = index >> 10
  const seen = (step: number): number[] => {
    const found: number[] = []
    for (let at = point + step; at >= 0 && at < 10 && found.length < 2; at += step) {
      if (index & (1 << at)) found.push(at)
    }
    return found
  }
  const [up = noStop, up2 = noStop] = seen(1)
  const [down = noStop, down2 = noStop] = seen(-1)
  return up | (up2 << 4) | (down << 8) | (down2 << 12)
})

// How a square lies to a general's.
export const onLine = 1
export const onDiagonal = 2
export const onHorseJump = 4

/** By general's square × 90 + square; 0 where no piece can attack the general or stand in an attacker's way. */
export const lieToGeneral = Uint8Array.from({ length: squareCount * squareCount }, (_, index) => {
  const from = Math.floor(index / squareCount)
  const to = index % squareCount
  const files = Math.abs(fileOf(from) - fileOf(to))
  const ranks = Math.abs(rankOf(from) - rankOf(to))
  if (files === 0 || ranks === 0) return onLine
  if (files === 1 && ranks === 1) return onDiagonal
  return files + ranks === 3 ? onHorseJump : 0
})
