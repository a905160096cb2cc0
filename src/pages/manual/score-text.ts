import type { Score } from '@/network/library/library-rows'

/** "—" without a game. */
export function rateText({ rate }: Score): string {
  return rate === null ? '—' : `${Math.round(rate * 100)}%`
}

export function gamesText({ win, draw, loss }: Score): string {
  return `${win}胜${draw}和${loss}负`
}

export function sideText(score: Score): string {
  return score.total ? `${rateText(score)}（${gamesText(score)}）` : '—'
}

/** How many games more he has won than lost. */
export function netText({ net }: { net: number }): string {
  return `净胜 ${net > 0 ? '+' : ''}${net}`
}
