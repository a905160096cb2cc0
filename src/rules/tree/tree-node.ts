import type { EndingRow, EngineLine, LibraryRow } from '../analysis/node-details'
import { normalizeIccsMove, type MoveInput } from '../move-text'
import { numberOr } from '../value'

/** A position of a game with variations. Its id is its index in the list of nodes. */
export interface TreeNode {
  id: number
  /** The parent's id, -1 for the root. */
  pater: number
  child: number[]
  /** The move that leads here, as coordinates or digits; compare it through `toDigitMove`. */
  step: string
  /** The board part after the move, "" until somebody works it out. */
  currentFen: string
  score: number | null
  isKjk: boolean
  tipsStep: string[]
  computerDetail: EngineLine[]
  openbookDetail: LibraryRow[]
  chessdbDetail: EndingRow[]
  searchMove: string[]
  note: string
  /** Moves from the root. */
  indexOnBranch: number
  /** Nodes are never removed, so that ids stay valid. */
  deleted?: boolean
  engineKey?: string
  libKind?: number
}

export interface TreeNodeStart {
  id?: number | string | null
  pater?: number | string | null
  step?: MoveInput
  currentFen?: string | null
  indexOnBranch?: number | string | null
}

export function createTreeNode({ id, pater, step, currentFen, indexOnBranch }: TreeNodeStart): TreeNode {
  return {
    id: numberOr(id, 0),
    pater: numberOr(pater, -1),
    child: [],
    step: String(step ?? ''),
    currentFen: currentFen ?? '',
    score: null,
    isKjk: false,
    tipsStep: [],
    computerDetail: [],
    openbookDetail: [],
    chessdbDetail: [],
    searchMove: [],
    note: '',
    indexOnBranch: numberOr(indexOnBranch, 0),
  }
}

export function liveChildIds(nodes: readonly TreeNode[], node: TreeNode | null | undefined): number[] {
  return node?.child.filter((id) => id !== node.id && nodes[id] && !nodes[id].deleted) ?? []
}

/** The moves of a path that begins at the root, in coordinates. */
export function movesOf(nodes: readonly TreeNode[], path: readonly number[]): string[] {
  return path.slice(1).map((id) => normalizeIccsMove(nodes[id].step))
}
