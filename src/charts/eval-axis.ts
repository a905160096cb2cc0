/** What a squashed score on the y axis stands for, in tens. */
export function evalAxisLabel(squashed: number): string {
  if (!Number.isFinite(squashed)) return ''
  return String(Math.sign(squashed) * 10 * Math.round(5 ** (Math.abs(squashed) / 10_000)))
}

const intervals: [upTo: number, plies: number][] = [[46, 2], [91, 4], [136, 6], [181, 8], [226, 10], [Infinity, 20]]

/** How many plies lie between two numbers on the x axis. */
export function evalLabelInterval(length: number): number {
  return intervals.find(([upTo]) => length <= upTo)?.[1] ?? 2
}
