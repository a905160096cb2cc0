/** A level: its board with red to move, the number of red moves of the shortest forced win, and flags. */
export type EndgameRow = readonly [board: string, mate: number, flags: number]
export type EndgameTable = readonly EndgameRow[]

/** Set when red can win in time by checks alone. */
export const chainMateFlag = 1

export function hasChainMateSolution([, , flags]: EndgameRow): boolean {
  return (flags & chainMateFlag) !== 0
}

// a file holds a level per line, board part and mate count: every one of them is won by checks
const files = import.meta.glob<string>('./series-*.txt', { query: '?raw', import: 'default' })
const tables = new Map<number, EndgameTable>()

/** The table of a series, 1 to 25: read when first asked for, then kept and shared. */
export async function loadSeriesLevels(series: number): Promise<EndgameTable> {
  const known = tables.get(series)
  if (known) return known
  const load = files[`./series-${String(series).padStart(2, '0')}.txt`]
  if (!load) throw new RangeError(`[endgame] 未知系列 ${series}`)
  const text = await load()
  const table = tables.get(series) ?? text.trimEnd().split('\n').map(rowOfLine)
  tables.set(series, table)
  return table
}

function rowOfLine(line: string): EndgameRow {
  const [board = '', mate] = line.split(' ')
  return [board, Number(mate), chainMateFlag]
}
