import { pieceSide } from '../board'
import { parseFenBoard, writtenFirstSide } from '../fen'
import { parseMoveCoords, toDigitMove } from '../move-text'
import { deepestLineIds } from './branches'
import type { OffSign } from './path-fens'
import type { TreeNode } from './tree-node'

/** Who moved first: the piece of the first move knows better than the position text. */
export function detectOffSign(rootBoardPart: string, positionText: string, nodes: readonly TreeNode[]): OffSign {
  const firstId = deepestLineIds(nodes)[1]
  const origin = firstId === undefined ? null : parseMoveCoords(toDigitMove(nodes[firstId].step))?.from
  const mover = origin && pieceSide(parseFenBoard(rootBoardPart)[origin.y][origin.x])
  return (mover ?? writtenFirstSide(positionText)) === 'black' ? 1 : 0
}
