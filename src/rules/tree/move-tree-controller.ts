import { EventEmitter } from '@/core/event-emitter'
import { isSameBoard } from '../board'
import { mayPlay } from '../legality'
import { formatIccsMove, mirrorMove, normalizeIccsMove, parseMoveCoords, type MovePoints } from '../move-text'
import { stepToChinese } from '../notation'
import { positionAfter, startPosition, type Position } from '../position'
import { branchChoices, type BranchChoice } from './branch-choice'
import {
  addStepToTree, deleteChildSubtree, lineThrough, listBranches, selectBranchOf, subtreeIds, type Branch, type BranchSelection,
} from './branches'
import { placeNodes } from './place-nodes'
import { buildSaveChessPayload, type SaveChessPayload } from './save-payload'
import { createTreeNode, liveChildIds, movesOf, type TreeNode } from './tree-node'

export interface MoveTreeState {
  ready: boolean
  position: Position
  /** The move that led to it. */
  lastMove: MovePoints | null
  currentNodeId: number
  currentBranchIndex: number
  stepIndex: number
  maxStep: number
  /** Continuations of the current position. */
  branchCount: number
  /** Of the current position. */
  note: string
  /** Moves or notes differ from what was loaded or saved last. */
  changed: boolean
}

/** How a position came on screen: with its tree, by a move that was played, or by going through the tree. */
export type Arrival = 'load' | 'move' | 'step'

export interface MoveListItem {
  ply: number
  moveCn: string
  note: string
  isActive: boolean
  side: 'r' | 'b'
}

export interface ExportSource {
  nodes: TreeNode[]
  start: Position
  mainIds: number[]
}

export interface NextStep {
  advanced: boolean
  /** At a fork the user chooses. */
  options?: BranchChoice[]
}

export interface MoveTreeEvents {
  state: MoveTreeState
  /** Another position is on screen; comes after its state. */
  arrival: Arrival
}

/** The move tree of one game for a page that browses or edits it. */
export class MoveTreeController {
  readonly events = new EventEmitter<MoveTreeEvents>()
  private nodes: TreeNode[] = []
  private branchList: Branch[] = [{ id: 0, nodeIds: [0] }]
  private currentBranchIndex = 0
  private stepIndex = 0
  private ready = false
  private edits = 0
  private savedEdits = 0

  /** A game without moves. */
  start(position = startPosition): void {
    this.loadTree([createTreeNode({ position })])
  }

  /** The line on screen is the longest, or that of the first children. */
  loadTree(nodes: TreeNode[], mainline: 'first' | 'deepest' = 'deepest'): void {
    this.nodes = nodes
    this.stepIndex = 0
    this.savedEdits = this.edits
    this.ready = true
    const branchList = listBranches(this.nodes)
    const leafId = mainline === 'first' ? lineThrough(this.nodes, 0).at(-1) : undefined
    this.takeBranches(leafId === undefined ? { branchList, currentBranchIndex: 0 } : selectBranchOf(this.nodes, branchList, leafId))
    this.show('load')
  }

  getState(): MoveTreeState {
    return {
      ready: this.ready,
      position: this.currentPosition(),
      lastMove: this.stepIndex > 0 ? parseMoveCoords(normalizeIccsMove(this.nodes[this.currentNodeId()]?.step)) : null,
      currentNodeId: this.currentNodeId(),
      currentBranchIndex: this.currentBranchIndex,
      stepIndex: this.stepIndex,
      maxStep: this.lastIndex(),
      branchCount: this.liveChildren(this.currentNodeId()).length,
      note: this.currentNote(),
      changed: this.edits !== this.savedEdits,
    }
  }

  getBranchList(): readonly Branch[] {
    return this.branchList
  }

  currentBranchIds(): number[] {
    return this.branchList[this.currentBranchIndex]?.nodeIds ?? [0]
  }

  /** The current branch, the root first. */
  currentLine(): TreeNode[] {
    return this.currentBranchIds().map((id) => this.nodes[id])
  }

  /** The moves up to the current position, in coordinates. */
  playedMoves(): string[] {
    return movesOf(this.nodes, this.currentBranchIds().slice(0, this.stepIndex + 1))
  }

  currentNodeId(): number {
    return this.currentBranchIds()[this.stepIndex] ?? 0
  }

  liveChildren(id: number): number[] {
    return liveChildIds(this.nodes, this.nodes[id])
  }

  currentPosition(): Position {
    return this.nodes[this.currentNodeId()]?.position ?? startPosition
  }

  firstPosition(): Position {
    return this.nodes[0]?.position ?? startPosition
  }

  getNodes(): TreeNode[] {
    return this.nodes
  }

  hasMoves(): boolean {
    return this.lastIndex() > 0
  }

  /** On any position, in variations too. */
  hasNotes(): boolean {
    return this.nodes.some(({ note, deleted }) => note !== '' && !deleted)
  }

  /** Whoever begins. */
  isStandardStart(): boolean {
    return isSameBoard(this.firstPosition().board, startPosition.board)
  }

  currentNote(): string {
    return this.nodes[this.currentNodeId()]?.note ?? ''
  }

  /** Whoever writes for a while names the node: another may be on screen by then. */
  setNote(text: string, nodeId = this.currentNodeId()): void {
    const node = this.nodes[nodeId]
    if (!node || node.note === text) return
    node.note = text
    this.edits += 1
    this.emitState()
  }

  /** Counts the changes of moves and notes. */
  getEdits(): number {
    return this.edits
  }

  /** What was there after so many changes is saved. */
  markSaved(edits: number): void {
    this.savedEdits = edits
    this.emitState()
  }

  branchOptions(): BranchChoice[] {
    return branchChoices(this.nodes, this.nodes[this.currentNodeId()])
  }

  moveListItems(): MoveListItem[] {
    const line = this.currentLine()
    return line.slice(1).map(({ step, note }, index) => {
      const { board, side } = line[index].position
      return { ply: index + 1, moveCn: stepToChinese(board, step) || step, note, isActive: index + 1 === this.stepIndex, side: side === 'red' ? 'r' : 'b' }
    })
  }

  exportSource(): ExportSource {
    return {
      nodes: this.nodes,
      start: this.firstPosition(),
      mainIds: [...this.currentBranchIds()],
    }
  }

  buildSavePayload(chessid?: string | number, source?: SaveChessPayload['source']): SaveChessPayload {
    return buildSaveChessPayload({ nodes: this.nodes, start: this.firstPosition(), chessid, source })
  }

  onStateChange(handler: (state: MoveTreeState) => void): () => void {
    return this.events.on('state', handler)
  }

  onArrival(handler: (arrival: Arrival) => void): () => void {
    return this.events.on('arrival', handler)
  }

  destroy(): void {
    this.events.off()
  }

  tryUserMove(move: MovePoints): boolean {
    if (!this.ready || !mayPlay(this.currentPosition(), move)) return false
    this.applyStep(formatIccsMove(move.from, move.to))
    return true
  }

  /** Plays a move of the caller's without asking whether it is legal. */
  applyStep(step: string): void {
    if (!this.ready || !normalizeIccsMove(step)) return
    const known = this.nodes.length
    const { targetNodeId, ...selection } = addStepToTree({
      nodes: this.nodes,
      branchList: this.branchList,
      currentBranchIndex: this.currentBranchIndex,
      currentNodeId: this.currentNodeId(),
      step,
    })
    this.takeBranches(selection)
    this.stepIndex = this.currentBranchIds().indexOf(targetNodeId)
    if (this.nodes.length > known) this.edits += 1
    this.show('move')
  }

  next(): NextStep {
    const count = this.liveChildren(this.currentNodeId()).length
    if (count > 1) return { advanced: false, options: this.branchOptions() }
    if (count === 1) this.advanceToChild(0)
    return { advanced: count === 1 }
  }

  advanceToChild(index: number): void {
    const childId = this.liveChildren(this.currentNodeId())[index]
    if (childId === undefined) return
    if (this.currentBranchIds()[this.stepIndex + 1] !== childId) {
      this.takeBranches(selectBranchOf(this.nodes, this.branchList, childId))
    }
    this.stepIndex += 1
    this.show('step')
  }

  prev(): boolean {
    if (this.stepIndex === 0) return false
    this.jumpTo(this.stepIndex - 1)
    return true
  }

  /** A node stands on another branch when the current one doesn't have it at that step. */
  jumpTo(step: unknown, nodeId?: number): void {
    const wanted = Math.max(0, Math.round(Number(step) || 0))
    const before = this.currentNodeId()
    if (nodeId !== undefined && this.currentBranchIds()[wanted] !== nodeId) {
      const currentBranchIndex = this.branchList.findIndex(({ nodeIds }) => nodeIds[wanted] === nodeId)
      if (currentBranchIndex >= 0) this.takeBranches({ branchList: this.branchList, currentBranchIndex })
    }
    this.stepIndex = Math.min(wanted, this.lastIndex())
    if (this.currentNodeId() !== before) this.show('step')
  }

  /** In place of a variation, at the same step as far as it goes. */
  showMainLine(): void {
    if (this.currentBranchIndex === 0) return
    this.takeBranches({ branchList: this.branchList, currentBranchIndex: 0 })
    this.stepIndex = Math.min(this.stepIndex, this.lastIndex())
    this.show('step')
  }

  canBranchPrev(): boolean {
    return this.findBranchPoint(-1) >= 0
  }

  canBranchNext(): boolean {
    return this.findBranchPoint(1) >= 0
  }

  branchPrev(): boolean {
    return this.jumpToBranchPoint(-1)
  }

  branchNext(): boolean {
    return this.jumpToBranchPoint(1)
  }

  /** The nearest fork on the selected branch, the current position left out; -1 for none. */
  private findBranchPoint(direction: 1 | -1): number {
    const ids = this.currentBranchIds()
    for (let i = this.stepIndex + direction; i >= 0 && i < ids.length; i += direction) {
      if (this.liveChildren(ids[i]).length > 1) return i
    }
    return -1
  }

  private jumpToBranchPoint(direction: 1 | -1): boolean {
    const index = this.findBranchPoint(direction)
    if (index >= 0) this.jumpTo(index)
    return index >= 0
  }

  /** Takes back the current move and all that follows it. */
  regret(): boolean {
    if (this.stepIndex === 0) return false
    const id = this.currentNodeId()
    const paterId = this.nodes[id].pater
    return this.removeChild(paterId, this.liveChildren(paterId).indexOf(id), this.stepIndex - 1)
  }

  deleteChild(index: number): boolean {
    return this.removeChild(this.currentNodeId(), index, this.stepIndex)
  }

  private removeChild(paterId: number, childIdx: number, stepIndex: number): boolean {
    const { nodes, branchList, currentBranchIndex } = this
    const selection = deleteChildSubtree({ nodes, paterId, childIdx, branchList, currentBranchIndex })
    if (!selection) return false
    const hasMoved = stepIndex !== this.stepIndex
    this.stepIndex = stepIndex
    this.edits += 1
    this.takeBranches(selection)
    if (hasMoved) this.show('step')
    else this.emitState()
    return true
  }

  /** For moves that were entered for the wrong side: each is turned by 180 degrees, or none. */
  swapColors(): boolean {
    const [rootId, ...ids] = subtreeIds(this.nodes, 0)
    if (!this.ready || !ids.length) return false
    const positions = new Map([[rootId, this.firstPosition()]])
    const turned = new Map<number, string>()
    for (const id of ids) {
      const { pater, step } = this.nodes[id]
      const turnedStep = mirrorMove(step)
      const move = parseMoveCoords(turnedStep)
      const before = positions.get(pater)
      if (!move || !before?.board[move.from.y][move.from.x]) return false
      positions.set(id, positionAfter(before, move))
      turned.set(id, turnedStep)
    }
    for (const [id, step] of turned) this.nodes[id].step = step
    placeNodes(this.nodes, this.firstPosition())
    this.stepIndex = 0
    this.edits += 1
    this.takeBranches({ branchList: this.branchList, currentBranchIndex: 0 })
    this.show('load')
    return true
  }

  private lastIndex(): number {
    return this.currentBranchIds().length - 1
  }

  private takeBranches({ branchList, currentBranchIndex }: BranchSelection): void {
    this.branchList = branchList
    this.currentBranchIndex = currentBranchIndex
  }

  private show(arrival: Arrival): void {
    this.emitState()
    this.events.emit('arrival', arrival)
  }

  private emitState(): void {
    this.events.emit('state', this.getState())
  }
}
