/*
 * Checks how engine rows of uneven shape become sorted lines, how their moves are named, and how
 * replies are merged into a tree node.
 */
import { describe, expect, it } from 'vitest'
import { startPosition } from '../position'
import { createTreeNode } from '../tree/tree-node'
import { mergeEngineResult, movesToChineseLine, parseEngineLines } from './engine-line'

const moves = 'h2e2 h9g7'

describe('parseEngineLines', () => {
  it.each([
    ['depth, score and moves', {}, [20, -35, moves], 20, -35, moves],
    ['a move alone', { depth: 18, score: 12 }, ['h2e2'], 18, 12, 'h2e2'],
    ['a depth out of range', { depth: 9 }, [600, 7, ['h2e2', ' ', 'h9g7']], 9, 7, moves],
    ['a score in another place', {}, [20, 'h2e2', '1234', 15], 20, 15, 'h2e2'],
    ['no moves', { bestMove: ' b2e2 ' }, [20, 15], 20, 15, 'b2e2'],
    ['no score', {}, [20, 'h2e2'], 20, null, 'h2e2'],
  ])('reads a row with %s', (_, reply, row, depth, score, steps) => {
    // The row comes first and the reply fills the gaps. A depth of 600 is out of range, so the
    // reply's 9 is used; '1234' is passed over as a move, which leaves 15 as the score.
    const [line] = parseEngineLines({ ...reply, result: [row] }, startPosition, 'red')
    expect(line).toMatchObject({ depth, score, scoreDisplay: String(score ?? '—'), steps: steps.split(' ') })
  })

  it('skips rows without a depth, sorts the rest and turns the scores to red', () => {
    const result = [[0, 15, 'h2e2'], [8, -35, moves], [], 'x', [12, 4, 'h2e2']]
    // Black began this game, so every score changes its sign.
    const lines = parseEngineLines({ result }, startPosition, 'black')
    expect(lines.map(({ depth, score, lineStr }) => [depth, score, lineStr])).toEqual([
      [12, -4, '炮二平五'], [8, 35, '炮二平五 马８进７'],
    ])
    expect(parseEngineLines({ result: 'checkmate' }, startPosition, 'red')).toEqual([])
  })
})

it('names the moves of a line as far as it can', () => {
  // No piece stands on e5, so that move keeps its digits; '??' is no move and leaves the position
  // as it was.
  expect(movesToChineseLine(['7747', 'e5e6', '??', 'h9g7'], startPosition)).toBe('炮二平五 4443 ?? 马８进７')
})

it('merges the partial replies of a high engine by depth', () => {
  const node = createTreeNode({ position: startPosition })
  const merge = (result: unknown, score: number | null, highEngine = true) =>
    mergeEngineResult(node, { result, score }, { first: 'red', highEngine })
  const long = `${moves} h0g2`
  expect(merge([[20, 5, long]], 5)).toBe(true)
  // At depth 20 the longer stored line wins over the newer, shorter one. Without a reply score the
  // node keeps its 5 and reports no change.
  expect(merge([[20, 6, moves], [22, 7, 'b2e2']], null)).toBe(false)
  expect(node.computerDetail.map(({ depth, steps }) => `${depth} ${steps.join(' ')}`)).toEqual(['22 b2e2', `20 ${long}`])
  expect([node.tipsStep, node.score]).toEqual([['b2e2'], 5])
  expect(merge('stalemate', 5)).toBe(false)
  // Without `highEngine` the new lines replace all stored ones, deeper ones included.
  merge([[8, 1, moves]], 1, false)
  expect([node.computerDetail.length, node.tipsStep, node.score]).toEqual([1, ['h2e2', 'h9g7'], 1])
})
