import { JudgeBoard } from '../../src/rules/judge/judge-board'
import { maxMoves } from '../../src/rules/judge/packed-move'
import { black, red } from '../../src/rules/judge/squares'
import { parsePosition } from '../../src/rules/position'
import type { Row } from './table-files'

const sure = 2 ** 30
const tableSize = 1 << 21
const room = 26 * 130
const nodeLimit = 50_000_000

/**
 * Proves a row of the tables by proof-number search, written apart from the generator's so that neither repeats the
 * other's faults. `phi` is what the side to move still has to show to succeed, `delta` what the other side has to; 0 is
 * success. Red succeeds by winning with the moves it has left, black by getting through them.
 */
export class RowProof {
  private nodes = 0
  private readonly board = new JudgeBoard()
  private checksOnly = false
  private phi = 0
  private delta = 0

  private readonly moves = new Uint16Array(room + maxMoves)
  private readonly phis = new Int32Array(room)
  private readonly deltas = new Int32Array(room)

  /** The positions of the line being searched. */
  private readonly line = new Int32Array(128)
  private readonly key = new Int32Array(2)
  private readonly keys = new Int32Array(2 * tableSize)
  private readonly knownPhis = new Int32Array(tableSize)
  private readonly knownDeltas = new Int32Array(tableSize)

  /** What is wrong with the row, null when all is proved. */
  faultOf(position: string, mate: number): string | null {
    const { board } = this
    board.setPosition(parsePosition(position))
    this.nodes = 0
    if (board.stm !== red || board.inCheck(black)) return 'red cannot be to move'
    if (!this.redWins(mate, true)) return `no mate by checks in ${mate}`
    const wonSooner = mate > 1 && this.redWins(mate - 1, false)
    return wonSooner === undefined ? 'undecided' : wonSooner ? `won in ${mate - 1}` : null
  }

  /** Undefined when the search gives up. */
  private redWins(movesLeft: number, checksOnly: boolean): boolean | undefined {
    this.checksOnly = checksOnly
    this.keys.fill(0)
    this.look(movesLeft, 0, 0, 0)
    if (this.phi !== 0 && this.delta !== 0) this.search(movesLeft, 0, 0, 0, sure, sure)
    return this.phi === 0 ? true : this.delta === 0 ? false : undefined
  }

  /**
   * First numbers for a position just reached, or those of the table. The line's positions from `runStart` on are those
   * since black last did something other than give check: if one comes back, that is perpetual check, and black must
   * not save himself by it.
   */
  private look(movesLeft: number, ply: number, runStart: number, start: number): void {
    const { board, line, key } = this
    const [high, low] = board.hash
    line[2 * ply] = high
    line[2 * ply + 1] = low
    key[0] = high ^ Math.imul(movesLeft + 1, 0x5bd1e995)
    key[1] = low
    for (let earlier = runStart; earlier < ply; earlier++) {
      if (line[2 * earlier] === high && line[2 * earlier + 1] === low) {
        this.settle(board.stm === red)
        return
      }
      key[0] += Math.imul(line[2 * earlier], 0x1b873593)
      key[1] += Math.imul(line[2 * earlier + 1], 0x2c1b3c6d)
    }
    const slot = key[1] & (tableSize - 1)
    if (this.keys[2 * slot] === key[0] && this.keys[2 * slot + 1] === key[1]) {
      this.phi = this.knownPhis[slot]
      this.delta = this.knownDeltas[slot]
      return
    }
    const count = this.listMoves(start) - start
    if (count === 0) {
      this.settle(false)
    } else if (movesLeft === 0) {
      this.settle(true)
    } else {
      this.phi = 1
      this.delta = count
    }
  }

  private settle(success: boolean): void {
    this.phi = success ? 0 : sure
    this.delta = success ? sure : 0
  }

  private listMoves(start: number): number {
    const { board, moves } = this
    return this.checksOnly && board.stm === red ? board.checkingMoves(red, moves, start) : board.legalMoves(board.stm, moves, start)
  }

  /** Works on the position looked at last until one of its numbers reaches its limit. */
  private search(movesLeft: number, ply: number, runStart: number, start: number, phiLimit: number, deltaLimit: number): void {
    const { board, moves, phis, deltas } = this
    const [high, low] = this.key
    const left = board.stm === red ? movesLeft - 1 : movesLeft
    const checked = board.inCheck(red)
    const end = this.listMoves(start)
    this.nodes++
    for (let index = start; index < end; index++) {
      const undo = board.make(moves[index])
      this.look(left, ply + 1, this.runAfter(checked, ply, runStart), end)
      board.unmake(moves[index], undo)
      phis[index] = this.phi
      deltas[index] = this.delta
    }
    for (;;) {
      let best = start
      let second = sure
      let sum = 0
      for (let index = start; index < end; index++) {
        sum += phis[index]
        if (index === best) continue
        if (deltas[index] < deltas[best]) {
          second = deltas[best]
          best = index
        } else {
          second = Math.min(second, deltas[index])
        }
      }
      const phi = deltas[best]
      const delta = phi === 0 ? sure : Math.min(sum, sure)
      if (phi >= phiLimit || delta >= deltaLimit || phi === 0 || delta === 0 || this.nodes > nodeLimit) {
        this.phi = phi
        this.delta = delta
        this.remember(high, low)
        return
      }
      const undo = board.make(moves[best])
      const nextRun = this.runAfter(checked, ply, runStart)
      this.look(left, ply + 1, nextRun, end)
      this.search(left, ply + 1, nextRun, end, deltaLimit - sum + phis[best], Math.min(phiLimit, 2 * second + 1))
      board.unmake(moves[best], undo)
      phis[best] = this.phi
      deltas[best] = this.delta
    }
  }

  /** Black's run of checks goes on while red is in check after black's moves. */
  private runAfter(checkedBefore: boolean, ply: number, runStart: number): number {
    const goesOn = this.board.stm === black ? checkedBefore : this.board.inCheck(red)
    return goesOn ? runStart : ply + 1
  }

  private remember(high: number, low: number): void {
    const slot = low & (tableSize - 1)
    this.keys[2 * slot] = high
    this.keys[2 * slot + 1] = low
    this.knownPhis[slot] = this.phi
    this.knownDeltas[slot] = this.delta
  }
}

let proof: RowProof | undefined

/** The job of a worker. */
export function run({ position, mate }: Row): string | null {
  proof ??= new RowProof()
  return proof.faultOf(position, mate)
}
