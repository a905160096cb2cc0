import { computed, proxyRefs, ref } from 'vue'
import { toast } from '@/kit/dialogs'
import { otherSide, type Side } from '@/rules/board'
import { boardPartOf, formatFenBoard, parseFenBoard, sideLetter, sideOfPosition, startBoardFen } from '@/rules/fen'
import { isPlacementLegal, maxPieceCounts, placementRuleMessage, tandemPawnMessage } from '@/rules/placement'
import type { BoardPoint } from '@/rules/point'
import { normalizeFenText } from '@/rules/position-text'
import { boardRecognition, soundPlayer } from '@/wiring'
import { checkOpening, type PositionCheck } from './edited-position'

const generalsOnly = '4k4/9/9/9/9/9/9/9/9/4K4'

interface EditButton {
  label: string
  /** Class of the icon. */
  icon: string
  run(): void
}

/**
 * The user sets up a position on a board that is `editing`: from its trays, by moving and removing pieces, or as a
 * text. `onEditDone` hears that it stands, with the side to move behind it.
 */
export function useChessEdit(onEditDone: (fen: string) => void) {
  const position = ref(startBoardFen)
  const sideToMove = ref<Side>('red')
  const turned = ref(false)
  /** A piece on the board, or a kind in the tray. */
  const picked = ref<BoardPoint | string | null>(null)
  const fenInputOpen = ref(false)
  let placing = false
  /** The reading of the photo that the position comes from. */
  let photoId = ''

  const isFull = computed(() => position.value === startBoardFen)
  /** In the order of the bar. */
  const buttons = computed(() => ({
    fill: { ...(isFull.value ? { label: '清空棋盘', icon: 'icon-eraser' } : { label: '摆满棋盘', icon: 'icon-grid-dots' }), run: fillOrEmpty },
    turn: { label: '翻转', icon: 'icon-switch-vertical', run: turn },
    photo: { label: '拍照识谱', icon: 'icon-camera', run: () => void readPhoto() },
    mover: { ...(sideToMove.value === 'red' ? { label: '红先', icon: 'icon-shuai' } : { label: '黑先', icon: 'icon-jiang' }), run: changeMover },
    done: { label: '完成', icon: 'icon-check', run: () => onEditDone(`${position.value} ${sideLetter(sideToMove.value)}`) },
  }) satisfies Record<string, EditButton>)

  function fillOrEmpty(): void {
    position.value = isFull.value ? generalsOnly : startBoardFen
    picked.value = null
  }

  function turn(): void {
    turned.value = !turned.value
    picked.value = null
  }

  function changeMover(): void {
    sideToMove.value = otherSide(sideToMove.value)
    toast(sideToMove.value === 'red' ? '红先' : '黑先')
  }

  function pick(place: BoardPoint | string): void {
    picked.value = place
    soundPlayer.playSelect()
  }

  function tapTray(letter: string): void {
    const from = picked.value
    const board = parseFenBoard(position.value)
    if (typeof from === 'object' && from) {
      if (board[from.y][from.x].toLowerCase() === 'k') return toast('将帅不能移出棋盘')
      board[from.y][from.x] = ''
      position.value = formatFenBoard(board)
      picked.value = null
    } else if (letter === from) {
      picked.value = null
    } else {
      const most = maxPieceCounts[letter] ?? 0
      if (board.flat().filter((cell) => cell === letter).length >= most) toast(`该棋子已达上限 ${most} 个`)
      else pick(letter)
    }
  }

  function tapSquare(to: BoardPoint): void {
    const board = parseFenBoard(position.value)
    const taken = board[to.y][to.x]
    const spare = typeof picked.value === 'string' ? picked.value : ''
    const from = typeof picked.value === 'string' ? null : picked.value
    if (!spare && !from) {
      if (taken) pick(to)
      return
    }
    if (from?.x === to.x && from.y === to.y) return void (picked.value = null)
    const letter = from ? board[from.y][from.x] : spare
    const refusal =
      (taken === 'K' && '不能吃帅') ||
      (taken === 'k' && '不能吃将') ||
      (!isPlacementLegal(letter, to.x, to.y) && placementRuleMessage(letter, to.x, to.y)) ||
      tandemPawnMessage(board, letter, to.x, to.y, from)
    if (refusal) return toast(refusal)
    if (from) board[from.y][from.x] = ''
    board[to.y][to.x] = letter
    position.value = formatFenBoard(board)
    picked.value = null
    placing = true
  }

  /** A position with its side to move; `flip` turns the board. */
  function loadFen(fen: string, flip = turned.value): void {
    position.value = boardPartOf(fen) || startBoardFen
    sideToMove.value = sideOfPosition(fen)
    turned.value = flip
    picked.value = null
  }

  async function readPhoto(): Promise<void> {
    const read = await boardRecognition.readPosition()
    if (!read) return
    const fen = normalizeFenText(read.fen)
    if (!fen) return toast('识别结果不是合法局面')
    photoId = read.id
    loadFen(fen, read.reverse)
  }

  return proxyRefs({
    position,
    turned,
    picked,
    fenInputOpen,
    buttons,
    loadFen,
    tap: (place: BoardPoint | string) => (typeof place === 'string' ? tapTray(place) : tapSquare(place)),
    landed() {
      if (placing) soundPlayer.playDrop()
      placing = false
    },
    /** Tells the reader of photos what its position has become. */
    confirmPhoto(fen: string): void {
      boardRecognition.confirm(photoId, fen)
      photoId = ''
    },
    onFenSubmit(text: string) {
      const fen = normalizeFenText(text)
      if (!fen) return toast('fen数据不合法')
      loadFen(fen)
      fenInputOpen.value = false
    },
  })
}

export type EditCheck = (text: string) => PositionCheck | Promise<PositionCheck>

/** An editor for the start of a game or a record: only positions that a game could begin from are finished. */
export function useChessEditRecord(enterRecord: (fen: string) => void, check: EditCheck = checkOpening) {
  const edit = useChessEdit(async (text) => {
    const opening = await check(text)
    if (!opening.ok) return toast(opening.error || '残局校验失败')
    edit.confirmPhoto(opening.fen)
    enterRecord(opening.fen)
  })
  return edit
}
