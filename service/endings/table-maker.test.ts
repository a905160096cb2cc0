/*
 * Makes the tables for four materials in a temporary folder once, then holds what the reader says
 * of positions against a plain search of all moves, against its own answer one ply later and
 * against the distances of the catalogue. The positions come from one number sequence that the
 * tests share, so which ones a test gets depends on the draws made before it. The last test puts a
 * table of its own into the same folder and trims it, so it has to come after those that read.
 */
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { emptyBoard, otherSide, type RowBoard } from '@/rules/board'
import { findCatalogEntry } from '@/rules/endings/catalog'
import { isSideInCheck, legalMoves } from '@/rules/legality'
import { isPlacementLegal } from '@/rules/placement'
import { formatPosition, parsePosition, positionAfter, type Position } from '@/rules/position'
import { readPosition } from '../engine/position'
import type { EndingMove } from './ending-move'
import { Lookup } from './lookup'
import { materialOf, type Material } from './material'
import { workAlone } from './steps'
import { TableFiles } from './table-files'
import { TableMaker } from './table-maker'
import { TableReader } from './table-reader'

const folder = mkdtempSync(path.join(tmpdir(), 'endings-'))
const files = new TableFiles(folder)
const reader = new TableReader(files, () => 1e12)
beforeAll(async () => {
  const maker = new TableMaker(files, workAlone)
  for (const [one, other] of [['P', 'A'], ['N', 'A'], ['R', 'N'], ['R', 'AA']] as const) await maker.make(materialOf(one, other))
})
afterAll(() => {
  reader.close()
  rmSync(folder, { recursive: true })
})

/**
 * The fixed start makes each run draw the same positions. The state stays between 1 and 2147483646
 * and its product below 2 ** 53, so the arithmetic is exact: 7 gives 337897, and `random(9)` then
 * returns 1.
 */
let seed = 7
function random(count: number): number {
  seed = (seed * 48271) % 2147483647
  return seed % count
}

/** Some positions that can come about, with either side to move. */
function somePositions(letters: string, count: number): Position[] {
  const found: Position[] = []
  while (found.length < count) {
    const board: RowBoard = emptyBoard()
    for (const letter of letters) {
      let [x, y] = [random(9), random(10)]
      while (board[y]![x] || !isPlacementLegal(letter, x, y)) [x, y] = [random(9), random(10)]
      board[y]![x] = letter
    }
    // The side changes with each position that is kept, not with each try, so both sides get half
    // of an even count.
    const side = found.length % 2 ? 'red' : 'black'
    const kings = ['K', 'k'].map((king) => board.findIndex((row) => row.includes(king)))
    const [file, other] = kings.map((row, i) => board[row!]!.indexOf(i ? 'k' : 'K'))
    // Kings on one file are left out even with pieces between them. The side that has just moved
    // can't stand in check, or its move wasn't legal.
    if (file !== other && !isSideInCheck(board, otherSide(side))) found.push({ board, side })
  }
  return found
}

/** Whether the side to move mates, or is mated, within some plies, by trying all. */
function endsWithin(position: Position, plies: number, wins: boolean): boolean {
  const moves = legalMoves(position)
  // This comes before the limit on plies, so that a mate by the last ply still counts. Having no
  // legal move loses here even without a check.
  if (!wins && moves.length === 0) return true
  if (plies === 0) return false
  const leads = (move: string): boolean => endsWithin(positionAfter(position, move), plies - 1, !wins)
  // The winner needs one good move, the loser must have no way out, and the roles change with each
  // ply.
  return wins ? moves.some(leads) : moves.every(leads)
}

it('tells the exact distance, as trying all moves finds it', () => {
  for (const at of [...somePositions('KPka', 60), ...somePositions('KNka', 60), ...somePositions('KRkaa', 40)]) {
    const moves = reader.find(at)!
    const [best] = moves
    const text = formatPosition(at)
    expect(moves.map(({ move }) => move).sort(), text).toEqual(legalMoves(at).sort())
    // A win takes an odd number of plies and a loss an even one, hence 1 and 3 here and 2 below.
    // No best move means that the side to move has already lost.
    for (const plies of [1, 3]) expect(best?.result === 'win' && best.plies <= plies, text).toBe(endsWithin(at, plies, true))
    expect(!best || (best.result === 'loss' && best.plies <= 2), text).toBe(endsWithin(at, 2, false))
  }
})

it('counts one ply less after each best move', () => {
  for (const at of [...somePositions('KPka', 200), ...somePositions('KNka', 200), ...somePositions('KRkaa', 200)]) {
    const best = reader.find(at)![0]
    if (!best) continue
    const answer = reader.find(positionAfter(at, best.move))![0]
    const turned = { win: 'loss', draw: 'draw', loss: 'win' } as const
    const text = `${formatPosition(at)} ${best.move}`
    // `Math.max` keeps a draw at 0 plies, where one less would give -1.
    if (answer) expect([answer.result, answer.plies], text).toEqual([turned[best.result], Math.max(0, best.plies - 1)])
    else expect(best, text).toMatchObject({ result: 'win', plies: 1 })
  }
})

it('wins where the other side has only checks left, and comes to an end', () => {
  // The horse could give check for ever here.
  expect(reader.find(parsePosition('3k5/9/9/9/3n5/7R1/9/9/5K3/9 b'))![0]).toMatchObject({ result: 'loss', plies: 10 })
  const ends: (EndingMove | undefined)[] = []
  for (const at of somePositions('KRkn', 300)) {
    let here = at
    const { result, plies } = reader.find(at)![0] ?? { result: 'loss', plies: 0 }
    if (result === 'draw') continue
    for (let left = plies; left > 0; left--) here = positionAfter(here, reader.find(here)![0]!.move)
    ends.push(reader.find(here)![0])
  }
  // Draws are skipped above, so this makes sure that enough games were really played to their end.
  expect(ends.length).toBeGreaterThan(280)
  expect(ends.every((end) => end === undefined)).toBe(true)
})

it('ends the classic endings after the plies that their list tells', () => {
  for (const id of ['p-vs-k', 'n-vs-a', 'r-vs-aa', 'r-vs-n']) {
    for (const { fen, dtm } of findCatalogEntry(id)!.fens) expect(reader.find(readPosition(fen))![0], fen).toMatchObject({ result: 'win', plies: dtm })
  }
})

it('reads from the disk what was written, until others need the space', () => {
  const codes = Uint8Array.from({ length: 5000 }, (_, at) => at % 251)
  files.save(['X', ''], codes)
  expect(files.load(['X', ''])).toEqual(codes)
  files.touch(['X', ''], 0)
  const trim = (kept: Material[]) => {
    // The sum starts at -1, so the limit is one byte less than the folder holds at that moment and
    // a file has to go.
    files.trim(readdirSync(folder).reduce((sum, name) => sum + statSync(path.join(folder, name)).size, -1), kept)
    return [files.has(['X', '']), files.has(materialOf('P', 'A'))]
  }
  expect(trim([['X', ''], materialOf('N', 'A')])).toEqual([true, true])
  expect(trim([])).toEqual([false, true])
})

it('knows no place for pawns that can’t have come there', () => {
  // Before the river a pawn can't leave its file, and each file starts with one pawn, so two can't
  // stand on a3 and a4.
  expect(new Lookup().placeOf(parsePosition('4k4/9/9/9/9/P8/P8/9/9/3K5'))).toBeNull()
})
