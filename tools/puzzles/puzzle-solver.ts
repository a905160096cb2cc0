import { JudgeBoard } from '../../src/rules/judge/judge-board'
import { capturedPiece, maxMoves, packedMoveText } from '../../src/rules/judge/packed-move'
import { black, red } from '../../src/rules/judge/squares'
import { CheckChain } from '../../src/rules/endings/check-chain'
import { parsePosition } from '../../src/rules/position'
import type { Keys } from './puzzle'
import { WinSearch } from './win-search'

const longestMate = 12

/** Finds out whether a position is a puzzle, and how good a one. */
export class PuzzleSolver {
  readonly board = new JudgeBoard()
  private readonly chain = new CheckChain()
  private readonly wins = new WinSearch()
  private readonly moves = new Uint16Array(maxMoves)

  /** False when black stands in check, which also keeps the generals apart, or red against expectation. */
  setPosition(position: string, redChecked = false): boolean {
    this.board.setPosition(parsePosition(position))
    return !this.board.inCheck(black) && this.board.inCheck(red) === redChecked
  }

  /** Whether black would mate at once if it were his turn: then red's quiet moves fail fast. */
  isBlackThreatening(): boolean {
    const { board, moves } = this
    const end = board.checkingMoves(black, moves)
    return moves.subarray(0, end).some((move) => {
      const undo = board.make(move)
      const answered = board.hasLegalMove(red)
      board.unmake(move, undo)
      return !answered
    })
  }

  /** Length of the shortest mate by checks alone, 0 for none. */
  chainLength(): number {
    return this.chain.shortest(this.board, longestMate)
  }

  countChainKeys(mate: number): number {
    return this.chain.firstMoves(this.board, mate).length
  }

  /** Whether nothing wins before the mate by checks; a search that gives up is a no. */
  isShortest(mate: number, nodes = 60_000): boolean {
    return this.wins.canWin(this.board, mate - 1, nodes) === false
  }

  /** A first move that the search gives up on counts as one that wins. More than the limit are not looked for. */
  findKeys(mate: number, limit = 3, nodes = 30_000): Keys {
    const { board, moves, wins } = this
    const found: Keys = { keys: [], quietKeys: 0, captures: false }
    const end = board.legalMoves(red, moves)
    for (let index = 0; index < end && found.keys.length <= limit; index++) {
      const move = moves[index]
      const gives = board.givesCheck(move)
      const undo = board.make(move)
      if (wins.isLost(board, mate - 1, nodes) !== false) {
        found.keys.push(packedMoveText(move))
        if (!gives) found.quietKeys++
        if (gives && capturedPiece(undo) !== 0) found.captures = true
      }
      board.unmake(move, undo)
    }
    return found
  }
}
