/*
 * Finds the enemy pieces that one side threatens to win. `findChasedPieces` lists the attacks of
 * each piece, and `isChase` decides on each by legality, strength and protection, trying the
 * capture on the board and taking it back. The helpers share one move buffer, each writing behind
 * the entries still in use.
 */
import type { JudgeBoard } from './judge-board'
import { moveFrom, moveTo, packMove, type PackedMove } from './packed-move'
import { advisor, cannon, chariot, elephant, general, horse, kindOf, onOwnHalf, pawn, sideOf, squareCount } from './squares'

export interface ChasedPiece {
  id: number
  sq: number
  piece: number
  /** Square of the chasing piece, the first by square order. */
  attacker: number
}

/** Attacking a stronger piece is a chase even when that piece is protected. */
const strengths: Record<number, number> = { [chariot]: 2, [horse]: 1, [cannon]: 1, [advisor]: 0, [elephant]: 0, [pawn]: 0 }

/**
 * Shared by all calls; the results hold plain numbers, so the next call may overwrite it.
 */
const scratch = new Uint16Array(128)

/** The pieces that the side chases in the board's position, by identity. */
export function findChasedPieces(board: JudgeBoard, side: number): Map<number, ChasedPiece> {
  const chased = new Map<number, ChasedPiece>()
  for (let square = 0; square < squareCount; square++) {
    const piece = board.pieces[square]
    const kind = kindOf(piece)
    // Attacks by generals and pawns don't count as chases.
    if (piece === 0 || sideOf(piece) !== side || kind === general || kind === pawn) continue
    const end = board.attacksFrom(square, scratch)
    for (let index = 0; index < end; index++) {
      const sq = moveTo(scratch[index])
      const id = board.ids[sq]
      // Testing the id first keeps the first attacker and saves the costly legality tests.
      if (!chased.has(id) && isChase(board, scratch[index], scratch, end)) {
        chased.set(id, { id, sq, piece: board.pieces[sq], attacker: square })
      }
    }
  }
  return chased
}

function isChase(board: JudgeBoard, capture: PackedMove, list: Uint16Array, end: number): boolean {
  const attacker = kindOf(board.pieces[moveFrom(capture)])
  const piece = board.pieces[moveTo(capture)]
  const target = kindOf(piece)
  if (target === general || (target === pawn && onOwnHalf(moveTo(capture), sideOf(piece)))) return false
  if (!board.isLegalMove(capture)) return false
  // A horse on a protected chariot chases it (1 < 2); a chariot on a protected horse doesn't.
  if (strengths[attacker] < strengths[target]) return true
  if (isProtected(board, capture, sideOf(piece), list, end)) return false
  return attacker !== target || !canTakeBackFirst(board, capture, list, end)
}

function isProtected(board: JudgeBoard, capture: PackedMove, side: number, list: Uint16Array, start: number): boolean {
  const undo = board.make(capture)
  // Searched after the capture, when lines have changed; writing from `start` spares the attacks
  // that the caller still loops over.
  const end = board.attackersTo(moveTo(capture), side, list, start)
  const answered = list.subarray(start, end).some((recapture) => board.isLegalMove(recapture))
  board.unmake(capture, undo)
  return answered
}

/** Two equal pieces that attack each other offer an exchange. */
function canTakeBackFirst(board: JudgeBoard, capture: PackedMove, list: Uint16Array, start: number): boolean {
  const reverse = packMove(moveTo(capture), moveFrom(capture))
  const end = board.attacksFrom(moveTo(capture), list, start)
  // A horse blocked at the leg can't strike back, so it counts as chased.
  return list.subarray(start, end).includes(reverse) && board.isLegalMove(reverse)
}
