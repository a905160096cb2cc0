import type { RoomMove, WirePoints } from '@/core/protocol/room'
import type { MovePoints } from './move-text'
import { isOnBoard, type BoardPoint } from './point'
import { formatPosition, type Position } from './position'

/** A move as the socket carries it. */
export function toWirePoints({ from, to }: MovePoints): WirePoints {
  return { from_pos: { ...from }, to_pos: { ...to } }
}

/** The same with the position before it. */
export function toWireMove(move: MovePoints, before: Position): RoomMove['move_chess_data'] {
  return { ...toWirePoints(move), board: formatPosition(before) }
}

/** Coordinates may arrive as digit texts; a move without two points on the board is dropped. */
export function readWireMove(move: unknown): MovePoints | null {
  if (typeof move !== 'object' || move === null) return null
  const from = 'from_pos' in move ? readPoint(move.from_pos) : null
  const to = 'to_pos' in move ? readPoint(move.to_pos) : null
  return from && to ? { from, to } : null
}

function readPoint(point: unknown): BoardPoint | null {
  if (typeof point !== 'object' || point === null || !('x' in point) || !('y' in point)) return null
  const x = readCoordinate(point.x)
  const y = readCoordinate(point.y)
  return isOnBoard(x, y) ? { x, y } : null
}

function readCoordinate(value: unknown): number {
  if (typeof value === 'number') return value
  return typeof value === 'string' && value.trim() ? Number(value) : Number.NaN
}
