import { pieceSide, type Board, type Side } from '@/rules/board'
import { mayPlay } from '@/rules/legality'
import { parseMoveCoords } from '@/rules/move-text'
import { positionAfter, type Position } from '@/rules/position'
import { createTreeNode, type TreeNode } from '@/rules/tree/tree-node'
import { createRecordNode, type GameRecord, type RecordFormat, type RecordHeader, type RecordNode } from './game-record'
import { RecordImportError } from './record-import-error'

/** Files come from anywhere: more moves than this are never read into one tree. */
export const maxReadMoves = 40_000
const maxKeptMoves = 20_000

/** A move as the serial formats store it, each line before the variations that leave it. */
export interface MoveRecord {
  step: string
  note: string
  hasNext: boolean
  /** Another child of the same parent follows later. */
  hasSibling: boolean
}

export function buildRecordTree(root: RecordNode, next: () => MoveRecord | null): void {
  const parents: RecordNode[] = []
  let parent: RecordNode | undefined = root
  for (let i = 0; i < maxReadMoves && parent; i += 1) {
    const record = next()
    if (!record) return
    const node = createRecordNode(record.step, record.note)
    parent.children.push(node)
    if (record.hasSibling) parents.push(parent)
    parent = record.hasNext ? node : parents.pop()
  }
}

/** The piece of the first move knows better who begins than the file. */
export function firstMoverSide(board: Board, root: RecordNode, fallback: Side): Side {
  const origin = parseMoveCoords(root.children[0]?.step)?.from
  return (origin && pieceSide(board[origin.y][origin.x])) ?? fallback
}

export function hasTenRows(positionText: string): boolean {
  return positionText.split('/', 11).length === 10
}

export function assertBothGenerals(board: Board): void {
  const cells = board.flat()
  const red = cells.filter((cell) => cell === 'K').length
  const black = cells.filter((cell) => cell === 'k').length
  if (!red && !black) throw new RecordImportError('该棋谱只有文字说明，没有棋局')
  if (red !== 1 || black !== 1) throw new RecordImportError('棋谱局面不完整（缺少帅或将），无法导入')
}

/** The nodes of a subtree, its root included. */
export function countRecordNodes(node: RecordNode): number {
  const waiting = [node]
  let count = 0
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    count += 1
    for (const child of next.children) waiting.push(child)
  }
  return count
}

/** Both are trimmed already: trimming the growing text again and again would take for ever. */
function mergeNotes(a: string, b: string): string {
  if (!b || a === b) return a
  return a ? `${a}\n${b}` : b
}

/** Keeps the legal moves of a tree and makes one of variations that begin alike. */
export function sanitizeRecordTree(start: Position, rawRoot: RecordNode): { root: RecordNode; dropped: number } {
  const root = createRecordNode('', rawRoot.note.trim())
  let kept = 0
  let dropped = 0
  const waiting = [{ raw: rawRoot, result: root, position: start }]
  for (let entry = waiting.pop(); entry; entry = waiting.pop()) {
    const { raw, result, position } = entry
    const continued: typeof waiting = []
    for (const child of raw.children) {
      const move = parseMoveCoords(child.step)
      if (kept >= maxKeptMoves || !move || !mayPlay(position, move)) {
        dropped += countRecordNodes(child)
        continue
      }
      const note = child.note.trim()
      let node = result.children.find(({ step }) => step === child.step)
      if (node) {
        node.note = mergeNotes(node.note, note)
      } else {
        node = createRecordNode(child.step, note)
        result.children.push(node)
        kept += 1
      }
      continued.push({ raw: child, result: node, position: positionAfter(position, move) })
    }
    // The first child's line is finished first, so that it stays the main line.
    waiting.push(...continued.reverse())
  }
  return { root, dropped }
}

/** The checks that end every reader. */
export function finishRecord({ format, header, start, rawRoot, unread = 0 }: {
  format: RecordFormat
  header: RecordHeader
  start: Position
  rawRoot: RecordNode
  /** Moves that didn't even get into the tree. */
  unread?: number
}): GameRecord {
  const { root, dropped } = sanitizeRecordTree(start, rawRoot)
  return { ...header, format, start, root, dropped: dropped + unread }
}

/** The tree as the pages browse it. */
export function recordToTreeNodes(record: GameRecord): TreeNode[] {
  const rootNode = createTreeNode({ position: record.start })
  rootNode.note = record.root.note
  const nodes = [rootNode]
  const waiting = [{ source: record.root, node: rootNode }]
  for (let entry = waiting.pop(); entry; entry = waiting.pop()) {
    const { source, node: parent } = entry
    const continued = source.children.map((child) => {
      const node = createTreeNode({
        id: nodes.length,
        pater: parent.id,
        step: child.step,
        position: positionAfter(parent.position, child.step),
        indexOnBranch: parent.indexOnBranch + 1,
      })
      node.note = child.note
      nodes.push(node)
      parent.child.push(node.id)
      return { source: child, node }
    })
    waiting.push(...continued.reverse())
  }
  return nodes
}
