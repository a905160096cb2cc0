/*
 * Searches a solved table for red-to-move positions at the wanted distances and keeps the most
 * natural looking of them. findCandidates walks the pairs of lineups, adds up the oddity of both
 * armies, and keeps a short list per distance. Only the survivors' squares are turned into boards,
 * by boardOf. The table must have been made before, since it is loaded here.
 */
import { emptyBoard, type RowBoard } from '@/rules/board'
import { fileOf, rankOf } from '@/rules/judge/squares'
import { buildLineups, type Lineups } from '../../service/endings/lineups'
import type { Material } from '../../service/endings/material'
import { kindLetters, mirroredSquare, turnedSquare } from '../../service/endings/reach'
import type { TableFiles } from '../../service/endings/table-files'
import { Random } from '../puzzles/random'

/** How odd a piece stands, by its rank from its own side: what looks as if it had been played is easier to remember. */
function oddity(letter: string, square: number, isRed: boolean): number {
  const rank = rankOf(square)
  const file = fileOf(square)
  // The palace has three ranks, so three entries do: a red king on rank 2 costs 2, a black one 1.
  if (letter === 'K') return isRed ? [0, 0.5, 2][rank]! : [0, 0.2, 1][rank]!
  if (letter === 'P') return rank === 9 ? 4 : rank === 8 ? 1 : 0
  if (letter === 'A') return rank === 0 || rank === 1 ? 0 : 1
  if (letter === 'B') return rank === 0 || file === 4 ? 0 : 1
  return !isRed && rank > 5 ? 0.5 : 0
}

interface Candidate {
  board: RowBoard
  oddity: number
}

const keptPerDistance = 120

/** For each distance some positions with red to move that look natural. */
export function findCandidates(files: TableFiles, material: Material, red: string, distances: readonly number[]): Map<number, RowBoard[]> {
  const codes = files.load(material)
  const [first, second] = material.map(buildLineups) as [Lineups, Lineups]
  const redIsFirst = material[0] === red
  // The table's second half serves when red is the second army of the material.
  const start = redIsFirst ? 0 : codes.length / 2
  const random = new Random(first.size + second.size)
  const found = new Map<number, Candidate[]>(distances.map((distance) => [distance, []]))
  const counts = new Map<number, number>()
  // A table code is the distance plus one: distance 7 is looked up as 8.
  const byCode = new Map(distances.map((distance) => [distance + 1, distance]))
  // Summed once per lineup, so the inner loop merely adds two numbers.
  const odd = [first, second].map((army, i) => Float32Array.from({ length: army.size }, (_, id) =>
    sumOfOddities(army, id, (i === 0) === redIsFirst)))
  for (let one = 0; one < first.half; one++) {
    for (let other = 0; other < second.size; other++) {
      const distance = byCode.get(codes[start + one * second.size + other]!)
      if (distance === undefined) continue
      counts.set(distance, (counts.get(distance) ?? 0) + 1)
      const list = found.get(distance)!
      // A random part of an oddity point decides between positions that are equally natural.
      const total = odd[0]![one]! + odd[1]![other]! + random.below(1000) / 1000
      // Cutting only at 240 entries saves sorting at each find. sort returns the same array, so
      // setting length drops the odder 120 in place.
      if (list.length >= 2 * keptPerDistance) {
        list.sort((a, b) => a.oddity - b.oddity).length = keptPerDistance
      }
      if (list.length >= keptPerDistance && total >= list[keptPerDistance - 1]!.oddity) continue
      list.push({ board: boardOf(first, one, second, other, redIsFirst, random.chance(0.5)), oddity: total })
    }
  }
  for (const [distance, count] of counts) console.log(`  ${distance}: ${count} positions`)
  // A distance without any position keeps an empty list here, which the caller must handle.
  return new Map([...found].map(([distance, list]) => [distance, list.sort((a, b) => a.oddity - b.oddity).slice(0, keptPerDistance).map(({ board }) => board)]))
}

function sumOfOddities({ kinds, squares }: Lineups, id: number, isRed: boolean): number {
  let sum = 0
  for (let i = 0; i < kinds.length; i++) sum += oddity(kindLetters[kinds[i]!]!, squares[id * kinds.length + i]!, isRed)
  return sum
}

function boardOf(first: Lineups, one: number, second: Lineups, other: number, redIsFirst: boolean, isMirrored: boolean): RowBoard {
  const board = emptyBoard()
  const place = ({ kinds, squares }: Lineups, id: number, isRed: boolean): void => {
    for (let i = 0; i < kinds.length; i++) {
      const own = squares[id * kinds.length + i]!
      // Lineups hold squares as seen from their own side, so black's are turned before any
      // mirroring.
      const seen = isRed ? own : turnedSquare(own)
      const square = isMirrored ? mirroredSquare(seen) : seen
      const letter = kindLetters[kinds[i]!]!
      // Ranks count from red's side but row 0 is the top: rank 0 goes to row 9.
      board[9 - rankOf(square)]![fileOf(square)] = isRed ? letter : letter.toLowerCase()
    }
  }
  place(first, one, redIsFirst)
  place(second, other, !redIsFirst)
  return board
}
