/*
 * Turns overlays into strings, so that two of them can be compared with a plain ===. A missing
 * point, move or overlay becomes an empty string.
 */
import type { BoardPoint } from '@/rules/point'
import type { LastMoveMark, ReviewArrow, ReviewOverlay } from './command'

// Two overlays with one key look the same on the board.

function pointKey(point: BoardPoint | null | undefined): string {
  return point ? `${point.x},${point.y}` : ''
}

export function pointsKey(points: BoardPoint[]): string {
  return points.map(pointKey).join(';')
}

export function interactionKey(selection: BoardPoint | null, hints: BoardPoint[], lastMove: LastMoveMark | null): string {
  // A piece still sliding from 1,2 gives 1,2->?, which differs from the key after it lands.
  const move = lastMove ? `${pointKey(lastMove.from)}->${pointKey(lastMove.to) || '?'}` : ''
  return `s:${pointKey(selection)}|h:${pointsKey(hints)}|m:${move}`
}

function arrowKey({ from, to, color = '', label = '' }: ReviewArrow): string {
  return `${pointKey(from)}->${pointKey(to)}|${color}|${label}`
}

export function reviewKey(overlay: ReviewOverlay | null): string {
  if (!overlay) return ''
  const { arrows, arrow, badge } = overlay
  // Follows the rule of ReviewOverlay: the single arrow counts only without a filled list, so both
  // spellings of one arrow share a key.
  const drawn = arrows?.length ? arrows : arrow ? [arrow] : []
  const keys = drawn.map(arrowKey)
  if (badge) keys.push(`b:${pointKey(badge.at)}|${badge.color ?? ''}|${badge.text}`)
  return keys.join(';')
}
