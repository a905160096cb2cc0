/*
 * Holds JudgeBoard against slower references: moves found by plain make and check, the lists from
 * `legalMoves` in legality, and a board built afresh from the position. Random games run these
 * comparisons at each ply, then are taken back move by move. The tests share one `list`, so a
 * result must become text before the next call writes over it.
 */
import { describe, expect, it } from 'vitest'
import { legalMoves } from '../legality'
import { formatPosition, parsePosition, startPosition } from '../position'
import { JudgeBoard } from './judge-board'
import { maxMoves, moveFrom, packedMoveText } from './packed-move'
import { otherSideCode, sideNameOf, squareCount } from './squares'
import { countLines } from './testing/count-lines'

const open = parsePosition('3k5/9/2n1c4/4R4/2r3n2/9/4P1N2/3rC4/4A4/2B1KAB1c w')
/**
 * Roomy because a ply's legal moves stay at the front while attack lists for the whole board are
 * written behind them.
 */
const list = new Uint16Array(8 * maxMoves)

function texts(end: number, start = 0): string[] {
  return Array.from(list.subarray(start, end), packedMoveText)
}

/**
 * `key()` does not read the hash, so the hash is compared separately, as are the identities and
 * the generals' squares.
 */
function stateOf(board: JudgeBoard) {
  return [board.key(), formatPosition(board.position()), board.ids.join(), board.generalSq.join(), board.hash.join()]
}

/** The side's moves by the rule itself: no shortcut decides which of them need a look at the general. */
function plainMoves(board: JudgeBoard, side: number) {
  // A separate list: `inCheck` writes to the board's own scratch list, so it cannot disturb the
  // moves being walked here.
  const moves = new Uint16Array(maxMoves)
  let end = 0
  // Squares rise from a0 rank by rank, as in `legalMoves`, because the lists are later compared in
  // order.
  for (let square = 0; square < squareCount; square++) {
    if (board.pieces[square] !== 0 && board.pieces[square] >> 3 === side) end = board.pseudoMovesFrom(square, moves, end)
  }
  const legal: string[] = []
  const checks: string[] = []
  for (const move of moves.subarray(0, end)) {
    const undo = board.make(move)
    // `make` has already passed the turn, so the side is named explicitly instead of read from
    // `stm`.
    if (!board.inCheck(side)) {
      legal.push(packedMoveText(move))
      if (board.inCheck(otherSideCode(side))) checks.push(packedMoveText(move))
    }
    board.unmake(move, undo)
  }
  return { legal, checks }
}

describe('JudgeBoard', () => {
  it('knows every line from the start position', () => {
    const board = new JudgeBoard(startPosition)
    expect(board.position()).toEqual(startPosition)
    // Rank 0 comes first, each rank from file a to i, and the letter of the side to move ends the
    // text.
    expect(board.key()).toBe(
      'RNBAKABNR' + '.'.repeat(9) + '.C.....C.P.P.P.P.P' + '.'.repeat(18) + 'p.p.p.p.p.c.....c.' + '.'.repeat(9) + 'rnbakabnrw')
    expect(texts(board.legalMoves(0, list)).slice(0, 4)).toEqual(['a0a1', 'a0a2', 'b0c2', 'b0a2'])
    // The known numbers of move sequences from the start position at depths 1 to 4.
    expect([1, 2, 3, 4].map((depth) => countLines(board, depth))).toEqual([44, 1920, 79666, 3290240])
  })

  it('agrees with the plain rules through random games, and takes every move back', () => {
    // A fixed seed replays the same games in each run.
    let seed = 7
    const random = (below: number): number => {
      // `Math.imul` keeps the low 32 bits and `>>> 0` makes them unsigned. The lowest bits of such
      // a sequence repeat quickly, so eight are dropped. From seed 7 the next is 3429651764,
      // shifted 13397077, and modulo 44 this gives 1: the first game opens with a0a2.
      seed = (Math.imul(seed, 1103515245) + 12345) >>> 0
      return (seed >>> 8) % below
    }
    for (let game = 0; game < 12; game++) {
      const board = new JudgeBoard(game % 2 ? open : startPosition)
      const played: { move: number; undo: number; before: string[] }[] = []
      for (let ply = 0; ply < 150; ply++) {
        const side = board.stm
        const plain = plainMoves(board, side)
        const checks = texts(board.checkingMoves(side, list))
        // Runs after the checks have been copied to text, since it overwrites them; its moves must
        // stay in place for the draw below.
        const end = board.legalMoves(side, list)
        expect([texts(end), checks, board.hasLegalMove(side)]).toEqual([plain.legal, plain.checks, end > 0])
        expect(texts(end).sort()).toEqual(legalMoves({ board: board.position().board, side: sideNameOf(side) }).sort())
        // Without a move to draw, `random(0)` would give NaN.
        if (end === 0) break
        for (let square = 0; square < squareCount; square++) {
          if (board.pieces[square] === 0) continue
          const other = otherSideCode(board.pieces[square] >> 3)
          const attackers = texts(board.attackersTo(square, other, list, end), end).sort()
          let last = end
          // Looks from the other end: `attackersTo` searches outward from the target, this
          // collects captures piece by piece. Captures hit enemy pieces only, so those ending on
          // this square belong to `other`.
          for (let from = 0; from < squareCount; from++) last = board.attacksFrom(from, list, last)
          // A bare square read as a packed move starts there and ends on a0: 4 reads e0a0, and its
          // first two letters name the square.
          expect(attackers).toEqual(texts(last, end).filter((text) => text.endsWith(packedMoveText(square).slice(0, 2))).sort())
          expect(board.isAttacked(square, other)).toBe(attackers.length > 0)
        }
        const move = list[random(end)]
        const id = board.ids[moveFrom(move)]
        // Taken before `make`, which runs inside the object literal below.
        const before = stateOf(board)
        played.push({ move, undo: board.make(move), before })
        expect(board.ids[move >> 7]).toBe(id)
        // The hash updated move by move must equal one built from nothing.
        expect([...board.hash]).toEqual([...new JudgeBoard(board.position()).hash])
      }
      // Last move first, since an undo value fits only the position its move produced.
      for (const { move, undo, before } of played.reverse()) {
        board.unmake(move, undo)
        expect(stateOf(board)).toEqual(before)
      }
    }
  })

  it('sees generals that face each other, but never moves onto one', () => {
    const board = new JudgeBoard(parsePosition('4k4/9/9/9/9/9/9/9/9/4K4 w'))
    expect([board.inCheck(0), board.inCheck(1)]).toEqual([true, true])
    // The open file to e9 is no move: the enemy general is barred as a target here, whereas
    // `attacksFrom` lists it.
    expect(texts(board.pseudoMovesFrom(4, list))).toEqual(['e0f0', 'e0d0', 'e0e1'])
    expect(texts(board.attacksFrom(4, list))).toEqual(['e0e9'])
    // Reuses the board, so the general squares left from the first position must be cleared.
    board.setPosition(parsePosition('9/9/9/9/9/9/9/9/9/R3K4 b'))
    expect([board.inCheck(1), board.hasLegalMove(1), board.generalSq[1]]).toEqual([false, false, -1])
  })
})
