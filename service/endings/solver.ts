import { squareCount } from '@/rules/judge/squares'
import type { Army } from './army'
import { keyOf } from './lineups'
import { between, cannonKind, facingKind, paths, reaches, turnedSquare } from './reach'
import { codeAt, codePlace, doubtful, drawn, impossible, longest, lost, suspect, type EndingTable } from './table'

/** A table that is being made, in memory that threads share. */
export interface Task {
  armies: readonly [first: Army, second: Army]
  codes: Uint8Array
  /** What the loss of a piece leads to, by its kind: with the first or the second army diminished. */
  below: readonly [first: Below, second: Below]
  /** Which codes each row holds since the last clearing, eight words a row, the second's rows after the first's; then all of them. */
  marks: Int32Array
  /** The codes before endless checks were last looked for. */
  before: Uint8Array | null
}

export type Below = readonly (SmallerTable | null)[]

export interface SmallerTable {
  table: EndingTable
  /** The armies have changed places. */
  turned: boolean
}

const turned = Uint8Array.from({ length: squareCount }, (_, square) => turnedSquare(square))
const pairCount = squareCount * squareCount

/** Whether a piece gets over the points between its own and another; `points` and `seen` are the points that are taken. */
function isWayOpen(kind: number, pair: number, points: Int32Array, mine: number, seen: Int32Array, theirs: number): boolean {
  if (!reaches[kind * pairCount + pair]) return false
  const x = between[3 * pair]! & (points[3 * mine]! | seen[3 * theirs]!)
  const y = between[3 * pair + 1]! & (points[3 * mine + 1]! | seen[3 * theirs + 1]!)
  const z = between[3 * pair + 2]! & (points[3 * mine + 2]! | seen[3 * theirs + 2]!)
  if (kind !== cannonKind) return (x | y | z) === 0
  // A cannon takes over one piece.
  const words = +(x !== 0) + +(y !== 0) + +(z !== 0)
  return words === 1 && ((x & (x - 1)) | (y & (y - 1)) | (z & (z - 1))) === 0
}

/**
 * Fills a table backwards from the ends of games. `sides` are 0 for the first army and 1 for the second; a row is a
 * line-up of the first. Threads may work on different rows at the same time: what one writes is either final or ignored
 * by the others in the same step.
 */
export class Solver {
  private readonly table: EndingTable
  private readonly armies: readonly [Army, Army]
  private readonly codes: readonly [Uint8Array, Uint8Array]
  private readonly before: readonly [Uint8Array, Uint8Array] | null
  private readonly below: Task['below']
  private readonly marks: Int32Array
  private readonly moved = new Uint8Array(16)
  private readonly left = new Uint8Array(16)
  // What the captures of a position bring.
  private quickestWin = 0
  private slowestLoss = 0
  private hasDraw = false

  constructor({ armies, codes, below, marks, before }: Task) {
    const half = codes.length / 2
    this.table = { first: armies[0], second: armies[1], codes }
    this.armies = armies
    this.codes = [codes.subarray(0, half), codes.subarray(half)]
    this.before = before && [before.subarray(0, half), before.subarray(half)]
    this.below = below
    this.marks = marks
  }

  /** Tells the impossible positions: two pieces on one point, or a general that can be taken. */
  sort(row: number): void {
    const [first, second] = this.armies
    const start = row * second.size
    for (let other = 0; other < second.size; other++) {
      const overlap =
        (first.points[3 * row]! & second.seen[3 * other]!) |
        (first.points[3 * row + 1]! & second.seen[3 * other + 1]!) |
        (first.points[3 * row + 2]! & second.seen[3 * other + 2]!)
      this.codes[0][start + other] = overlap || this.threatens(0, row, other) ? impossible : drawn
      this.codes[1][start + other] = overlap || this.threatens(1, other, row) ? impossible : drawn
    }
  }

  /** Finds what captures win, and the ends of games. */
  begin(row: number): void {
    const { size } = this.armies[1]
    for (const side of [0, 1] as const) {
      const codes = this.codes[side]
      for (let other = 0; other < size; other++) {
        const place = row * size + other
        if (codes[place] === impossible) continue
        const [mine, theirs] = side === 0 ? [row, other] : [other, row]
        this.capture(side, mine, theirs)
        const code = this.quickestWin || this.lossCode(side, mine, theirs, 0)
        if (code) this.set(side, place, code)
      }
    }
  }

  /** Carries the positions with this code to those before them. */
  spread(row: number, code: number): void {
    for (const side of [0, 1] as const) {
      if (!this.isMarked(side, row, code)) continue
      const { size } = this.armies[1]
      const codes = this.codes[side]
      const before = this.before?.[side]
      const start = row * size
      for (let other = 0; other < size; other++) {
        if (codes[start + other] !== code || (before && before[start + other]! < doubtful)) continue
        if (side === 0) this.spreadFrom(1, other, row, code)
        else this.spreadFrom(0, row, other, code)
      }
    }
  }

  /** Finds the draws in which all that holds is a check, among all of them or only the doubtful ones. */
  doubt(row: number, code: number): void {
    this.eachOf(row, code, (side, mine, theirs, place) => {
      const found = this.onlyChecksHold(side, mine, theirs) ? suspect : drawn
      if (found !== code) this.set(side, place, found)
    })
  }

  /** Clears those that the other side can't keep up, for now; answers how many. */
  clear(row: number): number {
    let count = 0
    this.eachOf(row, suspect, (side, mine, theirs, place) => {
      if (this.isKeptChecking(side, mine, theirs)) return
      this.set(side, place, doubtful)
      count++
    })
    return count
  }

  /** Whoever has nothing but endless checks has lost, by the longest of his other moves; answers how many are new. */
  condemn(row: number): number {
    let count = 0
    this.eachOf(row, suspect, (side, mine, theirs, place) => {
      let code = 0
      this.eachMove(side, mine, theirs, (_next, found) => {
        if (found < doubtful && found % 2 === 0) code = Math.max(code, found + 1)
        return true
      })
      this.capture(side, mine, theirs)
      code = Math.max(code, this.slowestLoss)
      this.set(side, place, code || doubtful)
      count += +(code > 0)
    })
    return count
  }

  private eachOf(row: number, code: number, take: (side: 0 | 1, mine: number, theirs: number, place: number) => void): void {
    const { size } = this.armies[1]
    for (const side of [0, 1] as const) {
      if (code !== drawn && !this.isMarked(side, row, code)) continue
      const codes = this.codes[side]
      for (let other = 0; other < size; other++) {
        const place = row * size + other
        if (codes[place] !== code) continue
        if (side === 0) take(0, row, other, place)
        else take(1, other, row, place)
      }
    }
  }

  private onlyChecksHold(side: 0 | 1, mine: number, theirs: number): boolean {
    let checks = false
    const onlyChecks = this.eachMove(side, mine, theirs, (next, found) => {
      if (found < doubtful) return true
      checks = true
      return this.threatens(side, next, theirs)
    })
    if (!onlyChecks || !checks) return false
    this.capture(side, mine, theirs)
    return !this.hasDraw
  }

  /** Whether the other side has an answer to each check that leads to the next one. */
  private isKeptChecking(side: 0 | 1, mine: number, theirs: number): boolean {
    const other = side === 0 ? 1 : 0
    return this.eachMove(side, mine, theirs, (next, found) => found < doubtful ||
      !this.eachMove(other, theirs, next, (answer, then) => then !== suspect || this.threatens(other, answer, next)))
  }

  /** Goes through the legal moves without a capture while `take` answers true; answers whether it always did. */
  private eachMove(side: 0 | 1, mine: number, theirs: number, take: (next: number, code: number) => boolean): boolean {
    const { starts, lineups, pairs } = this.armies[side].next
    const { seen } = this.armies[side === 0 ? 1 : 0]
    const codes = this.codes[side === 0 ? 1 : 0]
    for (let at = starts[mine]!; at < starts[mine + 1]!; at++) {
      const pair = 3 * pairs[at]!
      if ((paths[pair]! & seen[3 * theirs]!) | (paths[pair + 1]! & seen[3 * theirs + 1]!) | (paths[pair + 2]! & seen[3 * theirs + 2]!)) continue
      const next = lineups[at]!
      const code = codes[side === 0 ? codePlace(this.table, next, theirs) : codePlace(this.table, theirs, next)]!
      if (code !== impossible && !take(next, code)) return false
    }
    return true
  }

  /** The moves of `side` that end in this position. */
  private spreadFrom(side: 0 | 1, mine: number, theirs: number, code: number): void {
    const { starts, lineups, pairs } = this.armies[side].previous
    const { seen } = this.armies[side === 0 ? 1 : 0]
    const codes = this.codes[side]
    const [a, b, c] = [seen[3 * theirs]!, seen[3 * theirs + 1]!, seen[3 * theirs + 2]!]
    const isLoss = code % 2 === 1
    // What was known before endless checks were looked for stays.
    const isLater = this.before !== null
    for (let at = starts[mine]!; at < starts[mine + 1]!; at++) {
      const pair = 3 * pairs[at]!
      if ((paths[pair]! & a) | (paths[pair + 1]! & b) | (paths[pair + 2]! & c)) continue
      const from = lineups[at]!
      const place = side === 0 ? codePlace(this.table, from, theirs) : codePlace(this.table, theirs, from)
      const known = codes[place]!
      if (isLoss) {
        if (isLater ? known >= doubtful : known > code + 1) this.set(side, place, code + 1)
      } else if (known >= doubtful) {
        const found = this.lossCode(side, from, theirs, isLater ? longest : code)
        if (found || (isLater && known === drawn)) this.set(side, place, found || doubtful)
      }
    }
  }

  /** The code when every move loses, to codes up to a limit; else 0. */
  private lossCode(side: 0 | 1, mine: number, theirs: number, limit: number): number {
    const { starts, lineups, pairs } = this.armies[side].next
    const { seen } = this.armies[side === 0 ? 1 : 0]
    const codes = this.codes[side === 0 ? 1 : 0]
    const [a, b, c] = [seen[3 * theirs]!, seen[3 * theirs + 1]!, seen[3 * theirs + 2]!]
    let code = lost
    for (let at = starts[mine]!; at < starts[mine + 1]!; at++) {
      const pair = 3 * pairs[at]!
      if ((paths[pair]! & a) | (paths[pair + 1]! & b) | (paths[pair + 2]! & c)) continue
      const next = lineups[at]!
      const found = codes[side === 0 ? codePlace(this.table, next, theirs) : codePlace(this.table, theirs, next)]!
      if (found === impossible) continue
      if (found % 2 === 1 || found > limit) return 0
      if (found >= code) code = found + 1
    }
    this.capture(side, mine, theirs)
    if (this.quickestWin || this.hasDraw) return 0
    return Math.max(code, this.slowestLoss)
  }

  /** Whether a line-up gives check, or shows its general to the other. */
  private threatens(side: 0 | 1, mine: number, theirs: number): boolean {
    const { kinds, squares, points } = this.armies[side]
    const { kinds: { length: width }, squares: otherSquares, seen } = this.armies[side === 0 ? 1 : 0]
    const target = turned[otherSquares[theirs * width]!]!
    for (let i = 0; i < kinds.length; i++) {
      const kind = i === 0 ? facingKind : kinds[i]!
      const pair = squares[mine * kinds.length + i]! * squareCount + target
      if (isWayOpen(kind, pair, points, mine, seen, theirs)) return true
    }
    return false
  }

  private capture(side: 0 | 1, mine: number, theirs: number): void {
    this.quickestWin = 0
    this.slowestLoss = 0
    this.hasDraw = false
    const { kinds, squares, points } = this.armies[side]
    const { kinds: otherKinds, squares: otherSquares, seen } = this.armies[side === 0 ? 1 : 0]
    for (let j = 1; j < otherKinds.length; j++) {
      const target = turned[otherSquares[theirs * otherKinds.length + j]!]!
      for (let i = 0; i < kinds.length; i++) {
        const pair = squares[mine * kinds.length + i]! * squareCount + target
        if (isWayOpen(kinds[i]!, pair, points, mine, seen, theirs)) this.note(this.codeAfter(side, mine, theirs, i, j, target))
      }
    }
  }

  private note(code: number): void {
    if (code === impossible) return
    if (code === drawn) this.hasDraw = true
    else if (code % 2 === 0) this.slowestLoss = Math.max(this.slowestLoss, code + 1)
    else if (!this.quickestWin || code + 1 < this.quickestWin) this.quickestWin = code + 1
  }

  /** When piece `i` of one side takes piece `j` of the other. */
  private codeAfter(side: 0 | 1, mine: number, theirs: number, i: number, j: number, target: number): number {
    const { kinds, squares } = this.armies[side]
    const { kinds: otherKinds, squares: otherSquares } = this.armies[side === 0 ? 1 : 0]
    const { table, turned: isTurned } = this.below[side === 0 ? 1 : 0][otherKinds[j]!]!
    // The army that took stands first in the smaller table, or second.
    const takesFirst = (side === 0) !== isTurned
    const taker = takesFirst ? table.first : table.second
    const victim = takesFirst ? table.second : table.first
    for (let at = 0; at < kinds.length; at++) this.moved[at] = squares[mine * kinds.length + at]!
    this.moved[i] = target
    for (let at = 0, to = 0; at < otherKinds.length; at++) if (at !== j) this.left[to++] = otherSquares[theirs * otherKinds.length + at]!
    const takerId = taker.ids[keyOf(taker.kinds, this.moved)]!
    const victimId = victim.ids[keyOf(victim.kinds, this.left)]!
    return takesFirst ? codeAt(table, takerId, victimId, false) : codeAt(table, victimId, takerId, true)
  }

  private set(side: 0 | 1, place: number, code: number): void {
    if (code > longest && code < doubtful) return
    const [first, second] = this.armies
    const row = Math.floor(place / second.size)
    this.codes[side][place] = code
    // A line-up that is its own mirror image has both images in its row, but only one of them is reached from other rows.
    if (first.mirror[row] === row) this.codes[side][row * second.size + second.mirror[place - row * second.size]!] = code
    const bit = 1 << (code & 31)
    const word = 8 * (side * this.armies[0].half + row) + (code >> 5)
    if (this.marks[word]! & bit) return
    Atomics.or(this.marks, word, bit)
    Atomics.or(this.marks, this.marks.length - 8 + (code >> 5), bit)
  }

  private isMarked(side: 0 | 1, row: number, code: number): boolean {
    return (this.marks[8 * (side * this.armies[0].half + row) + (code >> 5)]! & (1 << (code & 31))) !== 0
  }
}
