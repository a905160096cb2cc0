import { numberOf, record } from '@/core/json'
import type { Wdl } from '@/core/protocol/trees'

/** Wins, draws and losses as the service sends them; 0 for whatever is no number. */
export function normalizeWdl(value: unknown): Wdl {
  const { w, h, l } = record<Wdl>(value)
  return { w: numberOf(w), h: numberOf(h), l: numberOf(l) }
}

export function wdlTotal({ w, h, l }: Wdl): number {
  return w + h + l
}

/** Shares of a bar that is full at `scale` games. Whatever has happened can be seen; what that takes is missing from the losses. */
export function wdlShares({ w, h, l }: Wdl, scale: number): Wdl {
  const win = ratioOrMin(w, scale)
  const draw = ratioOrMin(h, scale)
  return { w: win, h: draw, l: Math.min(ratioOrMin(l, scale), Math.max(0, 1 - win - draw)) }
}

function ratioOrMin(part: number, total: number): number {
  if (total <= 0 || part === 0) return 0
  return Math.max(part / total, 0.01)
}
