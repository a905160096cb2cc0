/*
 * Turns a board into the place of its code in an ending table. The pieces of each side become
 * square numbers, these become line-up ids, and both ids with the side to move give the index.
 * Line-ups are built on first use and kept by the `Lookup`, so later positions with the same
 * armies reuse them.
 */
import type { Board } from '@/rules/board'
import { armiesOf } from '@/rules/endings/material-code'
import { squareCount } from '@/rules/judge/squares'
import type { Position } from '@/rules/position'
import { buildLineups, keyOf, type Lineups } from './lineups'
import { materialOf, type Material } from './material'
import { kindLetters, turnedSquare } from './reach'
import { codePlace } from './table'

export interface Place {
  material: Material
  /** Of the position's code in the table. */
  at: number
}

/** Finds positions in the tables. */
export class Lookup {
  private readonly lineups = new Map<string, Lineups>()

  /** Null for two pawns where they can't have come. */
  placeOf({ board, side }: Position): Place | null {
    const { red, black } = armiesOf(board.flat())
    const material = materialOf(red, black)
    const [first, second] = [this.lineupsOf(material[0]), this.lineupsOf(material[1])]
    const squares = squaresOf(board)
    // With equal armies this stays false, and red counts as the first.
    const isTurned = material[0] !== red
    const [own, other] = isTurned ? [squares.black, squares.red] : [squares.red, squares.black]
    const [one, two] = [first.ids[keyOf(first.kinds, own)]!, second.ids[keyOf(second.kinds, other)]!]
    if (one < 0 || two < 0) return null
    const at = codePlace({ first, second }, one, two)
    const firstMoves = (side === 'red') !== isTurned
    // The table's first half has the first army to move, the second half the other, each
    // `first.half * second.size` bytes long.
    return { material, at: firstMoves ? at : at + first.half * second.size }
  }

  private lineupsOf(letters: string): Lineups {
    const lineups = this.lineups.get(letters) ?? buildLineups(letters)
    this.lineups.set(letters, lineups)
    return lineups
  }
}

/** As each side numbers them, in the order of its pieces. */
function squaresOf(board: Board): { red: number[]; black: number[] } {
  const squares = { red: [] as number[], black: [] as number[] }
  for (const letter of kindLetters) {
    for (let square = 0; square < squareCount; square++) {
      // Row 0 of the board is black's back rank: a black piece at row 0, column 4 is square 85
      // here and is stored as 4.
      const piece = board[9 - Math.floor(square / 9)]![square % 9]
      if (piece === letter) squares.red.push(square)
      else if (piece === letter.toLowerCase()) squares.black.push(turnedSquare(square))
    }
  }
  return squares
}
