import { pieceSide, type Side } from '@/rules/board'
import { parseFenBoard } from '@/rules/fen'
import { exposesOwnGeneralInView, isSideInCheck, legalTargetsInView } from '@/rules/legality'
import type { BoardPoint } from '@/rules/point'
import type { BoardMirror } from './board-mirror'

/** Closer taps are one finger that trembles. */
export const tapDebounceMs = 45

/** The piece that a player has picked and where it may go, as he sees the board. */
export interface PickedPiece {
  selection: BoardPoint | null
  hints: BoardPoint[]
}

interface BoardPlayer extends PickedPiece {
  side: Side
  isMyTurn: boolean
}

type TapMeaning =
  | { kind: 'move'; from: BoardPoint; to: BoardPoint }
  | ({ kind: 'pick' } & PickedPiece)
  /** The picked piece could go there, if it didn't give up its own general. */
  | { kind: 'refuse'; text: string }
  | { kind: 'drop' }

/** What a player means by a tap on this point of his board. */
export function meaningOfTap(
  board: Pick<BoardMirror, 'getBoard' | 'getLayout' | 'getPieceAt' | 'getStandardBoardPart'>,
  { selection, hints, side, isMyTurn }: BoardPlayer,
  point: BoardPoint,
): TapMeaning {
  if (!isMyTurn) return { kind: 'drop' }
  if (selection && hints.some((target) => isSame(target, point))) return { kind: 'move', from: selection, to: point }
  if (pieceSide(board.getPieceAt(point)) === side) {
    if (selection && isSame(selection, point)) return { kind: 'drop' }
    return { kind: 'pick', selection: point, hints: legalTargetsInView(board.getBoard(), point, board.getLayout()) }
  }
  if (selection && exposesOwnGeneralInView(board.getBoard(), selection, point, board.getLayout())) {
    const inCheck = isSideInCheck(parseFenBoard(board.getStandardBoardPart()), side)
    return { kind: 'refuse', text: inCheck ? '将军！请应将' : '不能送将，请变招' }
  }
  return { kind: 'drop' }
}

function isSame(one: BoardPoint, other: BoardPoint): boolean {
  return one.x === other.x && one.y === other.y
}
