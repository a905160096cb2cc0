import type { RowBoard } from '@/rules/board'
import { isSideInCheck } from '@/rules/legality'
import { parseMoveCoords } from '@/rules/move-text'
import { positionAfter, type Position } from '@/rules/position'
import type { TableReader } from '../../service/endings/table-reader'

/** What a position teaches: where it is decided, and how it goes on. */
export interface Lesson {
  board: RowBoard
  /** The more, the better to practise on. */
  worth: number
  /** What the line is made of; positions of an ending should share little of it. */
  traits: ReadonlySet<string>
}

export function rate(reader: TableReader, board: RowBoard): number {
  const moves = reader.find({ board, side: 'red' })!
  const winning = moves.filter(({ result }) => result === 'win')
  const exact = winning.filter(({ plies }) => plies === moves[0]!.plies)
  const { from, to } = parseMoveCoords(moves[0]!.move)!
  // A first move that simply takes a piece teaches nothing, nor does a position in which every move wins in time.
  let worth = 3 / exact.length + 2 * (1 - winning.length / moves.length)
  if (board[to.y]![to.x]) worth -= 3
  if (isSideInCheck(board, 'red')) worth -= 2
  if (board[from.y]![from.x] === 'K') worth -= 0.3
  return worth
}

export function study(reader: TableReader, board: RowBoard, worth: number): Lesson {
  const traits = new Set<string>()
  let here: Position = { board, side: 'red' }
  let last = ''
  for (let ply = 0; ; ply++) {
    const best = reader.find(here)![0]
    if (!best) break
    const { from, to } = parseMoveCoords(best.move)!
    const piece = here.board[from.y]![from.x]!
    const taken = here.board[to.y]![to.x]!
    if (ply === 0) traits.add(`begins ${piece}`).add(`goes ${piece}${Math.sign(to.y - from.y)}${Math.abs(to.x - from.x) > 0 ? 'x' : ''}`)
    if (taken) traits.add(`takes ${taken}`)
    if (ply < 6 && here.side === 'red') traits.add(`soon ${piece}`)
    here = positionAfter(here, best.move)
    last = piece
  }
  traits.add(`ends ${last}`)
  traits.add(isSideInCheck(here.board, here.side) ? 'mate' : 'stalemate')
  const mated = here.board.findIndex((row) => row.includes('k'))
  traits.add(`end on ${mated} ${Math.abs(here.board[mated]!.indexOf('k') - 4)}`)
  // Mirror images look alike.
  board.forEach((row, y) => row.forEach((piece, x) => piece && traits.add(`${piece} on ${y} ${Math.abs(x - 4)}`)))
  return { board, worth, traits }
}
