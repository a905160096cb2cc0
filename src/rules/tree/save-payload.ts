import { parseStep4, toDigitMove } from '../move-text'
import { formatPosition, type Position } from '../position'
import type { TreeNode } from './tree-node'

export interface SaveChessPayload {
  moves: string
  source: string
  fen: string
  newnotes: string
  chessid: string | number
}

export interface SavedTree {
  nodes: readonly TreeNode[]
  start: Position
  source?: string
  chessid?: string | number
}

/** What `buildTreeFromServerMoves` reads. Stored records count a node's depth from 0. */
export function serializeTreeMoves(nodes: readonly TreeNode[]): string {
  return nodes
    .filter((node) => node.id > 0 && !node.deleted && parseStep4(toDigitMove(node.step)))
    .map((node) => ` ${toDigitMove(node.step)} ${node.id} ${node.pater} ${node.indexOnBranch - 1}`)
    .join('')
}

export function serializeTreeNotes(nodes: readonly TreeNode[]): string {
  return JSON.stringify(nodes.filter((node) => node.note && !node.deleted).map(({ id, note }) => ({ id, note })))
}

export function buildSaveChessPayload({ nodes, start, source, chessid }: SavedTree): SaveChessPayload {
  return {
    moves: serializeTreeMoves(nodes),
    source: source || 'create',
    fen: formatPosition(start),
    newnotes: serializeTreeNotes(nodes),
    chessid: chessid || '',
  }
}
