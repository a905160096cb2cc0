import type { Side } from '../board'
import { boardPartOf, formatFenBoard, parseFenBoard, sideLetter } from '../fen'
import { toDigitMove, type MoveInput } from '../move-text'
import { applyMoveToBoard, applyMoveToFen } from '../play-move'
import type { TreeNode } from './tree-node'

/** 1 when black made the first move of the tree, else 0. */
export type OffSign = 0 | 1

export function applyStepToFen(positionText: string, step: MoveInput): string {
  return applyMoveToFen(positionText, toDigitMove(step))
}

/** The board part at every node of a path; nodes that had none get theirs. */
export function buildPathFens(nodes: readonly TreeNode[], path: readonly number[], rootPosition: string): string[] {
  const board = parseFenBoard(rootPosition)
  let fen = boardPartOf(rootPosition)
  return path.map((id, i) => {
    const node = nodes[id]
    if (i > 0 && node && applyMoveToBoard(board, toDigitMove(node.step))) fen = formatFenBoard(board)
    if (node && !node.currentFen) node.currentFen = fen
    return fen
  })
}

export function sideToMoveAt(plies: number, offSign: OffSign): Side {
  return plies % 2 === offSign ? 'red' : 'black'
}

export function fenWithSideToMove(positionText: string, plies: number, offSign: OffSign): string {
  const boardPart = boardPartOf(positionText)
  return boardPart && `${boardPart} ${sideLetter(sideToMoveAt(plies, offSign))}`
}
