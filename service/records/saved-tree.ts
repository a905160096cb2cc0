import type { RecordMove } from '@/core/protocol/records'
import { parseStep4 } from '@/rules/move-text'
import { maxNodeId, parseNodeNotes } from '@/rules/tree/build-tree'
import { badRequest } from '../core/refusal'
import type { ChessRecord } from './chess-record'

export type SavedTree = Required<Pick<ChessRecord, 'fen' | 'line' | 'tree' | 'notes'>>

/** Reads what the app writes of a game with variations; a move that hangs nowhere or is none is refused. */
export function readTree(fen: string, written: string, notes: string): SavedTree {
  const moves = new Map<number, RecordMove>()
  let last: RecordMove | undefined
  for (const move of writtenMoves(written)) {
    const { step, id, perid } = move
    const before = perid === 0 ? 0 : moves.get(perid)?.index
    const isNew = Number.isInteger(id) && id > 0 && id <= maxNodeId && !moves.has(id)
    if (!isNew || before === undefined || !parseStep4(step)) throw badRequest('棋谱数据有误')
    // Apps count the index in different ways.
    move.index = before + 1
    moves.set(id, move)
    if (move.index > (last?.index ?? 0)) last = move
  }
  const line: string[] = []
  for (let move = last; move; move = moves.get(move.perid)) line.push(move.step)
  return {
    fen,
    line: line.reverse().join(''),
    tree: [...moves.values()].map(({ step, id, perid, index }) => `${step} ${id} ${perid} ${index}`).join(' '),
    notes: parseNodeNotes(notes).filter(({ id, note }) => note && (id === 0 || moves.has(id))),
  }
}

export function movesOf({ line, tree }: ChessRecord): RecordMove[] {
  if (tree !== undefined) return writtenMoves(tree)
  return (line.match(/.{4}/g) ?? []).map((step, ply) => ({ step, id: ply + 1, perid: ply, index: ply + 1 }))
}

/** Four words for each move: its digits, its id, that of the move before, and its index. */
export function writtenMoves(tree: string): RecordMove[] {
  const words = tree.split(/\s+/).filter(Boolean)
  const moves: RecordMove[] = []
  for (let at = 0; at < words.length; at += 4) {
    moves.push({ step: words[at] ?? '', id: Number(words[at + 1]), perid: Number(words[at + 2]), index: Number(words[at + 3]) })
  }
  return moves
}
