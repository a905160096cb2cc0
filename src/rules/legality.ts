import { otherSide, pieceSide, type Board, type RowBoard, type Side } from './board'
import { formatIccsMove, type MovePoints } from './move-text'
import { boardAfterMove } from './play-move'
import { isOnBoard, type BoardPoint } from './point'
import type { Position } from './position'

type Step = readonly [dx: number, dy: number]

const straightSteps: Step[] = [[0, -1], [0, 1], [-1, 0], [1, 0]]

const pieceSteps: Record<string, Step[] | undefined> = {
  P: [[0, -1], [-1, 0], [1, 0]],
  p: [[0, 1], [-1, 0], [1, 0]],
  r: straightSteps,
  c: straightSteps,
  k: straightSteps,
  n: [[-1, -2], [1, -2], [-1, 2], [1, 2], [-2, -1], [-2, 1], [2, -1], [2, 1]],
  b: [[-2, -2], [2, 2], [2, -2], [-2, 2]],
  a: [[-1, -1], [1, 1], [1, -1], [-1, 1]],
}

function inPalace(x: number, y: number, isRed: boolean): boolean {
  return x >= 3 && x <= 5 && (isRed ? y >= 7 && y <= 9 : y >= 0 && y <= 2)
}

function isOwnHalf(y: number, isRed: boolean): boolean {
  return isRed ? y >= 5 : y <= 4
}

/** The first general found, scanning from black's back rank. */
function findGeneral(board: Board, isRed: boolean): BoardPoint | null {
  const letter = isRed ? 'K' : 'k'
  for (let y = 0; y < 10; y += 1) {
    const x = board[y].indexOf(letter)
    if (x >= 0) return { x, y }
  }
  return null
}

/** Pieces strictly between two points of one row or file, -1 when they share neither. */
function countBetween(board: Board, x1: number, y1: number, x2: number, y2: number): number {
  if (x1 !== x2 && y1 !== y2) return -1
  const dx = Math.sign(x2 - x1)
  const dy = Math.sign(y2 - y1)
  const distance = Math.abs(x2 - x1) + Math.abs(y2 - y1)
  let count = 0
  for (let i = 1; i < distance; i += 1) {
    if (board[y1 + dy * i][x1 + dx * i]) count += 1
  }
  return count
}

export function generalsFacing(board: Board): boolean {
  const red = findGeneral(board, true)
  const black = findGeneral(board, false)
  return !!red && !!black && red.x === black.x && countBetween(board, red.x, red.y, black.x, black.y) === 0
}

/** Whether the piece may move so by its kind; the safety of its own general is not asked. */
function isPseudoLegalMove(board: Board, x1: number, y1: number, x2: number, y2: number): boolean {
  const piece = board[y1]?.[x1]
  if (!piece || !isOnBoard(x2, y2) || (x1 === x2 && y1 === y2)) return false
  const side = pieceSide(piece)
  if (pieceSide(board[y2][x2]) === side) return false
  const isRed = side === 'red'
  const dx = x2 - x1
  const dy = y2 - y1
  const width = Math.abs(dx)
  const height = Math.abs(dy)
  switch (piece) {
    case 'r':
    case 'R':
      return countBetween(board, x1, y1, x2, y2) === 0
    case 'c':
    case 'C':
      return countBetween(board, x1, y1, x2, y2) === (board[y2][x2] ? 1 : 0)
    case 'n':
    case 'N':
      return width * height === 2 && !board[y1 + Math.trunc(dy / 2)][x1 + Math.trunc(dx / 2)]
    case 'b':
    case 'B':
      return width === 2 && height === 2 && isOwnHalf(y1, isRed) && isOwnHalf(y2, isRed) && !board[y1 + dy / 2][x1 + dx / 2]
    case 'a':
    case 'A':
      return width === 1 && height === 1 && inPalace(x2, y2, isRed)
    case 'k':
    case 'K':
      return width + height === 1 && inPalace(x2, y2, isRed)
    case 'p':
    case 'P':
      return height === 0 ? width === 1 && !isOwnHalf(y1, isRed) : width === 0 && dy === (isRed ? -1 : 1)
    default:
      return false
  }
}

/** A missing general counts as attacked; generals that face each other don't. */
export function isSideInCheck(board: Board, side: Side): boolean {
  const general = findGeneral(board, side === 'red')
  if (!general) return true
  const attacker = otherSide(side)
  // Asked after every move that is tried.
  for (let y = 0; y < 10; y += 1) {
    for (let x = 0; x < 9; x += 1) {
      if (pieceSide(board[y][x]) === attacker && isPseudoLegalMove(board, x, y, general.x, general.y)) return true
    }
  }
  return false
}

/** Moves the piece in place and returns what stood on the target. */
export function makeBoardMove(board: RowBoard, x1: number, y1: number, x2: number, y2: number): string {
  const captured = board[y2][x2]
  const piece = board[y1][x1]
  board[y1][x1] = ''
  board[y2][x2] = piece
  return captured
}

export function unmakeBoardMove(
  board: RowBoard, x1: number, y1: number, x2: number, y2: number, captured: string, piece: string,
): void {
  board[y2][x2] = captured
  board[y1][x1] = piece
}

function leavesGeneralSafe(board: Board, from: BoardPoint, to: BoardPoint): boolean {
  const side = pieceSide(board[from.y][from.x])
  const after = boardAfterMove(board, { from, to })
  return side !== null && !generalsFacing(after) && !isSideInCheck(after, side)
}

/** Where the piece may go by its kind, in the order of its steps and of distance. */
export function pseudoLegalTargets(board: Board, { x, y }: BoardPoint): BoardPoint[] {
  const piece = board[y]?.[x]
  if (!piece) return []
  const kind = piece.toLowerCase()
  const reach = kind === 'r' || kind === 'c' ? 9 : 1
  const targets: BoardPoint[] = []
  for (const [dx, dy] of pieceSteps[piece] ?? pieceSteps[kind] ?? []) {
    for (let i = 1; i <= reach && isOnBoard(x + dx * i, y + dy * i); i += 1) {
      if (isPseudoLegalMove(board, x, y, x + dx * i, y + dy * i)) targets.push({ x: x + dx * i, y: y + dy * i })
    }
  }
  return targets
}

export function legalTargets(board: Board, point: BoardPoint): BoardPoint[] {
  return pseudoLegalTargets(board, point).filter((target) => leavesGeneralSafe(board, point, target))
}

/** Tries this one move only, where `legalTargets` tries all of the piece. */
export function isLegalMove(board: Board, from: BoardPoint, to: BoardPoint): boolean {
  return isPseudoLegalMove(board, from.x, from.y, to.x, to.y) && leavesGeneralSafe(board, from, to)
}

/** A move that the piece could make, if it didn't give up its own general. */
export function exposesOwnGeneral(board: Board, from: BoardPoint, to: BoardPoint): boolean {
  return isPseudoLegalMove(board, from.x, from.y, to.x, to.y) && !leavesGeneralSafe(board, from, to)
}

/** Whether the side to move may play this. */
export function mayPlay({ board, side }: Position, { from, to }: MovePoints): boolean {
  return pieceSide(board[from.y]?.[from.x]) === side && isLegalMove(board, from, to)
}

function movers({ board, side }: Position): BoardPoint[] {
  const points: BoardPoint[] = []
  board.forEach((row, y) => row.forEach((cell, x) => {
    if (pieceSide(cell) === side) points.push({ x, y })
  }))
  return points
}

/** Who has none has lost, also when he isn't in check. */
export function hasLegalMove({ board, side }: Position): boolean {
  return board.some((row, y) => row.some((cell, x) =>
    pieceSide(cell) === side && pseudoLegalTargets(board, { x, y }).some((to) => leavesGeneralSafe(board, { x, y }, to))))
}

/** In coordinates. */
export function legalMoves(position: Position): string[] {
  return movers(position).flatMap((from) => legalTargets(position.board, from).map((to) => formatIccsMove(from, to)))
}
