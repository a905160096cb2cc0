/*
 * Checks the comparison of a played move with the engine's, and the exercises built from faults.
 * Trees come from plain moves and scores, then nodes are given engine hints by hand. A score at
 * index i belongs to the position after i moves, so there is one score more than moves.
 */
import { expect, it } from 'vitest'
import { startPosition } from '../position'
import { buildLinearTree } from '../tree/build-tree'
import type { TreeNode } from '../tree/tree-node'
import { compareMoveAt } from './move-compare'
import type { EngineLine } from './node-details'
import { buildRetryLists } from './retry-item'

const engineLine = (score: number, ...steps: string[]): EngineLine => ({ depth: 9, score, scoreDisplay: `${score}`, steps, lineStr: '' })

/** The moves of a game with the scores of its positions. */
function lineOf(moves: string[], scores: number[]): TreeNode[] {
  return buildLinearTree(moves, startPosition, scores)
}

it('sets a move beside the engine’s, unless they are the same or nobody knows', () => {
  const line = lineOf(['h2e2', 'i9i8', 'h0g2'], [30, 35, 150, 20])
  const [start, afterFirst, afterSecond] = line
  // The hint is in digits while the game was entered as h2e2; both name the same move, which makes
  // move 1 correct.
  Object.assign(start, { tipsStep: ['7747'] })
  Object.assign(afterFirst, { tipsStep: ['h9g7', 'h0g2'], computerDetail: [engineLine(31, 'h9g7', 'h0g2')] })
  Object.assign(afterSecond, { computerDetail: [engineLine(150, 'h0g2')] })

  expect([compareMoveAt(line, 0), compareMoveAt(line, 4)]).toEqual([null, null])
  expect(compareMoveAt(line, 1)).toMatchObject({ redundant: true, ai: null, hold: 'red', actual: { moveCn: '炮二平五', grade: { grade: '' } } })
  // Black's move takes the score from 35 to 150 as red sees it, a loss of 115 and so "中". The
  // engine's move keeps the 35 of the position before.
  expect(compareMoveAt(line, 2)).toMatchObject({
    redundant: false,
    hold: 'black',
    actual: { moveCn: '车９进１', score: 150, grade: { grade: '中' }, line: { from: line[2].position, steps: ['h0g2'] } },
    ai: { moveCn: '马８进７', score: 35, line: { from: line[1].position, steps: ['h9g7', 'h0g2'] } },
  })
  // The position before has an engine line but no tipsStep, so no engine move is offered, although
  // the move lost 130.
  expect(compareMoveAt(line, 3)).toMatchObject({ redundant: false, ai: null })
  // A closer look has found more in the move that was played.
  const closer = lineOf(['h2e2', 'i9i8'], [30, 35, 20])
  Object.assign(closer[1]!, { tipsStep: ['h9g7'] })
  // Black gains when the score falls: 20 is better than the expected 35, so a different move is
  // still redundant.
  expect(compareMoveAt(closer, 2)).toMatchObject({ redundant: true, ai: null, actual: { score: 20 } })
  afterFirst.isKjk = true
  expect(compareMoveAt(line, 1)).toMatchObject({ redundant: true, actual: { grade: { grade: '官' } } })
})

it('makes an exercise of each fault, missed kills last', () => {
  const line = lineOf(['h2e2', 'i9i8', 'h0g2'], [29_950, 35, 500, 20])
  line[1].tipsStep = ['h9g7']
  const { red, black } = buildRetryLists(line, [{ id: 0, type: 1 }, { id: 1, type: 4 }, { id: 2, type: 3 }])
  // Move 0 drops from 29950 to 35, a missed mate; move 2 loses 480, a mistake. Mistakes come
  // first, whatever the order of the game.
  expect(red.map(({ id, grade }) => [id, grade?.grade])).toEqual([[2, '错'], [0, '漏']])
  expect(black).toMatchObject([{ id: 1, side: 'black', move: '车９进１', step: 'i9i8', score: 35, correctStep: 'h9g7', position: line[1].position }])
})
