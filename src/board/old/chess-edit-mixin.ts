/*
 * Lets the user build a position on the mirror board and keeps the page's fields in step with it.
 * Taps arrive at edBoardTap, which sends a tray letter to onTrayTap and a board point to
 * onCellTap; keys of the step bar go through dispatchEditStepBar. Both tap handlers share one
 * pick, held in editSpare or editSelFrom, and clearEditSel empties it. After a change of the
 * pieces, syncFullFlag compares the board with the start position again. The second mixin adds a
 * beginning and an end: it opens the start position, then checks the result before enterRecord
 * gets it.
 */
import { toast } from '@/kit/dialogs'
import { pageMixin } from '@/kit/pages'
import { boardPartOf, parseFenBoard, startBoardFen, type SideLetter } from '@/rules/fen'
import { formatIccsMove } from '@/rules/move-text'
import { isPlacementLegal, maxPieceCounts, placementRuleMessage, tandemPawnMessage } from '@/rules/placement'
import { viewToBoardPoint, type BoardPoint } from '@/rules/point'
import type { BoardTap } from './command'
import { scene } from './geometry'
import { soundPlayer } from '@/wiring'
import type { FittedBoardPage } from './board-fit-mixin'
import type { BoardMirror } from './board-mirror'
import { checkOpeningNotInCheck, validateEditFen } from '../edited-position'
import { normalizeFenText } from '../position-text'

/**
 * Clearing leaves both generals, because the editor lets nobody carry a general off the board or
 * capture one. This is the board part alone, without a side to move.
 */
const generalsOnly = '4k4/9/9/9/9/9/9/9/9/4K4'
const slideMs = 200

interface EditStep {
  key: string
  label: string
  /** A class of the icon font. */
  icon: string
}

/** The user sets up a position: from the tray, by moving and removing pieces, or as a text. */
export interface ChessEdit {
  viewFlip: boolean
  /** Taps before this time are ignored: a move of the page is still sliding. */
  animLockUntil: number
  /** 0: red moves first, 1: black. */
  isOffensive: 0 | 1
  /** The board holds the start position. */
  isFull: boolean
  /** The kind taken from the tray, or the piece on the board that goes next: never both. */
  editSpare: string
  /**
   * A point of the view, not of the board, so it loses its meaning when the view turns.
   */
  editSelFrom: BoardPoint | null
  fenInputOpen: boolean
  readonly editStepBarItems: EditStep[]
  /** Height of the board with its two trays. */
  edBoardH(): number
  applyEditPosition(boardPart: string, side: SideLetter, flip?: boolean): void
  currentEditFen(): string
  /** What `onBoardTap` receives while the user edits. */
  edBoardTap(tap: BoardTap): void
  onTrayTap(letter: string): void
  onCellTap(viewPoint: BoardPoint): void
  dispatchEditStepBar(key: string): void
  onFullClean(): void
  onEditFlip(): void
  onOffensive(): void
  onFenSubmit(text: string): void
  loadFen(text: string): void
  clearEditSel(): void
  syncFullFlag(): void
}

export interface EditorPage extends FittedBoardPage, ChessEdit {
  /** The user says that the position stands. */
  onEditDone(): void
}

/**
 * Letters are case-sensitive, so red and black count apart. A rank P1P1P1P1P splits at P into six
 * parts, which makes five pawns.
 */
function countOf(board: BoardMirror, letter: string): number {
  return board.getStandardBoardPart().split(letter).length - 1
}

/** Why a piece can't go to a point, for the user. */
function refusal(board: BoardMirror, letter: string, viewPoint: BoardPoint, to: BoardPoint, from?: BoardPoint | null): string | null {
  // The generals come first, so that capturing one is refused even where the piece might otherwise
  // stand. The board is asked by the view's point, the placement rules by the board's point.
  const taken = board.getPieceAt(viewPoint)
  if (taken === 'K') return '不能吃帅'
  if (taken === 'k') return '不能吃将'
  if (!isPlacementLegal(letter, to.x, to.y)) return placementRuleMessage(letter, to.x, to.y)
  // Null here means that no rule objects. The origin goes along because the moving piece still
  // stands there in the parsed board.
  return tandemPawnMessage(parseFenBoard(board.getStandardBoardPart()), letter, to.x, to.y, from)
}

export const chessEditMixin = pageMixin<EditorPage, ChessEdit>({
  data: () => ({
    viewFlip: false,
    animLockUntil: 0,
    isOffensive: 0,
    isFull: true,
    editSpare: '',
    editSelFrom: null,
    fenInputOpen: false,
  }),

  computed: {
    editStepBarItems() {
      // The first label names what a tap will do, whereas the side's label names the state that
      // holds now.
      return [
        this.isFull
          ? { key: 'fullclean', label: '清空棋盘', icon: 'iconqingkong' }
          : { key: 'fullclean', label: '摆满棋盘', icon: 'iconfill' },
        { key: 'flip', label: '翻转', icon: 'iconshangxiafanzhuan' },
        this.isOffensive
          ? { key: 'offensive', label: '黑先', icon: 'iconjiang' }
          : { key: 'offensive', label: '红先', icon: 'iconshuai' },
        { key: 'done', label: '完成', icon: 'iconwancheng' },
      ]
    },
  },

  methods: {
    edBoardH() {
      // Scales the scene's height with the board's width, to whole pixels: a scene 600 wide and
      // 900 high gives 450 on a board 300 wide.
      return Math.round((this.boardPixelW * scene.editHeight) / scene.width)
    },

    applyEditPosition(boardPart, side, flip) {
      const board = this.boardRenderer
      // Without a board nothing changes, not even the fields, so they can't run ahead of what is
      // shown.
      if (!board) return
      // Only a missing flip keeps the present view; an explicit false turns it back.
      this.viewFlip = flip ?? this.viewFlip
      this.isOffensive = side === 'b' ? 1 : 0
      board.setBoard(boardPart)
      board.setBoardViewFlip(this.viewFlip)
      board.setEditMode(true)
      this.clearEditSel()
      this.syncFullFlag()
    },

    currentEditFen() {
      // Board part and side letter only, which is the form that onEditDone passes on for
      // validation.
      return `${this.boardRenderer?.getStandardBoardPart() ?? ''} ${this.isOffensive ? 'b' : 'w'}`
    },

    edBoardTap(tap) {
      // Early taps are dropped, not kept for later.
      if (Date.now() < this.animLockUntil) return
      if ('spareChar' in tap) this.onTrayTap(tap.spareChar)
      else this.onCellTap(tap)
    },

    onTrayTap(letter) {
      const board = this.boardRenderer
      if (!board) return
      // With a board piece picked, a tap anywhere in the tray means removal, whatever letter was
      // hit.
      if (this.editSelFrom) {
        const from = viewToBoardPoint(this.editSelFrom, board.getLayout())
        const piece = board.getPieceAt(this.editSelFrom)
        // The pick stays after this refusal, so the general can still be moved to another point.
        if (piece.toLowerCase() === 'k') return toast('将帅不能移出棋盘')
        if (from && piece) board.editAnimateBoardToTray(from, piece)
        this.clearEditSel()
        this.syncFullFlag()
        return
      }
      // A second tap on the same kind puts it back; another kind simply replaces it.
      if (letter === this.editSpare) return this.clearEditSel()
      // A letter that the table lacks has a limit of 0 and is refused at once, since 0 >= 0.
      // Placing a piece ends the pick, so the next one of its kind passes this check again.
      const most = maxPieceCounts[letter] ?? 0
      if (countOf(board, letter) >= most) return toast(`该棋子已达上限 ${most} 个`)
      this.editSpare = letter
      board.setEditSelection({ ch: letter })
      soundPlayer.playSelect()
    },

    onCellTap(viewPoint) {
      const board = this.boardRenderer
      const to = board && viewToBoardPoint(viewPoint, board.getLayout())
      if (!board || !to) return
      const from = viewToBoardPoint(this.editSelFrom, board.getLayout())
      // The tray's kind wins; otherwise it is the piece on the picked point. Empty means that this
      // tap may start a pick.
      const piece = this.editSpare || board.getPieceAt(this.editSelFrom)
      if (!piece) {
        if (!board.getPieceAt(viewPoint)) return
        this.editSelFrom = { ...viewPoint }
        board.setInteractionOverlay(viewPoint, [], null)
        return soundPlayer.playSelect()
      }
      // A tap on the picked piece itself lets go of it. For a tray piece the first comparison
      // fails, so from.y isn't read.
      if (from?.x === to.x && from.y === to.y) return this.clearEditSel()
      const refused = refusal(board, piece, viewPoint, to, from)
      if (refused) return toast(refused)
      if (from) {
        // Must be read before applyMove, which puts the moving piece on this point.
        const captureToTray = board.getPieceAt(viewPoint) !== ''
        board.applyMove(formatIccsMove(from, to), { animate: true, durationMs: slideMs, captureToTray })
      } else {
        board.editAnimateTrayPlacement(piece, to)
      }
      soundPlayer.playDrop()
      this.clearEditSel()
      this.syncFullFlag()
    },

    dispatchEditStepBar(key) {
      if (key === 'fullclean') this.onFullClean()
      else if (key === 'flip') this.onEditFlip()
      else if (key === 'offensive') this.onOffensive()
      else if (key === 'fen') this.fenInputOpen = true
      else if (key === 'done') this.onEditDone()
    },

    onFullClean() {
      // A position that is neither full nor cleared is filled first, so emptying it takes two
      // taps. Side and view stay as they are.
      this.boardRenderer?.setBoard(this.isFull ? generalsOnly : startBoardFen)
      this.clearEditSel()
      this.syncFullFlag()
    },

    onEditFlip() {
      this.viewFlip = !this.viewFlip
      this.boardRenderer?.setBoardViewFlip(this.viewFlip)
      // The picked point would name another square in the turned view.
      this.clearEditSel()
    },

    onOffensive() {
      this.isOffensive = this.isOffensive ? 0 : 1
      toast(this.isOffensive ? '黑先' : '红先')
    },

    onFenSubmit(text) {
      const fen = normalizeFenText(text)
      // After a bad text the input stays open and the board untouched, so the user can correct it.
      if (!fen) return toast('fen数据不合法')
      this.loadFen(fen)
      this.fenInputOpen = false
    },

    loadFen(text) {
      this.boardRenderer?.setBoard(boardPartOf(text))
      // A closing b in either case lets black begin; a text that holds only the board part lets
      // red begin.
      this.isOffensive = / b$/i.test(text.trim()) ? 1 : 0
      this.clearEditSel()
      this.syncFullFlag()
    },

    // Resets the fields and the marks on the board together; clearing one without the other would
    // show a pick that taps no longer follow.
    clearEditSel() {
      this.editSpare = ''
      this.editSelFrom = null
      this.boardRenderer?.setEditSelection(null)
      this.boardRenderer?.setInteractionOverlay(null, [], null)
    },

    syncFullFlag() {
      // Has to run after the board has changed: the first step's label and the choice in
      // onFullClean both rest on it. Without a board the answer is false.
      this.isFull = this.boardRenderer?.getStandardBoardPart() === startBoardFen
    },
  },
})

/** An editor that begins with the start position and hands the finished one to the page. */
export interface ChessEditRecord {
  edInitBoard(): void
  onEditDone(): void
}

export interface RecordEditorPage extends EditorPage, ChessEditRecord {
  enterRecord(boardPart: string, side: SideLetter): void
}

export const chessEditRecordMixin = pageMixin<RecordEditorPage, ChessEditRecord>({
  mixins: [chessEditMixin],

  methods: {
    edInitBoard() {
      this.applyEditPosition(startBoardFen, 'w')
    },

    onEditDone() {
      const edited = validateEditFen(this.currentEditFen())
      // Holds the first failure or the outcome of the second check, so one branch below reports
      // either error.
      const opening = edited.ok ? checkOpeningNotInCheck(edited.fen) : edited
      if (opening.ok) this.enterRecord(boardPartOf(opening.fen), this.isOffensive ? 'b' : 'w')
      else toast(opening.error)
    },
  },
})
