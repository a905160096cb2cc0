/*
 * Chooses a move by trying every legal move and every legal reply, then following at most four
 * captures and counting material by square. Scores are seen from the side to move, so each level
 * negates what the level below returns. The board is changed in place, which is why every move
 * made is taken back before the next one. All levels share one move list as a stack: each writes
 * behind its caller's moves.
 */
import type { JudgeBoard } from '../../src/rules/judge/judge-board'
import { maxMoves, moveTo, type PackedMove } from '../../src/rules/judge/packed-move'
import {
  advisor, cannon, chariot, elephant, fileOf, general, horse, kindOf, pawn, rankOf, sideOf, squareCount,
} from '../../src/rules/judge/squares'
import type { Random } from './random'

/**
 * Above any balance: a full set of one side is worth less than 6000 on its best squares.
 */
const mateScore = 20_000
const depth = 2

/**
 * Pawns and generals have no entry because `valueOn` returns for them before it looks here.
 */
const kindValues: Record<number, number> = {
  [chariot]: 900, [cannon]: 450, [horse]: 420, [elephant]: 180, [advisor]: 190,
}

/** Worth of a piece code on a square, at piece × 90 + square. */
const values = new Int16Array(16 * squareCount)
// Runs on import, so `kindValues` has to be defined above it. Codes without a kind keep 0.
for (let piece = 1; piece < 16; piece++) {
  for (let square = 0; kindOf(piece) > 0 && square < squareCount; square++) {
    values[piece * squareCount + square] = valueOn(kindOf(piece), fileOf(square), Math.abs(rankOf(square) - 9 * sideOf(piece)))
  }
}

/** Ranks count from the piece's own side: pieces belong in the middle and forward. */
function valueOn(kind: number, file: number, rank: number): number {
  // From 0 on the edge files to 4 on the middle one. A pawn there is worth 90 on rank 4, 90 + 70 +
  // 60 = 220 on rank 5 and 160 on the last rank.
  const centre = 4 - Math.abs(file - 4)
  if (kind === pawn) return 90 + (rank > 4 ? 70 + 15 * centre - (rank === 9 ? 60 : 0) : 0)
  if (kind === general) return rank === 0 && file === 4 ? 30 : 0
  if (kind === elephant || kind === advisor) return kindValues[kind] + 4 * centre
  const forward = kind === cannon ? 0 : 8 * Math.min(rank, 7)
  return kindValues[kind] + 8 * centre + forward + (rank === 0 ? -20 : 0)
}

/** A quick player that sees captures and little else: its games run into attacks and mates. */
export class QuickPlayer {
  private readonly list = new Uint16Array(64 * 128 + maxMoves)

  /** A good move, though seldom the same, or 0 when the side has none. */
  choose(board: JudgeBoard, random: Random): PackedMove {
    const end = board.legalMoves(board.stm, this.list)
    let best = 0
    let bestScore = -Infinity
    for (let index = 0; index < end; index++) {
      const move = this.list[index]
      const bonus = random.below(50)
      const undo = board.make(move)
      // Only a score above `bestScore` matters, which sets the upper limit. With a best of 120 and
      // a bonus of 30, a reply worth -90 or more ends the search of this move.
      const score = bonus - this.search(board, depth - 1, end, -mateScore, bonus - bestScore)
      board.unmake(move, undo)
      if (score > bestScore) {
        best = move
        bestScore = score
      }
    }
    return best
  }

  private search(board: JudgeBoard, left: number, start: number, low: number, high: number): number {
    if (left === 0) return this.exchange(board, 4, start, low, high)
    const { list } = this
    const end = board.legalMoves(board.stm, list, start)
    // Having no legal move loses, in check or not.
    if (end === start) return -mateScore - left
    for (let index = start; index < end && low < high; index++) {
      const undo = board.make(list[index])
      low = Math.max(low, -this.search(board, left - 1, end, -high, -low))
      board.unmake(list[index], undo)
    }
    return low
  }

  /** Only captures, and each side may stop taking. */
  private exchange(board: JudgeBoard, left: number, start: number, low: number, high: number): number {
    const { list } = this
    // Taking is voluntary, so the balance as it stands is the least this side gets.
    low = Math.max(low, balance(board))
    if (left === 0 || low >= high) return low
    let end = start
    for (let square = 0; square < squareCount; square++) {
      const piece = board.pieces[square]
      if (piece !== 0 && sideOf(piece) === board.stm) end = board.attacksFrom(square, list, end)
    }
    for (let index = start; index < end && low < high; index++) {
      // Looked up before the move is made, while the general is still on its square. The caller
      // sees -20000 and drops the capture that allowed it.
      if (kindOf(board.pieces[moveTo(list[index])]) === general) return mateScore
      const undo = board.make(list[index])
      low = Math.max(low, -this.exchange(board, left - 1, end, -high, -low))
      board.unmake(list[index], undo)
    }
    return low
  }
}

function balance(board: JudgeBoard): number {
  let score = 0
  for (let square = 0; square < squareCount; square++) {
    const piece = board.pieces[square]
    if (piece !== 0) score += sideOf(piece) === board.stm ? values[piece * squareCount + square] : -values[piece * squareCount + square]
  }
  return score
}
