import { isPlainObject, parseJsonText, textOf } from '@/core/json'
import { parseStart, type Position } from '../position'
import { numberOr } from '../value'
import { placeNodes } from './place-nodes'
import { createTreeNode, type TreeNode } from './tree-node'

export interface NodeNote {
  id: number
  note: string
}

interface SavedMove {
  step: string
  id: number
  pater: number
}

/** Records come from other users: a higher id would make the list of nodes as long as it says. */
export const maxNodeId = 40_000

/** Reads the moves of a record: a list of records, or the text that `serializeTreeMoves` writes. */
export function buildTreeFromServerMoves(moves: unknown, notes: readonly NodeNote[], start: Position): TreeNode[] {
  const linked = new Map([[0, createTreeNode({ position: start })]])
  let lastId = 0
  for (const { step, id, pater } of latestOfEachId(readSavedMoves(moves))) {
    const parent = linked.get(pater)
    parent?.child.push(id)
    linked.set(id, createTreeNode({ id, pater, step, position: start, indexOnBranch: parent ? parent.indexOnBranch + 1 : 0 }))
    lastId = Math.max(lastId, id)
  }
  for (const { id, note } of notes) {
    const node = linked.get(id)
    if (node) node.note = note
  }
  const nodes = Array.from({ length: lastId + 1 }, (_, id) => linked.get(id) ?? createTreeNode({ id, position: start }))
  placeNodes(nodes, start)
  return nodes
}

/** A repeated id stands where it came last, so that no node hangs under two parents. */
function latestOfEachId(moves: SavedMove[]): Iterable<SavedMove> {
  const latest = new Map<number, SavedMove>()
  for (const move of moves) {
    latest.delete(move.id)
    latest.set(move.id, move)
  }
  return latest.values()
}

function readSavedMoves(moves: unknown): SavedMove[] {
  if (Array.isArray(moves)) {
    return moves.flatMap((move) =>
      isPlainObject(move) ? savedMove(move.step, move.id, move.perid ?? move.pater) : [])
  }
  const words = typeof moves === 'string' ? moves.trim().split(/\s+/) : []
  const saved: SavedMove[] = []
  for (let i = 0; i + 4 <= words.length; i += 4) saved.push(...savedMove(words[i], words[i + 1], words[i + 2]))
  return saved
}

function savedMove(step: unknown, id: unknown, pater: unknown): SavedMove[] {
  const text = typeof step === 'string' || typeof step === 'number' ? String(step) : ''
  const node = numberOr(id, 0)
  const parent = numberOr(pater, null)
  if (!text || parent === null || !Number.isInteger(node) || node < 1 || node > maxNodeId) return []
  return [{ step: text, id: node, pater: Math.max(0, parent) }]
}

/** A game as the service keeps it: what `buildSaveChessPayload` writes. */
export function readSavedTree({ fen, moves, notes }: { fen: unknown; moves: unknown; notes: unknown }): TreeNode[] {
  return buildTreeFromServerMoves(moves, parseNodeNotes(notes), parseStart(textOf(fen)))
}

/** A game without variations; `scores` begins with that of the root. */
export function buildLinearTree(
  moves: readonly string[], start: Position, scores: readonly (number | null | undefined)[] = [],
): TreeNode[] {
  const nodes = ['', ...moves].map((step, id) => {
    const node = createTreeNode({ id, pater: id - 1, step, position: start, indexOnBranch: id })
    node.score = numberOr(scores[id], null)
    if (id < moves.length) node.child.push(id + 1)
    return node
  })
  placeNodes(nodes, start)
  return nodes
}

/** Notes arrive as a list, as a record by node id, or as the JSON text of either. */
export function parseNodeNotes(notes: unknown): NodeNote[] {
  const value = parseJsonText(notes)
  const pairs: [id: unknown, note: unknown][] = Array.isArray(value)
    ? value.filter(isPlainObject).map(({ id, note }) => [id, note])
    : isPlainObject(value) ? Object.entries(value) : []
  return pairs.flatMap(([key, note]) => {
    const id = numberOr(key, null)
    return id === null ? [] : [{ id, note: String(note ?? '') }]
  })
}
