/*
 * Times two operations and prints the averages; the wished limits are not enforced. The first pass
 * asks for the targets of each piece of a middle game, the second merges one synthetic engine
 * reply per opening move into a single shared node.
 */
import { mergeEngineResult } from './analysis/engine-line'
import { parseFenBoard } from './fen'
import { legalMoves, legalTargets } from './legality'
import { startPosition } from './position'
import { createTreeNode } from './tree/tree-node'

const middleGame = 'r1bakab1r/9/1cn4c1/p1p1p3p/6p2/2P6/P3P1P1P/1C2C1N2/9/RNBAKAB1R'

/** Lines of an engine reply that share their first moves, as those of one search do. */
function engineReply(base: string[]) {
  const tails = [['h9g7'], ['h9g7', 'h0g2'], ['b9c7', 'h0g2', 'h9g7'], ['i9i8', 'h0g2', 'h9g7', 'i0h0']]
  return { type: 1, score: 12, result: tails.map((tail, i) => [14 + i, 12, [...base, ...tail]]) }
}

/** Wished for: the targets of a piece within 0.1 ms, an engine reply within 1 ms. */
export async function bench(print: (line: string) => void): Promise<void> {
  const board = parseFenBoard(middleGame)
  // Occupied points of both colours, 31 here, so 500 rounds make 15,500 calls. A run of 155 ms
  // would print 10.0 µs.
  const points = board.flatMap((row, y) => row.flatMap((cell, x) => (cell ? [{ x, y }] : [])))
  const rounds = 500
  const start = Date.now()
  for (let i = 0; i < rounds; i += 1) for (const point of points) legalTargets(board, point)
  const microseconds = ((Date.now() - start) * 1000) / (rounds * points.length)
  print(`rules: legal targets of a piece in a middle game in ${microseconds.toFixed(1)} µs`)

  const node = createTreeNode({ position: startPosition })
  const begun = Date.now()
  const openings = legalMoves(startPosition)
  for (const move of openings) {
    mergeEngineResult(node, engineReply([move]), { first: 'red', highEngine: false })
    // Reading the names inside the timed span counts their cost as well, and a nameless line stops
    // the run.
    for (const { lineStr } of node.computerDetail) if (!lineStr) throw new Error('a line without a name')
  }
  print(`rules: an engine reply taken and shown in ${((Date.now() - begun) / openings.length).toFixed(2)} ms`)
}
