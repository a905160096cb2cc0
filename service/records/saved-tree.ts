import type { RecordMove } from '@/core/protocol/rows'
import { boardPartOf } from '@/rules/fen'
import { parseStep4 } from '@/rules/move-text'
import { deepestLineIds, subtreeIds } from '@/rules/tree/branches'
import { buildLinearTree, buildTreeFromServerMoves, parseNodeNotes } from '@/rules/tree/build-tree'
import { serializeTreeMoves } from '@/rules/tree/save-payload'
import { badRequest } from '../core/refusal'
import type { ChessRecord } from './chess-record'

export type SavedTree = Required<Pick<ChessRecord, 'fen' | 'line' | 'tree' | 'notes'>>

/** Reads what the app writes of a game with variations; a move that hangs nowhere or is none is refused. */
export function readTree(fen: string, moves: string, notes: string): SavedTree {
  const { nodes } = buildTreeFromServerMoves(moves, parseNodeNotes(notes), boardPartOf(fen))
  const kept = subtreeIds(nodes, 0).flatMap((id) => (id > 0 ? nodes[id]! : []))
  const written = moves.split(/\s+/).filter(Boolean).length
  if (written !== 4 * kept.length || !kept.every(({ step }) => parseStep4(step))) throw badRequest('棋谱数据有误')
  return {
    fen,
    line: deepestLineIds(nodes).slice(1).map((id) => nodes[id]!.step).join(''),
    tree: serializeTreeMoves(nodes),
    notes: nodes.filter(({ note }) => note).map(({ id, note }) => ({ id, note })),
  }
}

export function movesOf({ fen, line, tree }: ChessRecord): RecordMove[] {
  const { nodes } = tree === undefined ? buildLinearTree(line.match(/.{4}/g) ?? [], fen) : buildTreeFromServerMoves(tree, [], fen)
  return nodes.flatMap(({ id, step, pater, indexOnBranch }) => (step ? { step, id, perid: pater, index: indexOnBranch } : []))
}
