/** What a squashed score on the y axis stands for, in tens. */
export function evalAxisLabel(squashed: number): string {
  if (!Number.isFinite(squashed)) return ''
  return String(Math.sign(squashed) * 10 * Math.round(5 ** (Math.abs(squashed) / 10_000)))
}

/** Scores of 50, and every five times as much. */
const band = 10_000

/** Whatever is higher is a mate, which needs no room of its own above it. */
const highest = 4 * band

/** Where a squashed score is drawn. */
export function heightOnAxis(squashed: number): number {
  return Math.max(-highest, Math.min(highest, squashed))
}

/** The y axis for these squashed scores, with its numbers clear of each other in that many px. */
export function evalAxis(scores: readonly number[], room: number) {
  const reach = (step: number) => {
    const most = (side: 1 | -1) => step * Math.max(1, Math.ceil(heightOnAxis(scores.reduce((top, y) => Math.max(top, side * y), 0)) / step))
    return { min: -most(-1), max: most(1), interval: step }
  }
  const fine = reach(band)
  const axis = room * band < 15 * (fine.max - fine.min) ? reach(2 * band) : fine
  return { ...axis, axisLabel: { formatter: (y: number) => (Math.abs(y) === highest ? '杀棋' : evalAxisLabel(y)) } }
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
