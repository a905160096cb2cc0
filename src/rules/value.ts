export function numberOr<Fallback>(value: unknown, fallback: Fallback): number | Fallback {
  if (value === null || value === undefined || value === '') return fallback
  const number = Number(value)
  return Number.isFinite(number) ? number : fallback
}

/** Names from library rows; some carry the word "undefined" where one was missing. */
export function cleanText(value: unknown): string {
  if (value === false || value === null || value === undefined) return ''
  const text = String(value).trim()
  return text.includes('undefined') ? '' : text
}

/** A share that never shows as less than 1 % unless it is 0. */
export function ratioOrMin(part: number, total: number): number {
  if (total <= 0 || part === 0) return 0
  return Math.max(0.01, part / total)
}
