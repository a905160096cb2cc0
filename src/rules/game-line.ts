import { pieceSide, type RowBoard, type Side } from './board'
import { formatFenBoard, parseFenBoard, sideLetter, startBoardFen } from './fen'
import { isLegalMove } from './legality'
import { normalizeIccsMove, parseMoveCoords, toDigitMove, type MoveInput } from './move-text'
import { applyMoveToBoard } from './play-move'

/** Who is to move after so many plies. */
export type SideAfterPlies = (plies: number) => Side

export interface GameLine {
  initialFen: string
  moves: readonly string[]
  sideAfterPlies: SideAfterPlies
}

function firstBoard(initialFen: string): RowBoard {
  return parseFenBoard(initialFen || startBoardFen)
}

export function fenAtPly({ initialFen, moves, sideAfterPlies }: GameLine, plies: number): string {
  const board = firstBoard(initialFen)
  for (const move of moves.slice(0, Math.max(0, plies))) applyMoveToBoard(board, move)
  return `${formatFenBoard(board)} ${sideLetter(sideAfterPlies(plies))}`
}

export function pliesSinceCapture(initialFen: string, moves: readonly string[]): number {
  const board = firstBoard(initialFen)
  let count = 0
  for (const move of moves) {
    const target = parseMoveCoords(move)?.to
    const captures = !!target && board[target.y][target.x] !== ''
    applyMoveToBoard(board, move)
    count = captures ? 0 : count + 1
  }
  return count
}

/** The full position text that the engine reads, from a capture flag for every ply played. */
export function fenWithClocks(positionText: string, captures: readonly boolean[]): string {
  const quiet = captures.length - 1 - captures.lastIndexOf(true)
  return `${positionText} - - ${quiet} ${Math.round(captures.length / 2)}`
}

/** The server's moves up to the first that can't be played, and how many of them are known here. */
export function keepLegalPrefix(
  initialFen: string, sideAfterPlies: SideAfterPlies, serverMoves: readonly MoveInput[], localMoves: readonly string[],
): { keep: string[]; common: number } {
  const board = firstBoard(initialFen)
  const keep: string[] = []
  for (const move of serverMoves.map(normalizeIccsMove)) {
    const points = parseMoveCoords(move)
    if (!points || pieceSide(board[points.from.y][points.from.x]) !== sideAfterPlies(keep.length)) break
    if (!isLegalMove(board, points.from, points.to)) break
    applyMoveToBoard(board, move)
    keep.push(move)
  }
  const firstDifference = keep.findIndex((move, i) => move !== localMoves[i])
  return { keep, common: firstDifference < 0 ? keep.length : firstDifference }
}

export function toStep4List(moves: readonly MoveInput[]): string[] {
  return moves.map(toDigitMove)
}
