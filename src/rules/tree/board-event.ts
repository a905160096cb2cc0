import { isSideInCheck } from '../legality'
import { parseFenBoard } from '../fen'
import { normalizeIccsMove, parseIccsMove } from '../move-text'
import { sideToMoveAt, type OffSign } from './path-fens'
import type { TreeNode } from './tree-node'

/** What the board view must do after the tree has changed. */
export type BoardEvent = ReplaceBoardEvent | MoveBoardEvent

export interface ReplaceBoardEvent {
  kind: 'replace'
  fen: string
  /** The move that led to the position. */
  last?: string
}

export interface MoveBoardEvent {
  kind: 'move'
  iccs: string
  captured: boolean
  checked: boolean
}

export function replaceBoardEvent(fen: string, stepIndex: number, node: TreeNode | null | undefined): ReplaceBoardEvent {
  const last = stepIndex > 0 ? normalizeIccsMove(node?.step) : ''
  return { kind: 'replace', fen, ...(last && { last }) }
}

/** `stepIndex` is that of the position after the move. */
export function moveBoardEvent(
  iccs: string, fenBefore: string, fenAfter: string, stepIndex: number, offSign: OffSign,
): MoveBoardEvent {
  const target = parseIccsMove(iccs)?.to
  return {
    kind: 'move',
    iccs,
    captured: !!target && parseFenBoard(fenBefore)[target.y][target.x] !== '',
    checked: isSideInCheck(parseFenBoard(fenAfter), sideToMoveAt(stepIndex, offSign)),
  }
}
