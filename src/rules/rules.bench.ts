import { parseFenBoard } from './fen'
import { legalTargets } from './legality'

const middleGame = 'r1bakab1r/9/1cn4c1/p1p1p3p/6p2/2P6/P3P1P1P/1C2C1N2/9/RNBAKAB1R'

/** Wished for: the targets of a piece within 0.1 ms. */
export async function bench(print: (line: string) => void): Promise<void> {
  const board = parseFenBoard(middleGame)
  const points = board.flatMap((row, y) => row.flatMap((cell, x) => (cell ? [{ x, y }] : [])))
  const rounds = 500
  const start = Date.now()
  for (let i = 0; i < rounds; i += 1) for (const point of points) legalTargets(board, point)
  const microseconds = ((Date.now() - start) * 1000) / (rounds * points.length)
  print(`rules: legal targets of a piece in a middle game in ${microseconds.toFixed(1)} µs`)
}
