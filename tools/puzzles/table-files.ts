/*
 * Keeps the levels in one text file per series, in the folder of the practice page. Red is to move
 * in all of them, so writing drops the side and reading adds it again.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { seriesCount, seriesLength } from './series'

export interface Row {
  position: string
  mate: number
}

function fileOf(series: number): URL {
  const name = `series-${String(series).padStart(2, '0')}.txt`
  return new URL(`../../src/pages/practice/endgame-tables/${name}`, import.meta.url)
}

/** Writes all levels, a line each: board part and mate length. */
export function writeTables(rows: readonly Row[]): void {
  for (let series = 1; series <= seriesCount; series++) {
    // Series count from 1: series 2 takes rows 200 to 399.
    const table = rows.slice(seriesLength * (series - 1), seriesLength * series)
    writeFileSync(fileOf(series), table.map(({ position, mate }) => `${position.split(' ')[0]} ${mate}\n`).join(''))
  }
}

export function readTables(): Row[][] {
  return Array.from({ length: seriesCount }, (_, index) => {
    // Without the trim, the final line break would yield an extra row with NaN as its mate.
    const lines = readFileSync(fileOf(index + 1), 'utf8').trimEnd().split('\n')
    return lines.map((line) => ({ position: `${line.split(' ')[0]} w`, mate: Number(line.split(' ')[1]) }))
  })
}
