import type { RecordMove } from '@/core/protocol/records'
import { parseStep4 } from '@/rules/move-text'
import { maxNodeId, parseNodeNotes } from '@/rules/tree/build-tree'
import { badRequest } from '../core/refusal'
import type { ChessRecord, RecordTree } from './chess-record'

export type SavedTree = Pick<ChessRecord, 'fen' | 'line'> & Required<RecordTree>

/** Reads what the app writes of a game with variations; a move that hangs nowhere or is none is refused. */
export function readTree(fen: string, written: string, notes: string): SavedTree {
  const { byId, last } = linkedMoves(written)
  const line: string[] = []
  for (let move = last; move; move = byId[move.perid]) line.push(move.step)
  return {
    fen,
    line: line.reverse().join(''),
    tree: written,
    notes: parseNodeNotes(notes).filter(({ id, note }) => note && (id === 0 || byId[id])),
  }
}

export function movesOf({ line }: ChessRecord, { tree }: RecordTree = {}): RecordMove[] {
  if (tree !== undefined) return linkedMoves(tree).moves
  return (line.match(/.{4}/g) ?? []).map((step, ply) => ({ step, id: ply + 1, perid: ply, index: ply + 1 }))
}

interface LinkedMoves {
  moves: RecordMove[]
  byId: readonly (RecordMove | undefined)[]
  /** Of the longest line. */
  last: RecordMove | undefined
}

function linkedMoves(tree: string): LinkedMoves {
  const moves = writtenMoves(tree)
  const byId: (RecordMove | undefined)[] = []
  let last: RecordMove | undefined
  for (const move of moves) {
    const { step, id, perid } = move
    const before = perid === 0 ? 0 : byId[perid]?.index
    if (!(id > 0 && id <= maxNodeId) || byId[id] || before === undefined || !parseStep4(step)) throw badRequest('棋谱数据有误')
    // Apps count the index in different ways.
    move.index = before + 1
    byId[id] = move
    if (move.index > (last?.index ?? 0)) last = move
  }
  return { moves, byId, last }
}

/**
 * Four words for each move: its digits, its id, that of the move before, and its index. There may be 40,000 moves, and nobody
 * else is answered meanwhile: numbers are read where they stand.
 */
export function writtenMoves(tree: string): RecordMove[] {
  const moves: RecordMove[] = []
  let at = 0
  function toNextWord(): void {
    while (tree.charCodeAt(at) <= 32) at++
  }
  function number(): number {
    toNextWord()
    let value = at < tree.length ? 0 : NaN
    for (let code = tree.charCodeAt(at); code > 32; code = tree.charCodeAt(++at)) {
      value = code >= 48 && code <= 57 ? value * 10 + code - 48 : NaN
    }
    return value
  }
  for (toNextWord(); at < tree.length; toNextWord()) {
    const start = at
    while (tree.charCodeAt(at) > 32) at++
    moves.push({ step: tree.slice(start, at), id: number(), perid: number(), index: number() })
  }
  return moves
}
