/*
 * Runs the generator's searches and the separate row proof on the same positions and expects them
 * to agree, then checks that trimming strips a puzzle without changing its mate.
 */
import { expect, it } from 'vitest'
import { JudgeBoard } from '../../src/rules/judge/judge-board'
import { CheckChain } from '../../src/rules/endings/check-chain'
import { formatPosition, parsePosition } from '../../src/rules/position'
import { RowProof } from './row-proof'
import { PuzzleSolver } from './puzzle-solver'
import { Random } from './random'
import { trimPuzzle } from './trimming'
import { WinSearch } from './win-search'

// After the name and position come the shortest mate by checks alone and the shortest win by any
// moves.
it.each([
  ['a puzzle', '7R1/8N/3ak4/9/6N2/9/8r/9/3K5/9 w', 6, 6],
  ['a quiet move is faster', '9/9/5k3/6R1R/9/5n3/9/9/5K3/9 w', 3, 2],
  ['stalemate is faster', '3k5/9/3N5/7R1/9/9/9/9/9/4K4 w', 2, 1],
  ['black can only give perpetual check', '9/9/5k3/2N6/9/R8/9/5r3/4K4/9 w', 5, 4],
])('generator and proof agree: %s', (_, position, byChecks, shortest) => {
  const board = new JudgeBoard(parsePosition(position))
  const wins = new WinSearch()
  expect(new CheckChain().shortest(board, 12)).toBe(byChecks)
  expect([wins.canWin(board, shortest - 1), wins.canWin(board, shortest)]).toEqual([false, true])
  // The searches play on this very board, so it must come back unchanged.
  expect(formatPosition(board.position())).toBe(position)
  const proof = new RowProof()
  // The proof tries just one move less than the mate, so its message names that length.
  expect(proof.faultOf(position, byChecks)).toBe(shortest < byChecks ? `won in ${byChecks - 1}` : null)
  expect(proof.faultOf(position, byChecks - 1)).toContain('no mate by checks')
})

it('trims a puzzle to what it needs', () => {
  // Four pieces are to go: red's cannon and pawn, black's cannon and the chariot on the bottom
  // row. The fixed seed makes the run repeatable.
  const position = '7R1/2C5N/3ak4/7P1/6N2/9/8r/1c7/3K5/2r6 w'
  const puzzle = { position, mate: 6, source: 'attack', family: position } as const
  expect(trimPuzzle(new PuzzleSolver(), puzzle, new Random(3))).toMatchObject({
    position: '7R1/8N/3ak4/9/6N2/9/8r/9/3K5/9 w', mate: 6, keys: ['h9h7'], quietKeys: 0, captures: false,
  })
})
