import { otherSide, pieceSide, type RowBoard, type Side } from '../board'
import { isLegalMove, legalTargets, makeBoardMove, pseudoLegalTargets, unmakeBoardMove } from '../legality'
import type { MovePoints } from '../move-text'
import type { BoardPoint } from '../point'

/** Bits of the flags of a move; at most one of check, mate threat and chase is set. */
export const checkFlag = 2
export const mateThreatFlag = 4
const captureFlag = 8
export const chaseFlag = 16

/** Chasing a stronger piece is a chase even when that piece is protected. */
const chaseValues: Record<string, number> = { r: 9, c: 4, n: 4, a: 2, b: 2, p: 2 }

/** The score of taking a general. */
export const mateScore = 8888

interface SearchMove {
  fx: number
  fy: number
  tx: number
  ty: number
}

const highest = 99999

/** What the move did, asked of the board after it. */
export function legacyActionFlags(board: RowBoard, move: MovePoints, captured: boolean): number {
  const mover = pieceSide(board[move.to.y][move.to.x])
  if (!mover) return 0
  const capture = captured ? captureFlag : 0
  if (searchGeneralCapture(-highest, highest, 1, board, mover) === mateScore) return checkFlag | capture
  if (searchGeneralCapture(-highest, highest, 3, board, mover) === mateScore) return mateThreatFlag | capture
  const chases = [move.to, ...discoveredChasers(board, move, mover)].some((point) => chasesAnyPiece(board, point))
  return chases ? chaseFlag | capture : capture
}

/** `mateScore` when the side to move can force the capture of a general within the depth. */
function searchGeneralCapture(alpha: number, beta: number, depth: number, board: RowBoard, side: Side): number {
  if (depth <= 0) return 0
  const moves: SearchMove[] = []
  board.forEach((row, y) => row.forEach((cell, x) => {
    if (pieceSide(cell) === side) legacyPseudoMoves(board, x, y, moves)
  }))
  for (const { fx, fy, tx, ty } of moves) {
    if (kindAt(board, { x: tx, y: ty }) === 'k') return mateScore
    const piece = board[fy][fx]
    const captured = makeBoardMove(board, fx, fy, tx, ty)
    const score = -searchGeneralCapture(-beta, -alpha, depth - 1, board, otherSide(side))
    unmakeBoardMove(board, fx, fy, tx, ty, captured, piece)
    if (score >= beta) return beta
    if (score > alpha) alpha = score
  }
  return alpha
}

/** Appends the moves of the piece, a general's capture of the general that it faces among them. */
function legacyPseudoMoves(board: RowBoard, x: number, y: number, list: SearchMove[]): void {
  for (const target of pseudoLegalTargets(board, { x, y })) list.push({ fx: x, fy: y, tx: target.x, ty: target.y })
  if (kindAt(board, { x, y }) !== 'k') return
  const isRed = pieceSide(board[y][x]) === 'red'
  const [first] = piecesToward(board, { x, y }, 0, isRed ? -1 : 1)
  if (first && board[first.y][first.x] === (isRed ? 'k' : 'K')) list.push({ fx: x, fy: y, tx: first.x, ty: first.y })
}

/** Whether the piece may take one that is worth more or unprotected. Generals and pawns never chase. */
function chasesAnyPiece(board: RowBoard, point: BoardPoint): boolean {
  const kind = kindAt(board, point)
  if (!kind || !'rncab'.includes(kind)) return false
  return legalTargets(board, point).some((target) => {
    const prey = kindAt(board, target)
    if (!prey || prey === 'k' || (prey === 'p' && !hasCrossedRiver(board, target))) return false
    if (isSafeExchange(board, point, target)) return false
    return chaseValues[prey] > chaseValues[kind] || !isProtectedAfterCapture(board, target, point)
  })
}

/** Equal pieces may trade, unless the target's capture would give up its own general. */
function isSafeExchange(board: RowBoard, attacker: BoardPoint, target: BoardPoint): boolean {
  const kind = kindAt(board, attacker)
  const side = pieceSide(board[attacker.y][attacker.x])
  if (!side || kind !== kindAt(board, target) || !'rnc'.includes(kind)) return false
  return afterMove(board, target, attacker, () => searchGeneralCapture(-highest, highest, 1, board, side) !== mateScore)
}

function isProtectedAfterCapture(board: RowBoard, target: BoardPoint, attacker: BoardPoint): boolean {
  const side = pieceSide(board[target.y][target.x])
  return afterMove(board, attacker, target, () =>
    board.some((row, y) => row.some((cell, x) => pieceSide(cell) === side && isLegalMove(board, { x, y }, target))))
}

/** The side's pieces whose line, leg or eye the move opened, or that got their screen from it. */
function discoveredChasers(board: RowBoard, move: MovePoints, side: Side): BoardPoint[] {
  const { from, to } = move
  const isOwn = (point: BoardPoint | undefined, kind: string): point is BoardPoint =>
    !!point && kindAt(board, point) === kind && pieceSide(board[point.y][point.x]) === side
  const isEnemy = (point: BoardPoint | undefined): boolean =>
    !!point && pieceSide(board[point.y]?.[point.x]) === otherSide(side)
  // both directions of the file and of the rank, each with the one behind it
  const linesThrough = (point: BoardPoint): [BoardPoint[], BoardPoint[]][] =>
    ([[0, -1], [0, 1], [1, 0], [-1, 0]] as const).map(([dx, dy]) => [
      piecesToward(board, point, dx, dy), piecesToward(board, point, -dx, -dy),
    ])

  const screened = linesThrough(to).flatMap(([near, far]) => (isOwn(near[0], 'c') && isEnemy(far[0]) ? [near[0]] : []))
  const originLines = linesThrough(from)
  const cannons = originLines.flatMap(([near, far]) => [
    ...(isOwn(near[0], 'c') && isEnemy(far[1]) ? [near[0]] : []),
    ...(isOwn(near[1], 'c') && isEnemy(far[0]) ? [near[1]] : []),
  ])
  const chariots = originLines.flatMap(([near, far]) => (isOwn(near[0], 'r') && isEnemy(far[0]) ? [near[0]] : []))
  const beyond = (dx: number, dy: number): BoardPoint => ({ x: from.x - dx, y: from.y - dy })
  const horse = ([[0, -1], [0, 1], [1, 0], [-1, 0]] as const)
    .filter(([dx, dy]) => [1, -1].some((turn) => isEnemy(beyond(dx + turn * dy, dy + turn * dx))))
    .map(([dx, dy]) => ({ x: from.x + dx, y: from.y + dy }))
    .find((point) => isOwn(point, 'n'))
  const elephant = ([[1, -1], [-1, -1], [1, 1], [-1, 1]] as const)
    .filter(([dx, dy]) => isEnemy(beyond(dx, dy)))
    .map(([dx, dy]) => ({ x: from.x + dx, y: from.y + dy }))
    .find((point) => isOwn(point, 'b'))
  return [...screened, ...cannons, ...(horse ? [horse] : []), ...chariots, ...(elephant ? [elephant] : [])]
}

function kindAt(board: RowBoard, { x, y }: BoardPoint): string {
  return (board[y]?.[x] ?? '').toLowerCase()
}

function hasCrossedRiver(board: RowBoard, { x, y }: BoardPoint): boolean {
  return pieceSide(board[y][x]) === 'red' ? y <= 4 : y >= 5
}

/** The first two pieces in a direction. */
function piecesToward(board: RowBoard, from: BoardPoint, dx: number, dy: number): BoardPoint[] {
  const found: BoardPoint[] = []
  for (let x = from.x + dx, y = from.y + dy; board[y]?.[x] !== undefined && found.length < 2; x += dx, y += dy) {
    if (board[y][x]) found.push({ x, y })
  }
  return found
}

function afterMove<T>(board: RowBoard, from: BoardPoint, to: BoardPoint, ask: () => T): T {
  const piece = board[from.y][from.x]
  const captured = makeBoardMove(board, from.x, from.y, to.x, to.y)
  const answer = ask()
  unmakeBoardMove(board, from.x, from.y, to.x, to.y, captured, piece)
  return answer
}
