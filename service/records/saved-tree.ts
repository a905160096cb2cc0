import type { RecordMove } from '@/core/protocol/records'
import { maxNodeId, parseNodeNotes } from '@/rules/tree/build-tree'
import { badRequest } from '../core/refusal'
import type { ChessRecord, RecordTree } from './chess-record'

export type SavedTree = Pick<ChessRecord, 'fen' | 'line'> & Required<RecordTree>

// There may be 40,000 moves, and nobody else is answered meanwhile: they are read where they stand, and only what is needed is made of them.

/** Reads what the app writes of a game with variations; a move that hangs nowhere or is none is refused. */
export function readTree(fen: string, written: string, notes: string): SavedTree {
  const links = new Links()
  readMoves(written, (at, id, perid) => links.add(at, id, perid))
  return {
    fen,
    line: links.longestLine(written),
    tree: written,
    notes: parseNodeNotes(notes).filter(({ id, note }) => note && (id === 0 || links.has(id))),
  }
}

export function movesOf({ line }: ChessRecord, { tree }: RecordTree = {}): RecordMove[] {
  if (tree === undefined) return (line.match(/.{4}/g) ?? []).map((step, ply) => ({ step, id: ply + 1, perid: ply, index: ply + 1 }))
  const moves: RecordMove[] = []
  const links = new Links()
  // Apps count the index in different ways.
  readMoves(tree, (at, id, perid) => moves.push({ step: stepAt(tree, at), id, perid, index: links.add(at, id, perid) }))
  return moves
}

/** Plies. Of a longer line lists know only so much: they show many records at once. */
const longestGame = 4000

/** How the moves of a tree hang together, by their ids. */
class Links {
  /** Where the digits of each stand. */
  private readonly places = new Uint32Array(maxNodeId + 1)
  private readonly perids = new Uint16Array(maxNodeId + 1)
  /** How many moves lead to each, and itself; 0 for none. */
  private readonly indexes = new Uint16Array(maxNodeId + 1)
  private last = 0

  has(id: number): boolean {
    return Boolean(this.indexes[id])
  }

  /** Answers the move's index. */
  add(at: number, id: number, perid: number): number {
    const isNew = id > 0 && id <= maxNodeId && !this.has(id)
    if (at < 0 || !isNew || !(perid === 0 || this.has(perid))) throw badRequest('棋谱数据有误')
    const index = this.indexes[perid]! + 1
    this.places[id] = at
    this.perids[id] = perid
    this.indexes[id] = index
    if (index > this.indexes[this.last]!) this.last = id
    return index
  }

  longestLine(tree: string): string {
    const line = Buffer.alloc(4 * Math.min(longestGame, this.indexes[this.last]!))
    for (let id = this.last; id > 0; id = this.perids[id]!) {
      const at = 4 * this.indexes[id]! - 4
      for (let digit = 0; digit < 4 && at < line.length; digit++) line[at + digit] = tree.charCodeAt(this.places[id]! + digit)
    }
    return line.toString('latin1')
  }
}

export function stepAt(tree: string, at: number): string {
  return tree.slice(at, at + 4)
}

const [zero, nine] = [48, 57]

/**
 * Four words for each move: its digits, its id, that of the move before, and its index. `take` hears where the digits stand;
 * -1 stands for whatever is none or missing.
 */
export function readMoves(tree: string, take: (at: number, id: number, perid: number) => void): void {
  const words = [-1, -1, -1, -1]
  let count = 0
  let start = -1
  let value = 0
  for (let place = 0; place <= tree.length; place++) {
    const code = place < tree.length ? tree.charCodeAt(place) : 0
    if (code > 32) {
      if (start < 0) {
        start = place
        value = 0
      }
      value = value >= 0 && code >= zero && code <= nine ? value * 10 + code - zero : -1
      continue
    }
    if (start >= 0) {
      const isStep = value >= 0 && place - start === 4 && tree.charCodeAt(start) < nine && tree.charCodeAt(start + 2) < nine
      words[count] = count > 0 ? value : isStep ? start : -1
      count++
      start = -1
    }
    if (count < 4 && (count === 0 || place < tree.length)) continue
    take(words[0]!, words[1]!, words[2]!)
    words.fill(-1)
    count = 0
  }
}
