import { EventEmitter } from '@/core/event-emitter'
import { pieceSide, type Side } from '../board'
import { boardPartOf, formatFenBoard, parseFenBoard, startBoardFen, type SideLetter } from '../fen'
import { isLegalMove } from '../legality'
import { formatIccsMove, mirrorMove, normalizeIccsMove, parseMoveCoords, type MovePoints } from '../move-text'
import { stepToChinese } from '../notation'
import { applyMoveToBoard } from '../play-move'
import type { BoardPoint } from '../point'
import { branchChoices, type BranchChoice } from './branch-choice'
import {
  addStepToTree, deleteChildSubtree, listBranches, selectBranchOf, subtreeIds, type Branch, type BranchSelection,
} from './branches'
import { buildTreeFromServerMoves, parseNodeNotes } from './build-tree'
import { detectOffSign } from './off-sign'
import { applyStepToFen, buildPathFens, sideToMoveAt, type OffSign } from './path-fens'
import { buildSaveChessPayload, type SaveChessPayload } from './save-payload'
import { createTreeNode, liveChildIds, type TreeNode } from './tree-node'

export interface MoveTreeState {
  ready: boolean
  /** The board part. */
  position: string
  /** The move that led to it. */
  lastMove: MovePoints | null
  stepIndex: number
  maxStep: number
  /** Continuations of the current position. */
  branchCount: number
  sideToMove: Side
}

export interface MoveListItem {
  ply: number
  moveCn: string
  note: string
  isActive: boolean
  side: 'r' | 'b'
}

export interface ExportSource {
  nodes: TreeNode[]
  boardPart: string
  side: SideLetter
  mainIds: number[]
}

export interface NextStep {
  advanced: boolean
  /** At a fork the user chooses. */
  options?: BranchChoice[]
}

export interface MoveTreeEvents {
  state: MoveTreeState
}

/** The move tree of one game for a page that browses or edits it. */
export class MoveTreeController {
  readonly events = new EventEmitter<MoveTreeEvents>()
  private nodes: TreeNode[] = []
  private branchList: Branch[] = [{ id: 0, nodeIds: [0] }]
  private currentBranchIndex = 0
  private stepIndex = 0
  private rootFen = startBoardFen
  private stepFens: string[] = []
  private offSign: OffSign = 0
  private ready = false

  start(positionText?: string | null, side?: string | null): void {
    this.rootFen = boardPartOf(positionText) || startBoardFen
    this.offSign = side === 'b' ? 1 : 0
    this.showTree([createTreeNode({ id: 0, currentFen: this.rootFen })])
  }

  /** Moves and notes as the server keeps them. */
  loadTree({ fen, moves, notes }: { fen?: string | null; moves?: unknown; notes?: unknown }): void {
    const positionText = fen?.trim() || startBoardFen
    this.rootFen = boardPartOf(positionText)
    const { nodes } = buildTreeFromServerMoves(moves, parseNodeNotes(notes), this.rootFen)
    this.offSign = detectOffSign(this.rootFen, positionText, nodes)
    this.showTree(nodes)
  }

  private showTree(nodes: TreeNode[]): void {
    this.nodes = nodes
    this.stepIndex = 0
    this.ready = true
    this.takeBranches({ branchList: listBranches(nodes), currentBranchIndex: 0 })
    this.emitState()
  }

  getState(): MoveTreeState {
    return {
      ready: this.ready,
      position: this.currentFen(),
      lastMove: this.stepIndex > 0 ? parseMoveCoords(normalizeIccsMove(this.nodes[this.currentNodeId()]?.step)) : null,
      stepIndex: this.stepIndex,
      maxStep: this.lastIndex(),
      branchCount: this.liveChildren(this.currentNodeId()).length,
      sideToMove: this.sideToMove(),
    }
  }

  currentBranchIds(): number[] {
    return this.branchList[this.currentBranchIndex]?.nodeIds ?? [0]
  }

  currentNodeId(): number {
    return this.currentBranchIds()[this.stepIndex] ?? 0
  }

  liveChildren(id: number): number[] {
    return liveChildIds(this.nodes, this.nodes[id])
  }

  currentFen(): string {
    return this.fenAt(this.stepIndex)
  }

  sideToMove(): Side {
    return sideToMoveAt(this.stepIndex, this.offSign)
  }

  getNodes(): TreeNode[] {
    return this.nodes
  }

  hasMoves(): boolean {
    return this.lastIndex() > 0
  }

  firstSide(): Side {
    return sideToMoveAt(0, this.offSign)
  }

  isStandardStart(): boolean {
    return this.rootFen === startBoardFen
  }

  currentNote(): string {
    return this.nodes[this.currentNodeId()]?.note ?? ''
  }

  setCurrentNote(text?: string | null): void {
    const node = this.nodes[this.currentNodeId()]
    if (node) node.note = text ?? ''
  }

  branchOptions(): BranchChoice[] {
    return branchChoices(this.nodes, this.nodes[this.currentNodeId()], this.currentFen())
  }

  moveListItems(): MoveListItem[] {
    return this.currentBranchIds().flatMap<MoveListItem>((id, ply) => {
      const node = this.nodes[id]
      if (ply === 0 || !node) return []
      return {
        ply,
        moveCn: stepToChinese(this.fenAt(ply - 1), node.step) || node.step,
        note: node.note,
        isActive: ply === this.stepIndex,
        side: sideToMoveAt(ply - 1, this.offSign) === 'red' ? 'r' : 'b',
      }
    })
  }

  exportSource(): ExportSource {
    return {
      nodes: this.nodes,
      boardPart: this.rootFen,
      side: this.firstSideLetter(),
      mainIds: [...this.currentBranchIds()],
    }
  }

  buildSavePayload(chessid?: string | number, source?: string): SaveChessPayload {
    const side = this.firstSideLetter()
    return buildSaveChessPayload({ nodes: this.nodes, boardPart: this.rootFen, side, chessid, source })
  }

  onStateChange(handler: (state: MoveTreeState) => void): () => void {
    return this.events.on('state', handler)
  }

  destroy(): void {
    this.events.off()
  }

  tryUserMove(from: BoardPoint, to: BoardPoint): boolean {
    if (!this.ready) return false
    const board = parseFenBoard(this.currentFen())
    if (pieceSide(board[from.y]?.[from.x]) !== this.sideToMove() || !isLegalMove(board, from, to)) return false
    this.applyStep(formatIccsMove(from, to))
    return true
  }

  /** Plays a move of the caller's without asking whether it is legal. */
  applyStep(step: string): void {
    if (!this.ready || !normalizeIccsMove(step)) return
    const { targetNodeId, ...selection } = addStepToTree({
      nodes: this.nodes,
      branchList: this.branchList,
      currentBranchIndex: this.currentBranchIndex,
      currentNodeId: this.currentNodeId(),
      step,
      newFen: applyStepToFen(this.currentFen(), step),
    })
    this.takeBranches(selection)
    this.stepIndex = this.currentBranchIds().indexOf(targetNodeId)
    this.emitState()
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
    this.emitState()
  }

  prev(): boolean {
    if (this.stepIndex === 0) return false
    this.jumpTo(this.stepIndex - 1)
    return true
  }

  jumpTo(step: unknown): void {
    const index = Math.max(0, Math.min(Math.round(Number(step) || 0), this.lastIndex()))
    if (index === this.stepIndex) return
    this.stepIndex = index
    this.emitState()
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
    this.stepIndex = stepIndex
    this.takeBranches(selection)
    this.emitState()
    return true
  }

  /** For moves that were entered for the wrong side: each is turned by 180 degrees, or none. */
  swapColors(): boolean {
    const [rootId, ...ids] = subtreeIds(this.nodes, 0)
    if (!this.ready || !ids.length) return false
    const fens = new Map([[rootId, this.rootFen]])
    const turned = new Map<number, string>()
    for (const id of ids) {
      const { pater, step } = this.nodes[id]
      const turnedStep = mirrorMove(step)
      const board = parseFenBoard(fens.get(pater))
      if (!parseMoveCoords(turnedStep) || !applyMoveToBoard(board, turnedStep)) return false
      fens.set(id, formatFenBoard(board))
      turned.set(id, turnedStep)
    }
    for (const [id, step] of turned) Object.assign(this.nodes[id], { step, currentFen: fens.get(id) })
    this.offSign = detectOffSign(this.rootFen, `${this.rootFen} ${this.firstSideLetter()}`, this.nodes)
    this.stepIndex = 0
    this.takeBranches({ branchList: this.branchList, currentBranchIndex: 0 })
    this.emitState()
    return true
  }

  private firstSideLetter(): SideLetter {
    return this.offSign === 1 ? 'b' : 'w'
  }

  private lastIndex(): number {
    return this.currentBranchIds().length - 1
  }

  private fenAt(index: number): string {
    return this.stepFens[index] || this.rootFen
  }

  private takeBranches({ branchList, currentBranchIndex }: BranchSelection): void {
    this.branchList = branchList
    this.currentBranchIndex = currentBranchIndex
    this.stepFens = buildPathFens(this.nodes, this.currentBranchIds(), this.rootFen)
  }

  private emitState(): void {
    this.events.emit('state', this.getState())
  }
}
