import { pieceSide } from '../board'
import { parseMoveCoords, toDigitMove } from '../move-text'
import { positionAfter, type Position } from '../position'
import { deepestLineIds, subtreeIds } from './branches'
import type { TreeNode } from './tree-node'

/** Gives each node its position. Who begins is seen by the piece of the first move: a record's own word for it may be wrong. */
export function placeNodes(nodes: readonly TreeNode[], start: Position): void {
  const [rootId, ...ids] = subtreeIds(nodes, 0)
  const origin = parseMoveCoords(toDigitMove(nodes[deepestLineIds(nodes)[1]]?.step))?.from
  const mover = origin && pieceSide(start.board[origin.y][origin.x])
  nodes[rootId].position = { board: start.board, side: mover ?? start.side }
  for (const id of ids) nodes[id].position = positionAfter(nodes[nodes[id].pater].position, toDigitMove(nodes[id].step))
}
