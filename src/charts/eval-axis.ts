/** What a squashed score on the y axis stands for, in tens. */
export function evalAxisLabel(squashed: number): string {
  if (!Number.isFinite(squashed)) return ''
  return String(Math.sign(squashed) * 10 * Math.round(5 ** (Math.abs(squashed) / 10_000)))
}

const intervals: [upTo: number, plies: number][] = [[46, 2], [91, 4], [136, 6], [181, 8], [226, 10], [Infinity, 20]]

/** How many plies lie between two numbers on an x axis of that width. */
export function evalLabelInterval(length: number, width = Infinity): number {
  const digits = String(Math.ceil(length / 2)).length
  // In px, with a gap.
  const widest = 6 * digits + 2
  const least = (widest * length) / width
  return intervals.find(([upTo, plies]) => length <= upTo && plies >= least)?.[1] ?? 20 * Math.max(1, Math.ceil(least / 20))
}
