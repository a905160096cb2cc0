/*
 * Checks how boards are worked out along a path and how the side to move follows from the number
 * of plies and the first mover.
 */
import { expect, it } from 'vitest'
import { startBoardFen } from '../fen'
import { buildLinearTree } from './build-tree'
import { applyStepToFen, buildPathFens, fenWithSideToMove, sideToMoveAt } from './path-fens'

const afterCannon = startBoardFen.replace('1C5C1', '1C2C4')

it('works out the positions of a path and keeps them in its nodes', () => {
  const { nodes } = buildLinearTree(['h2e2', 'nonsense'], '')
  // The unreadable step of node 2 and the absent node 9 both repeat the last board, so the result
  // is as long as the path.
  expect(buildPathFens(nodes, [0, 1, 2, 9], `${startBoardFen} w`)).toEqual([startBoardFen, afterCannon, afterCannon, afterCannon])
  expect(nodes.map(({ currentFen }) => currentFen)).toEqual([startBoardFen, afterCannon, afterCannon])
  expect(applyStepToFen(startBoardFen, '')).toBe(startBoardFen)
})

it('knows who is to move', () => {
  expect([sideToMoveAt(0, 0), sideToMoveAt(1, 0), sideToMoveAt(0, 1), sideToMoveAt(1, 1)]).toEqual(['red', 'black', 'black', 'red'])
  expect(fenWithSideToMove(`${startBoardFen} w`, 1, 0)).toBe(`${startBoardFen} b`)
  // A blank text stays empty instead of becoming a lone side letter.
  expect(fenWithSideToMove(' ', 1, 0)).toBe('')
})
