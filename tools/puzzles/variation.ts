/*
 * Makes new candidate positions by changing a copy of a given one, so the caller's cells stay as
 * they were. Half the time it steps back in play: a black piece returns to a square it may have
 * come from, then a red one does. Otherwise it makes one or two loose edits. An edit that breaks a
 * placement rule is dropped without another try, so the result can equal the input. Capital
 * letters are red, small ones black, and '' is an empty square.
 */
import { JudgeBoard } from '../../src/rules/judge/judge-board'
import { maxMoves, moveTo } from '../../src/rules/judge/packed-move'
import { maxPieceCounts } from '../../src/rules/placement'
import { parsePosition } from '../../src/rules/position'
import { fenOfCells, squaresFor, type Cells } from './position-cells'
import type { Random } from './random'

const letters = [...'RNCPABrncpab']
const sacrifices = [...'RRNCP']
const board = new JudgeBoard()
const list = new Uint16Array(maxMoves)

/** The position with a piece or two moved, added or removed, or with the last black and red move taken back. */
export function varyPosition(cells: Cells, random: Random): Cells {
  const varied = [...cells]
  if (random.chance(0.5)) {
    takeBackMoves(varied, random)
    return varied
  }
  for (let edits = 1 + random.below(2); edits > 0; edits--) {
    // Of the five values, 0 adds and 1 removes; 2, 3 and 4 all move a piece.
    const edit = random.below(5)
    if (edit === 0) addPiece(varied, random.pick(letters), random.pick(squaresFor('R')))
    else if (edit === 1) removePiece(varied, random)
    else movePiece(varied, random)
  }
  return varied
}

function takeBackMoves(cells: Cells, random: Random): void {
  const reached = random.pick(squaresOf(cells, /[a-z]/))
  if (!takeBack(cells, random, reached)) return
  // most often black has just taken the piece that gave check
  if (random.chance(0.6) && addPiece(cells, random.pick(sacrifices), reached)) takeBack(cells, random, reached)
  else takeBack(cells, random, random.pick(squaresOf(cells, /[A-Z]/)))
}

/** Moves the piece to a square that it may have come from. */
function takeBack(cells: Cells, random: Random, square: number): boolean {
  const letter = cells[square]
  // A move back must end on an empty square, though the generated moves may include captures. An
  // index off the board reads as undefined, not '', and drops out here too.
  const origins = originsOf(cells, square).filter((origin) => cells[origin] === '' && squaresFor(letter).includes(origin))
  if (origins.length === 0) return false
  cells[square] = ''
  cells[random.pick(origins)] = letter
  return true
}

/**
 * Pawns can't step backwards, so their origins are worked out by hand: a red pawn on 40 came from
 * 31, 39 or 41. For other pieces, the moves from the square serve as the ways back.
 */
function originsOf(cells: Cells, square: number): number[] {
  if (cells[square] === 'P') return [square - 9, square - 1, square + 1]
  if (cells[square] === 'p') return [square + 9, square - 1, square + 1]
  board.setPosition(parsePosition(fenOfCells(cells)))
  return Array.from(list.subarray(0, board.pseudoMovesFrom(square, list)), moveTo)
}

function addPiece(cells: Cells, letter: string, square: number): boolean {
  const count = cells.filter((other) => other === letter).length
  if (cells[square] !== '' || !squaresFor(letter).includes(square) || count >= (maxPieceCounts[letter] ?? 1)) return false
  cells[square] = letter
  return true
}

function removePiece(cells: Cells, random: Random): void {
  // An empty square has no character to match, so this picks a piece, and never a king.
  cells[random.pick(squaresOf(cells, /[^Kk]/))] = ''
}

function movePiece(cells: Cells, random: Random): void {
  const square = random.pick(squaresOf(cells, /./))
  if (random.chance(0.5)) {
    takeBack(cells, random, square)
    return
  }
  const target = random.pick(squaresFor(cells[square]))
  if (cells[target] !== '') return
  cells[target] = cells[square]
  cells[square] = ''
}

function squaresOf(cells: Cells, letter: RegExp): number[] {
  return cells.flatMap((cell, square) => (letter.test(cell) ? [square] : []))
}
