/*
 * Turns a tree into the body that saves it: moves and notes become texts, and the start becomes a
 * FEN with its side. Both texts leave out deleted nodes but keep the ids, so parents and notes
 * still point to the right node.
 */
import type { SaveChessBody } from '@/core/protocol/records'
import { parseStep4, toDigitMove } from '../move-text'
import { formatPosition, type Position } from '../position'
import type { TreeNode } from './tree-node'

export type SaveChessPayload = Pick<SaveChessBody, 'moves' | 'source' | 'fen' | 'newnotes' | 'chessid'>

export interface SavedTree {
  nodes: readonly TreeNode[]
  start: Position
  source?: SaveChessBody['source']
  chessid?: string | number
}

/** What `buildTreeFromServerMoves` reads. Stored records count a node's depth from 0. */
export function serializeTreeMoves(nodes: readonly TreeNode[]): string {
  // The root has no move and is skipped. A first move h2e2 gives " 7747 1 0 0", its depth being 1
  // - 1; each entry brings its own leading space.
  return nodes
    .filter((node) => node.id > 0 && !node.deleted && parseStep4(toDigitMove(node.step)))
    .map((node) => ` ${toDigitMove(node.step)} ${node.id} ${node.pater} ${node.indexOnBranch - 1}`)
    .join('')
}

export function serializeTreeNotes(nodes: readonly TreeNode[]): string {
  // Unlike the moves, the root counts here, so a note on the start position is saved.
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
