import type { JudgeBoard } from '../../src/rules/judge/judge-board'
import { capturedPiece, type PackedMove } from '../../src/rules/judge/packed-move'

const longest = 64

/**
 * The moves from a search's root to where it stands, and the defender's run of checks among them: the positions whose
 * return would be perpetual check. Before a quiet answer or a capture nothing can come back.
 */
export class SearchLine {
  readonly board: JudgeBoard
  /** The side that tries to win. */
  readonly attacker: number
  ply = 0
  /** Whether the attacker, to move, stands in check. */
  checked: boolean
  /** The position together with the attacker and the run of checks. */
  readonly key = new Int32Array(2)

  private readonly moves = new Uint16Array(longest)
  private readonly undos = new Uint16Array(longest)
  private readonly checks = new Uint8Array(longest)
  private readonly hashes = new Int32Array(2 * longest)
  private readonly runStarts = new Uint8Array(longest)
  /** Sum of the run's positions, order aside. */
  private readonly runSums = new Int32Array(2 * longest)

  constructor(board: JudgeBoard, attacker: number) {
    this.board = board
    this.attacker = attacker
    this.checked = board.stm === attacker && board.inCheck(attacker)
    this.updateKey()
  }

  play(move: PackedMove): void {
    const { board, hashes, runStarts, runSums, ply } = this
    const attacking = board.stm === this.attacker
    const wasChecked = this.checked
    const next = ply + 1
    this.moves[ply] = move
    this.checks[ply] = Number(wasChecked)
    hashes[2 * ply] = board.hash[0]
    hashes[2 * ply + 1] = board.hash[1]
    const undo = board.make(move)
    this.undos[ply] = undo
    this.ply = next
    this.checked = !attacking && board.inCheck(this.attacker)
    if (capturedPiece(undo) !== 0 || (attacking ? !wasChecked : !this.checked)) {
      runStarts[next] = next
      runSums[2 * next] = 0
      runSums[2 * next + 1] = 0
    } else {
      runStarts[next] = runStarts[ply]
      runSums[2 * next] = runSums[2 * ply] + Math.imul(hashes[2 * ply] ^ 0x3c6ef372, 0x2c1b3c6d)
      runSums[2 * next + 1] = runSums[2 * ply + 1] + Math.imul(hashes[2 * ply + 1] ^ 0x1b873593, 0x297a2d39)
    }
    this.updateKey()
  }

  takeBack(): void {
    const ply = --this.ply
    this.board.unmake(this.moves[ply], this.undos[ply])
    this.checked = this.checks[ply] === 1
    this.updateKey()
  }

  private updateKey(): void {
    const { key, board, runSums, ply } = this
    key[0] = board.hash[0] ^ runSums[2 * ply]
    key[1] = board.hash[1] ^ runSums[2 * ply + 1] ^ -this.attacker
  }

  isPerpetualCheck(): boolean {
    const { hashes, ply } = this
    const { hash } = this.board
    for (let earlier = ply - 4; earlier >= this.runStarts[ply]; earlier -= 2) {
      if (hashes[2 * earlier] === hash[0] && hashes[2 * earlier + 1] === hash[1]) return true
    }
    return false
  }
}
