/** A figure of some statistic as the service sends it; -1 for what is missing or no number. */
export function parseStatNumber(value: unknown): number {
  if (value === undefined || value === null || value === '') return -1
  const number = Number(value)
  return Number.isFinite(number) ? number : -1
}

/** The share of won games, "-" before the first one. */
export function winRateText(rate: unknown, games: unknown): string {
  return parseStatNumber(games) > 0 ? `${Math.round(Math.max(0, parseStatNumber(rate)) * 100)}%` : '-'
}

/** `empty` stands for what is missing; figures below 0 mean that as well. */
export function formatStatNumber(value: unknown, { empty = '-', decimals }: { empty?: string; decimals?: number } = {}): string {
  const number = parseStatNumber(value)
  if (number < 0) return empty
  return decimals === undefined ? String(number) : number.toFixed(decimals)
}
