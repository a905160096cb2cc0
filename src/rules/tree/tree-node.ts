import type { EndingRow, EngineLine, LibraryRow } from '../analysis/node-details'
import { normalizeIccsMove } from '../move-text'
import type { Position } from '../position'

/** A position of a game with variations. Its id is its index in the list of nodes. */
export interface TreeNode {
  id: number
  /** The parent's id, -1 for the root. */
  pater: number
  child: number[]
  /** The move that leads here, as coordinates or digits; compare it through `toDigitMove`. */
  step: string
  /** After the move. */
  position: Position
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

type TreeNodeStart = Pick<TreeNode, 'position'> & Partial<Pick<TreeNode, 'id' | 'pater' | 'step' | 'indexOnBranch'>>

export function createTreeNode({ id = 0, pater = -1, step = '', position, indexOnBranch = 0 }: TreeNodeStart): TreeNode {
  return {
    id,
    pater,
    child: [],
    step,
    position,
    score: null,
    isKjk: false,
    tipsStep: [],
    computerDetail: [],
    openbookDetail: [],
    chessdbDetail: [],
    searchMove: [],
    note: '',
    indexOnBranch,
  }
}

export function liveChildIds(nodes: readonly TreeNode[], node: TreeNode | null | undefined): number[] {
  return node?.child.filter((id) => id !== node.id && nodes[id] && !nodes[id].deleted) ?? []
}

/** The moves of a path that begins at the root, in coordinates. */
export function movesOf(nodes: readonly TreeNode[], path: readonly number[]): string[] {
  return path.slice(1).map((id) => normalizeIccsMove(nodes[id].step))
}
