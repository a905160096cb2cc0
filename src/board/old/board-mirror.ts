import { systemClock, type Clock } from '@/core/clock'
import { copyBoard, emptyBoard, rotateBoard, type RowBoard } from '@/rules/board'
import { boardPartOf, formatFenBoard } from '@/rules/fen'
import { formatIccsMove, normalizeIccsMove, parseIccsMove, type MoveInput, type MovePoints } from '@/rules/move-text'
import { isOnBoard, turnPoint, type BoardPoint } from '@/rules/point'
import type { BoardCheckpoint, BoardCommands, BoardStateEntry, ReviewOverlay, TraySelection } from './command'
import { rowsFromPositionText } from './position-rows'
import { CommandWriter, type BoardSink, type ChannelLoad } from './command-writer'
import { interactionKey, pointsKey, reviewKey } from './overlay-keys'

interface MoveOptions {
  animate?: boolean
  /** 200 unless given, at most 800. */
  durationMs?: number
  /** In the editor a captured piece goes back to the tray. */
  captureToTray?: boolean
}

/** For each kind the state last written, so that what a page repeats stays off the channel. */
type Keys = Partial<Record<'setBoard' | 'setInteractionOverlay' | 'setHighlights' | 'setReviewOverlay' | 'setTipsHalo', string>>

const unmarked: BoardStateEntry = { type: 'setInteractionOverlay', payload: { selection: null, hintPoints: [], lastMove: null } }

/**
 * A page's board. It keeps what the view shows, answers the page from it at once, and writes every change as a
 * command to the renderer. Moves and the editor's squares count from black's back rank, whichever way the view is
 * turned; all other points are those that the user sees.
 */
export class BoardMirror {
  private readonly clock: Clock
  private readonly writer: CommandWriter
  private size: BoardCommands['init'] | null = null
  private destroyed = false
  private board = emptyBoard()
  private flipped = false
  private selection: BoardPoint | null = null
  private hintPoints: BoardPoint[] = []
  private lastMove: MovePoints | null = null
  private highlights: BoardPoint[] = []
  private reviewOverlay: ReviewOverlay | null = null
  private tipsHalo: BoardPoint | null = null
  private editing = false
  private traySelection: TraySelection | null = null
  private keys: Keys = {}
  /** Set while the last move's piece slides: its mark is complete only when it has landed. */
  private stopSlide: (() => void) | null = null

  constructor(clock: Clock = systemClock) {
    this.clock = clock
    this.writer = new CommandWriter(clock)
  }

  /** What was set before is shown from the start. */
  init({ width, height, cmdSink }: { width: number; height: number; cmdSink: BoardSink }): void {
    this.size = { width, height }
    this.writer.open(cmdSink)
    this.write({ type: 'init', payload: this.size })
  }

  /** Leaves an empty board; nothing more is written. */
  destroy(): void {
    this.landed()
    this.destroyed = true
    this.write({ type: 'destroy', payload: {} })
    this.writer.close()
    this.board = emptyBoard()
    this.mark(null, [], null)
    this.highlights = []
    this.reviewOverlay = null
  }

  getLayout(): { boardViewFlipY: boolean } {
    return { boardViewFlipY: this.flipped }
  }

  isEditing(): boolean {
    return this.editing
  }

  /** The FEN letter on a point of the view, or "". */
  getPieceAt(viewPoint: BoardPoint | null | undefined): string {
    if (!viewPoint || !isOnBoard(viewPoint.x, viewPoint.y)) return ''
    const { x, y } = this.seen(viewPoint)
    return this.board[y][x]
  }

  /** As the user sees it. */
  getBoard(): RowBoard {
    return this.flipped ? rotateBoard(this.board) : copyBoard(this.board)
  }

  getStandardBoardPart(): string {
    return formatFenBoard(this.board)
  }

  /** Only the board part counts; the position that stands already is left alone unless `force` is set. */
  setBoard(positionText: string, { force = false } = {}): void {
    const part = boardPartOf(positionText)
    if (!force && part === this.keys.setBoard) return this.writer.countRepeat('setBoard')
    this.landed()
    this.keys.setBoard = part
    // The renderer drops its marks with the old position; here they stay for an overlay that leaves them out.
    delete this.keys.setInteractionOverlay
    this.board = rowsFromPositionText(positionText)
    this.write({ type: 'setBoard', payload: { fen: positionText, force } })
  }

  /** Doesn't ask whether the move is legal; one from an empty point is ignored. */
  applyMove(move: MoveInput, { animate = false, durationMs, captureToTray = false }: MoveOptions = {}): void {
    const points = parseIccsMove(String(move ?? '')) ?? parseIccsMove(normalizeIccsMove(move))
    if (!points || !this.board[points.from.y][points.from.x]) return
    this.landed()
    const { from, to } = points
    const duration = animate ? Math.min(Math.max(durationMs || 200, 0), 800) : 0
    this.put(to, this.board[from.y][from.x])
    this.put(from, '')
    this.mark(null, [], { from: this.seen(from), to: this.seen(to) })
    this.keys.setInteractionOverlay = this.interactionKey()
    this.write({ type: 'applyMove', payload: { moveText: formatIccsMove(from, to), animate, durationMs: duration, captureToTray } })
    if (duration) this.stopSlide = this.clock.after(duration, () => this.landed())
  }

  /** An argument that is left out keeps what stands. */
  setInteractionOverlay(selection?: BoardPoint | null, hintPoints?: BoardPoint[] | null, lastMove?: MovePoints | null): void {
    this.mark(
      selection === undefined ? this.selection : selection,
      hintPoints === undefined ? this.hintPoints : (hintPoints ?? []),
      lastMove === undefined ? this.lastMove : lastMove,
    )
    const sliding = lastMove === undefined && this.stopSlide !== null
    this.writeChange('setInteractionOverlay', this.interactionKey(), this.interaction(sliding))
  }

  /** Turns the marks with the view. Highlights, review overlay and halo are for the page to send again. */
  setBoardViewFlip(flip: boolean): void {
    if (flip === this.flipped) return
    this.landed()
    const isMarked = this.marksShown()
    const { selection, hintPoints, lastMove } = this
    this.flipped = flip
    this.mark(
      selection && turnPoint(selection),
      hintPoints.map(turnPoint),
      lastMove && { from: turnPoint(lastMove.from), to: turnPoint(lastMove.to) },
    )
    this.forgetDrawings()
    this.write({ type: 'setBoardViewFlip', payload: { flip } })
    if (isMarked) this.setInteractionOverlay()
  }

  setHighlights(points: BoardPoint[] | null): void {
    this.highlights = points ?? []
    this.writeChange('setHighlights', pointsKey(this.highlights), { type: 'setHighlights', payload: { points: this.highlights } })
  }

  setReviewOverlay(overlay: ReviewOverlay | null): void {
    this.reviewOverlay = overlay
    this.writeChange('setReviewOverlay', reviewKey(overlay), { type: 'setReviewOverlay', payload: { overlay } })
  }

  setTipsHalo(point: BoardPoint | null): void {
    this.tipsHalo = point && { x: point.x, y: point.y }
    this.writeChange('setTipsHalo', point ? pointsKey([point]) : 'null', { type: 'setTipsHalo', payload: { point: this.tipsHalo } })
  }

  setEditMode(on: boolean): void {
    if (on === this.editing) return
    this.landed()
    this.editing = on
    this.forgetDrawings()
    this.write({ type: 'setEditMode', payload: { on } })
    this.setInteractionOverlay(null, [], null)
  }

  /** The kind of piece picked in the editor's tray. */
  setEditSelection(selection: TraySelection | null): void {
    this.traySelection = selection && { ch: selection.ch }
    this.write({ type: 'setEditSelection', payload: { sel: this.traySelection } })
  }

  setEditorCell(square: BoardPoint, letter: string): void {
    if (!isOnBoard(square.x, square.y)) return
    this.put(square, letter)
    this.write({ type: 'setEditorCell', payload: { point: { ...square }, pieceChar: letter } })
  }

  /** The piece slides out of the tray; what stood on the square goes back there. */
  editAnimateTrayPlacement(letter: string, square: BoardPoint): void {
    if (!letter || !isOnBoard(square.x, square.y)) return
    this.put(square, letter)
    this.write({ type: 'editAnimateTrayPlacement', payload: { spareChar: letter, targetGrid: { ...square } } })
  }

  editAnimateBoardToTray(square: BoardPoint, letter: string): void {
    if (!isOnBoard(square.x, square.y)) return
    this.put(square, '')
    this.write({ type: 'editAnimateBoardToTray', payload: { fromProto: { ...square }, ch: letter } })
  }

  requestScaleRefresh(): void {
    this.write({ type: 'refreshScale', payload: {} })
  }

  requestRepaint(): void {
    this.write({ type: 'repaint', payload: {} })
  }

  /** How busy the channel is, and what was kept off it. */
  getIpcStats(): ChannelLoad {
    return this.writer.load()
  }

  resetIpcStats(): void {
    this.writer.resetLoad()
  }

  /** From the board to the view and back: turning is its own inverse. */
  private seen(point: BoardPoint): BoardPoint {
    return this.flipped ? turnPoint(point) : { x: point.x, y: point.y }
  }

  private put({ x, y }: BoardPoint, letter: string): void {
    this.board[y][x] = letter
    this.keys.setBoard = formatFenBoard(this.board)
  }

  private mark(selection: BoardPoint | null, hintPoints: BoardPoint[], lastMove: MovePoints | null): void {
    this.selection = selection && { ...selection }
    this.hintPoints = hintPoints.map((point) => ({ ...point }))
    this.lastMove = lastMove && { from: { ...lastMove.from }, to: { ...lastMove.to } }
  }

  private marksShown(): boolean {
    return this.keys.setInteractionOverlay !== undefined
  }

  /** The renderer drops these when the view changes: what the page sends next is new to it. */
  private forgetDrawings(): void {
    this.highlights = []
    this.reviewOverlay = null
    this.keys = { setBoard: this.keys.setBoard }
  }

  private landed(): void {
    this.stopSlide?.()
    this.stopSlide = null
  }

  private interactionKey(): string {
    return interactionKey(this.selection, this.hintPoints, this.lastMove)
  }

  private interaction(sliding: boolean): BoardStateEntry {
    const { selection, hintPoints, lastMove } = this
    return {
      type: 'setInteractionOverlay',
      payload: { selection, hintPoints, lastMove: lastMove && { from: lastMove.from, to: sliding ? null : lastMove.to } },
    }
  }

  private writeChange(kind: keyof Keys, key: string, entry: BoardStateEntry): void {
    if (key === this.keys[kind]) return this.writer.countRepeat(kind)
    this.keys[kind] = key
    this.write(entry)
  }

  private write(entry: BoardStateEntry): void {
    this.writer.write(entry, (seq) => this.checkpoint(seq))
  }

  private checkpoint(seq: number): BoardCheckpoint | null {
    if (!this.size) return null
    const state: BoardStateEntry[] = [
      { type: 'setBoardViewFlip', payload: { flip: this.flipped } },
      { type: 'setBoard', payload: { fen: this.getStandardBoardPart(), force: false } },
      { type: 'setEditMode', payload: { on: this.editing } },
      ...(this.editing ? [{ type: 'setEditSelection' as const, payload: { sel: this.traySelection } }] : []),
      this.marksShown() ? this.interaction(false) : unmarked,
      { type: 'setHighlights', payload: { points: this.highlights } },
      { type: 'setReviewOverlay', payload: { overlay: this.reviewOverlay } },
      { type: 'setTipsHalo', payload: { point: this.tipsHalo } },
    ]
    return { seq, init: this.size, state, destroyed: this.destroyed }
  }
}
