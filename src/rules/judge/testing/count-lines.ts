import type { JudgeBoard } from '../judge-board'
import { maxMoves } from '../packed-move'

const list = new Uint16Array(8 * maxMoves)

/** How many ways the next `depth` half-moves can go. `start` is the first free place of the common list. */
export function countLines(board: JudgeBoard, depth: number, start = 0): number {
  const end = board.legalMoves(board.stm, list, start)
  if (depth === 1) return end - start
  let lines = 0
  for (let index = start; index < end; index++) {
    const undo = board.make(list[index])
    lines += countLines(board, depth - 1, end)
    board.unmake(list[index], undo)
  }
  return lines
}
