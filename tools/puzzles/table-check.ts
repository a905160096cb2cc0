/*
 * Checks the tables without searching for mates: their size, the spelling and order of the levels,
 * repeats, and whether each position could stand on a board. Faults are collected as text instead
 * of thrown, so one run reports them all, at most one for each level.
 */
import { JudgeBoard } from '../../src/rules/judge/judge-board'
import { black, fileOf, rankOf, red } from '../../src/rules/judge/squares'
import { isPlacementLegal, maxPieceCounts } from '../../src/rules/placement'
import { parsePosition } from '../../src/rules/position'
import { cellsOfFen, countPieces, fenOfCells, hasTandemPawns, mirrorCells, type Cells } from './position-cells'
import { checkedLevels, rowsByMate, seriesCount, seriesLength } from './series'
import type { Row } from './table-files'

/** A level comes after the first capture. */
const mostPieces = 31

/** What is wrong with the tables, apart from what takes a search to see. */
export function faultsOfTables(tables: readonly Row[][]): string[] {
  const faults: string[] = []
  if (tables.length !== seriesCount || tables.some((table) => table.length !== seriesLength)) faults.push('wrong size')
  // The mate length due at each level: 68 ones, then 646 twos from level 68 on, 5000 in all.
  const lengths = Object.entries(rowsByMate).flatMap(([mate, count]) => Array.from({ length: count }, () => Number(mate)))
  const seen = new Set<string>()
  tables.flat().forEach((row, level) => {
    const cells = cellsOfFen(row.position)
    const twins = [fenOfCells(cells), fenOfCells(mirrorCells(cells))]
    // The spelling comes first because repeats are found by comparing text. Looking up both twins
    // finds a mirrored repeat although only the position itself is stored.
    const fault = twins[0] !== row.position ? 'not written in the usual form'
      : twins.some((twin) => seen.has(twin)) ? 'there twice'
      : row.mate !== lengths[level] ? `mate in ${row.mate} in the place of ${lengths[level]}`
      : faultOfPosition(cells, checkedLevels.includes(level))
    if (fault) faults.push(`${row.position}: ${fault}`)
    seen.add(twins[0])
  })
  return faults
}

function faultOfPosition(cells: Cells, redChecked: boolean): string | null {
  // Placement counts rows from the top, so rank 9 is row 0.
  const misplaced = cells.some((letter, square) => letter !== '' && !isPlacementLegal(letter, fileOf(square), 9 - rankOf(square)))
  if (misplaced || hasTandemPawns(cells)) return 'a piece cannot stand there'
  const tooMany = [...'KABNRCPkabnrcp'].some((letter) => {
    return cells.filter((other) => other === letter).length > (maxPieceCounts[letter] ?? 1)
  })
  if (tooMany || countPieces(cells) > mostPieces || !cells.includes('K') || !cells.includes('k')) return 'no set of pieces'
  const board = new JudgeBoard(parsePosition(fenOfCells(cells)))
  // With red to move, black's general could be taken at once.
  if (board.inCheck(black)) return 'black is in check'
  return board.inCheck(red) === redChecked ? null : 'red is in check, or should be'
}
