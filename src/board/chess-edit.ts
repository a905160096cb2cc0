import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { toast } from '@/kit/dialogs'
import { boardRecognition } from '@/page-services'
import { copyBoard, isSameBoard, otherSide, type Board, type Side } from '@/rules/board'
import { formatFenBoard, parseFenBoard } from '@/rules/fen'
import { isPlacementLegal, maxPieceCounts, placementRuleMessage, tandemPawnMessage } from '@/rules/placement'
import type { BoardPoint } from '@/rules/point'
import { formatPosition, startPosition, type Position } from '@/rules/position'
import { readPositionText } from '@/rules/position-text'
import { startPositionFault } from '@/rules/start-position'
import { soundPlayer } from '@/wiring'

const generalsOnly = parseFenBoard('4k4/9/9/9/9/9/9/9/9/4K4')

interface EditButton {
  label: string
  /** Class of the icon. */
  icon: string
  run(): void
}

/**
 * The user sets up a position on a board that is `editing`: from its trays, by moving and removing pieces, or as a
 * text. `onEditDone` hears that it stands.
 */
export function useChessEdit(onEditDone: (position: Position) => void) {
  const board = shallowRef<Board>(startPosition.board)
  const sideToMove = ref<Side>('red')
  const turned = ref(false)
  /** A piece on the board, or a kind in the tray. */
  const picked = ref<BoardPoint | string | null>(null)
  const fenInputOpen = ref(false)
  let placing = false
  /** The reading of the photo that the position comes from. */
  let photoId = ''

  const isFull = computed(() => isSameBoard(board.value, startPosition.board))
  /** In the order of the bar. */
  const buttons = computed(() => ({
    fill: { ...(isFull.value ? { label: '清空棋盘', icon: 'icon-eraser' } : { label: '摆满棋盘', icon: 'icon-grid-dots' }), run: fillOrEmpty },
    turn: { label: '翻转', icon: 'icon-switch-vertical', run: turn },
    photo: { label: '拍照识谱', icon: 'icon-camera', run: () => void readPhoto() },
    mover: { ...(sideToMove.value === 'red' ? { label: '红先', icon: 'icon-shuai' } : { label: '黑先', icon: 'icon-jiang' }), run: changeMover },
    done: { label: '完成', icon: 'icon-check', run: () => onEditDone({ board: board.value, side: sideToMove.value }) },
  }) satisfies Record<string, EditButton>)

  function fillOrEmpty(): void {
    board.value = isFull.value ? generalsOnly : startPosition.board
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
    if (typeof from === 'object' && from) {
      const changed = copyBoard(board.value)
      if (changed[from.y][from.x].toLowerCase() === 'k') return toast('将帅不能移出棋盘')
      changed[from.y][from.x] = ''
      board.value = changed
      picked.value = null
    } else if (letter === from) {
      picked.value = null
    } else {
      const most = maxPieceCounts[letter] ?? 0
      if (board.value.flat().filter((cell) => cell === letter).length >= most) toast(`该棋子已达上限 ${most} 个`)
      else pick(letter)
    }
  }

  function tapSquare(to: BoardPoint): void {
    const changed = copyBoard(board.value)
    const taken = changed[to.y][to.x]
    const spare = typeof picked.value === 'string' ? picked.value : ''
    const from = typeof picked.value === 'string' ? null : picked.value
    if (!spare && !from) {
      if (taken) pick(to)
      return
    }
    if (from?.x === to.x && from.y === to.y) return void (picked.value = null)
    const letter = from ? changed[from.y][from.x] : spare
    const refusal =
      (taken === 'K' && '不能吃帅') ||
      (taken === 'k' && '不能吃将') ||
      (!isPlacementLegal(letter, to.x, to.y) && placementRuleMessage(letter, to.x, to.y)) ||
      tandemPawnMessage(changed, letter, to.x, to.y, from)
    if (refusal) return toast(refusal)
    if (from) changed[from.y][from.x] = ''
    changed[to.y][to.x] = letter
    board.value = changed
    picked.value = null
    placing = true
  }

  /** `flip` turns the board. */
  function load(position: Position, flip = turned.value): void {
    board.value = position.board
    sideToMove.value = position.side
    turned.value = flip
    picked.value = null
  }

  async function readPhoto(): Promise<void> {
    const read = await boardRecognition.readPosition()
    if (!read) return
    if (!read.position) return toast('识别结果不是合法局面')
    photoId = read.id
    load(read.position, read.reverse)
  }

  return proxyRefs({
    /** What the board shows. */
    position: computed(() => formatFenBoard(board.value)),
    turned,
    picked,
    fenInputOpen,
    buttons,
    load,
    tap: (place: BoardPoint | string) => (typeof place === 'string' ? tapTray(place) : tapSquare(place)),
    landed() {
      if (placing) soundPlayer.playDrop()
      placing = false
    },
    /** Tells the reader of photos what its position has become. */
    confirmPhoto(position: Position): void {
      boardRecognition.confirm(photoId, formatPosition(position))
      photoId = ''
    },
    onFenSubmit(text: string) {
      const typed = readPositionText(text)
      if (!typed) return toast('fen数据不合法')
      load(typed)
      fenInputOpen.value = false
    },
  })
}

/** Why a position is refused, in words for the user, if there are any; null when it isn't. */
export type EditCheck = (position: Position) => string | null | Promise<string | null>

/** An editor for the start of a game or a record: only positions that a game could begin from are finished. */
export function useChessEditRecord(enterRecord: (position: Position) => void, check: EditCheck = startPositionFault) {
  const edit = useChessEdit(async (position) => {
    const fault = await check(position)
    if (fault !== null) return toast(fault || '残局校验失败')
    edit.confirmPhoto(position)
    enterRecord(position)
  })
  return edit
}
