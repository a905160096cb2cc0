import { JudgeBoard } from '../judge/judge-board'
import { maxMoves, packedMoveText, type PackedMove } from '../judge/packed-move'
import type { Position } from '../position'

const tableSize = 1 << 18
const plyRoom = 24 * 120 + maxMoves

/** Looks for mates in which every move of the side to move gives check. What it finds out stays true, so its table is never cleared. */
export class CheckChain {
  private readonly moves = new Uint16Array(plyRoom)
  private readonly replies = new Uint16Array(plyRoom)
  private readonly locks = new Int32Array(2 * tableSize)
  /** Least number of moves that mates, 0 for unknown. */
  private readonly mates = new Uint8Array(tableSize)
  /** Largest number of moves known not to mate. */
  private readonly fails = new Uint8Array(tableSize)
  private nodesLeft = 0

  /** The number of moves of the shortest such mate, 0 for none within the limits. */
  shortest(board: JudgeBoard, maxLength: number, nodes = 3000): number {
    this.nodesLeft = nodes
    for (let length = 1; length <= maxLength; length++) {
      if (this.mated(board, length, 0)) return length
      if (this.nodesLeft <= 0) return 0
    }
    return 0
  }

  /** The first moves of all such mates of the length, or those found before the nodes run out. */
  firstMoves(board: JudgeBoard, length: number, nodes = 20_000): PackedMove[] {
    this.nodesLeft = nodes
    const end = board.checkingMoves(board.stm, this.moves)
    return Array.from(this.moves.subarray(0, end)).filter((move) => {
      const undo = board.make(move)
      const answered = length === 1 ? board.hasLegalMove(board.stm) : this.hasAnswer(board, length - 1, end)
      board.unmake(move, undo)
      return !answered
    })
  }

  private mated(board: JudgeBoard, length: number, start: number): boolean {
    if (this.nodesLeft-- <= 0) return false
    const slot = board.hash[0] & (tableSize - 1)
    const known = this.locks[2 * slot] === board.hash[0] && this.locks[2 * slot + 1] === board.hash[1]
    if (known) {
      if (this.mates[slot] !== 0 && this.mates[slot] <= length) return true
      if (this.fails[slot] >= length) return false
    }
    const found = this.tryChecks(board, length, start)
    if (!found && this.nodesLeft <= 0) return false
    if (this.locks[2 * slot] !== board.hash[0] || this.locks[2 * slot + 1] !== board.hash[1]) {
      this.locks[2 * slot] = board.hash[0]
      this.locks[2 * slot + 1] = board.hash[1]
      this.mates[slot] = 0
      this.fails[slot] = 0
    }
    if (found) this.mates[slot] = length
    else this.fails[slot] = length
    return found
  }

  private tryChecks(board: JudgeBoard, length: number, start: number): boolean {
    const { moves, replies } = this
    const end = board.checkingMoves(board.stm, moves, start)
    for (let index = start; index < end; index++) {
      const undo = board.make(moves[index])
      const count = length === 1 ? Number(board.hasLegalMove(board.stm)) : board.legalMoves(board.stm, moves, end) - end
      board.unmake(moves[index], undo)
      if (count === 0) return true
      replies[index] = count
    }
    if (length === 1) return false
    for (let index = start; index < end; index++) {
      this.bringFewestReplies(index, end)
      const check = moves[index]
      const undo = board.make(check)
      const answered = this.hasAnswer(board, length - 1, end)
      board.unmake(check, undo)
      if (!answered) return true
      if (this.nodesLeft <= 0) return false
    }
    return false
  }

  private bringFewestReplies(index: number, end: number): void {
    const { moves, replies } = this
    let best = index
    for (let other = index + 1; other < end; other++) if (replies[other] < replies[best]) best = other
    const [move, count] = [moves[best], replies[best]]
    moves[best] = moves[index]
    replies[best] = replies[index]
    moves[index] = move
    replies[index] = count
  }

  private hasAnswer(board: JudgeBoard, length: number, start: number): boolean {
    const { moves } = this
    const end = board.legalMoves(board.stm, moves, start)
    for (let index = start; index < end; index++) {
      const undo = board.make(moves[index])
      const mated = this.mated(board, length, end)
      board.unmake(moves[index], undo)
      if (!mated) return true
    }
    return false
  }
}

/** More than any level of the endgame challenge takes, and still no time to speak of. */
const enoughNodes = 300_000

/** The next move of the shortest mate by checks alone, "" for none within so many moves. */
export function nextCheck(position: Position, moves: number): string {
  const board = new JudgeBoard(position)
  const chain = new CheckChain()
  const length = chain.shortest(board, moves, enoughNodes)
  const [next] = length ? chain.firstMoves(board, length, enoughNodes) : []
  return next === undefined ? '' : packedMoveText(next)
}
