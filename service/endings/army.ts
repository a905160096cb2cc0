import { squareCount } from '@/rules/judge/squares'
import { buildLineups, keyOf, places, sharedMemory, type Lineups } from './lineups'
import { addSquare, paths, reaches, turnedSquare } from './reach'

/** Line-ups with what a solver needs of them. */
export interface Army extends Lineups {
  /** The points that a line-up takes, as its own side numbers them, and as the other does. */
  points: Int32Array
  seen: Int32Array
  /** The moves without a capture that lead from each line-up to another, and those that lead to it. */
  next: Moves
  previous: Moves
}

export interface Moves {
  /** Where the moves of a line-up begin in the lists; those of the next one follow. */
  starts: Uint32Array
  lineups: Uint32Array
  /** The squares that the piece comes from and goes to. */
  pairs: Uint16Array
}

const targets = places.map((squares, kind) => Array.from({ length: squareCount }, (_, from) =>
  squares.filter((to) => reaches[(kind * squareCount + from) * squareCount + to])))

export function buildArmy(letters: string): Army {
  const lineups = buildLineups(letters)
  const { size, squares, kinds } = lineups
  const points = sharedMemory(Int32Array, 3 * size)
  const seen = sharedMemory(Int32Array, 3 * size)
  for (let at = 0; at < squares.length; at++) {
    const lineup = Math.floor(at / kinds.length)
    addSquare(points, 3 * lineup, squares[at]!)
    addSquare(seen, 3 * lineup, turnedSquare(squares[at]!))
  }
  const next = movesOf(lineups, points)
  return { ...lineups, points, seen, next, previous: turnedMoves(next, size) }
}

function movesOf({ kinds, squares, ids, size }: Lineups, points: Int32Array): Moves {
  const width = kinds.length
  const starts = sharedMemory(Uint32Array, size + 1)
  const moved = new Uint8Array(width)
  const each = (take: (lineup: number, from: number, to: number, piece: number) => void): void => {
    for (let lineup = 0; lineup < size; lineup++) {
      for (let i = 0; i < width; i++) {
        const from = squares[lineup * width + i]!
        for (const to of targets[kinds[i]!]![from]!) {
          const pair = 3 * (from * squareCount + to)
          const word = from >> 5
          let inWay = 0
          for (let j = 0; j < 3; j++) inWay |= paths[pair + j]! & points[3 * lineup + j]! & (j === word ? ~(1 << (from & 31)) : -1)
          if (inWay === 0) take(lineup, from, to, i)
        }
      }
    }
  }
  each((lineup) => void starts[lineup + 1]!++)
  for (let lineup = 0; lineup < size; lineup++) starts[lineup + 1]! += starts[lineup]!
  const lineups = sharedMemory(Uint32Array, starts[size]!)
  const pairs = sharedMemory(Uint16Array, starts[size]!)
  let at = 0
  each((lineup, from, to, piece) => {
    for (let i = 0; i < width; i++) moved[i] = squares[lineup * width + i]!
    moved[piece] = to
    lineups[at] = ids[keyOf(kinds, moved)]!
    pairs[at++] = from * squareCount + to
  })
  return { starts, lineups, pairs }
}

function turnedMoves({ starts, lineups, pairs }: Moves, size: number): Moves {
  const turned: Moves = {
    starts: sharedMemory(Uint32Array, size + 1),
    lineups: sharedMemory(Uint32Array, lineups.length),
    pairs: sharedMemory(Uint16Array, lineups.length),
  }
  for (const lineup of lineups) turned.starts[lineup + 1]!++
  for (let lineup = 0; lineup < size; lineup++) turned.starts[lineup + 1]! += turned.starts[lineup]!
  const ends = turned.starts.slice()
  for (let lineup = 0; lineup < size; lineup++) {
    for (let at = starts[lineup]!; at < starts[lineup + 1]!; at++) {
      const place = ends[lineups[at]!]!++
      turned.lineups[place] = lineup
      turned.pairs[place] = pairs[at]!
    }
  }
  return turned
}
