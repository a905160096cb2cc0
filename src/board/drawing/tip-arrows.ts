import type { BoardArrow } from '@/board/board-view'
import { cellCentre, type Spot } from '@/board/geometry'

export const labelRadius = 15

interface TipArrow {
  tail: Spot
  head: Spot
  label: string
}

interface PlacedTipArrow {
  /** Where the bar stops. */
  end: Spot
  /** Centre of the label's disc. */
  circle: Spot | null
}

export function tipArrow({ from, to, label = '' }: BoardArrow): TipArrow {
  return { tail: cellCentre(from), head: cellCentre(to), label }
}

export const distance = (one: Spot, other: Spot) => Math.hypot(one.x - other.x, one.y - other.y)

/** `length` units from one spot towards another. */
export function towards(start: Spot, goal: Spot, length: number): Spot {
  const share = length / distance(start, goal)
  return { x: start.x + (goal.x - start.x) * share, y: start.y + (goal.y - start.y) * share }
}

/** Labels sit on the arrows' targets; a later one is pulled back along its arrow until it covers no earlier one. */
export function spreadTipArrowLabels(arrows: readonly TipArrow[], radius: number): PlacedTipArrow[] {
  const placed: Spot[] = []
  return arrows.map(({ tail, head, label }) => {
    const length = distance(tail, head)
    if (!label || !length) return { end: head, circle: null }
    const pull = Math.min(freePull(head, towards(head, tail, 1), placed, 2 * radius), Math.max(0, length - radius))
    const circle = towards(head, tail, pull)
    placed.push(circle)
    return { end: circle, circle }
  })
}

/** The least pull from `head` in the direction of `next` that keeps `gap` from every placed centre. */
function freePull(head: Spot, next: Spot, placed: readonly Spot[], gap: number): number {
  const direction = { x: next.x - head.x, y: next.y - head.y }
  let pull = 0
  for (let pass = 0; pass < 8; pass++) {
    const before = pull
    for (const other of placed) {
      const away = { x: head.x - other.x, y: head.y - other.y }
      const along = away.x * direction.x + away.y * direction.y
      const reach = along ** 2 - (away.x ** 2 + away.y ** 2 - gap ** 2)
      if (reach <= 0) continue
      const [nearEnd, farEnd] = [-along - Math.sqrt(reach), -along + Math.sqrt(reach)]
      if (pull > nearEnd + 1e-6 && pull < farEnd - 1e-6) pull = farEnd
    }
    if (pull === before) break
  }
  return pull
}
