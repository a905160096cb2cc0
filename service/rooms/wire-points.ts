import type { WirePoints } from '@/core/protocol/room'
import { parseIccsMove } from '@/rules/move-text'

/** A move in coordinates as it travels. */
export function wirePoints(move: string): WirePoints {
  const points = parseIccsMove(move)
  if (!points) throw new Error(`bad move ${move}`)
  return { from_pos: points.from, to_pos: points.to }
}
