export const seriesCount = 25
export const seriesLength = 200

/** How many levels there are of each mate length; they follow each other through the series in this order. */
export const rowsByMate: Readonly<Record<number, number>> = {
  1: 68, 2: 646, 3: 977, 4: 753, 5: 702, 6: 616, 7: 549, 8: 377, 9: 130, 10: 94, 11: 82, 12: 6,
}

/** The levels, counted from 0 through all series, that start with red in check. */
export const checkedLevels: readonly number[] = [levelIndex(2, 135), levelIndex(3, 112), levelIndex(16, 58)]

function levelIndex(series: number, level: number): number {
  return seriesLength * (series - 1) + level - 1
}
