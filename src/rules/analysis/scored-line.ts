import type { OffSign } from '../tree/path-fens'
import type { TreeNode } from '../tree/tree-node'

/** One line of a game whose positions an engine has scored. */
export interface ScoredLine {
  nodes: readonly TreeNode[]
  /** Its nodes, the root first. */
  mainBranchIds: readonly number[]
  /** The board part at each of them. */
  stepFens: readonly string[]
  offSign: OffSign
}
