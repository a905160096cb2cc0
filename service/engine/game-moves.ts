import { copyBoard, otherSide, pieceSide, type Side } from '@/rules/board'
import { parseFenBoard, sideOfPosition } from '@/rules/fen'
import { isLegalMove } from '@/rules/legality'
import { formatIccsMove, parseMoveCoords } from '@/rules/move-text'
import { countQuietPlies } from '@/rules/natural-limit'
import { applyMoveToBoard } from '@/rules/play-move'
import type { Position } from './position'

const mostPlies = 2000

/** The moves of a game, read and written anew in coordinates; null unless each is legal. */
export function readGameMoves(fen: string, moves: unknown): string[] | null {
  if (!Array.isArray(moves) || moves.length > mostPlies) return null
  const board = parseFenBoard(fen)
  const read: string[] = []
  for (const move of moves) {
    const points = typeof move === 'string' ? parseMoveCoords(move) : null
    if (!points || pieceSide(board[points.from.y]![points.from.x]) !== sideAfter(fen, read.length)) return null
    if (!isLegalMove(board, points.from, points.to)) return null
    const text = formatIccsMove(points.from, points.to)
    applyMoveToBoard(board, text)
    read.push(text)
  }
  return read
}

export function isSameLine(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((move, ply) => move === other[ply])
}

export function sideAfter(fen: string, plies: number): Side {
  const first = sideOfPosition(fen)
  return plies % 2 === 0 ? first : otherSide(first)
}

/** Three cycles of the shortest repetition. */
const rememberedPlies = 12

export function positionAfter(fen: string, moves: readonly string[]): Position {
  const recent = moves.slice(-rememberedPlies)
  const before = parseFenBoard(fen)
  for (const move of moves.slice(0, moves.length - recent.length)) applyMoveToBoard(before, move)
  const board = copyBoard(before)
  for (const move of recent) applyMoveToBoard(board, move)
  return { board, side: sideAfter(fen, moves.length), quietPlies: countQuietPlies(fen, moves), past: { board: before, moves: recent } }
}
