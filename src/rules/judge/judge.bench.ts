/*
 * Times move generation and repetition judging on games it builds itself. `quietGame` plays moves
 * without captures to positions not yet seen, and inserts back-and-forth shuffles from `shuffleOf`
 * where repetitions are wanted. `judgeGame` then judges the game as it grows, one ply at a time.
 */
import { startPosition } from '../position'
import { JudgeBoard } from './judge-board'
import { maxMoves, packedMoveText, packMove, type PackedMove } from './packed-move'
import { RepetitionJudge } from './repetition-judge'
import { countLines } from './testing/count-lines'

const list = new Uint16Array(maxMoves)

function quietMoves(board: JudgeBoard): PackedMove[] {
  // Copies the moves out of the shared list, because `shuffleOf` calls this again while still
  // walking an earlier result.
  return Array.from(list.subarray(0, board.legalMoves(board.stm, list))).filter((move) => board.pieces[move >> 7] === 0)
}

/** Two moves after which both sides can go back. */
function shuffleOf(board: JudgeBoard): PackedMove[] {
  const back = (move: PackedMove): PackedMove => packMove(move >> 7, move & 127)
  for (const move of quietMoves(board)) {
    const undo = board.make(move)
    const reply = quietMoves(board).find((answer) => {
      const line = [answer, back(move), back(answer)]
      // Legality is asked before the move is made, in the position it would be played from. Even
      // an illegal move is made, so that all three can be unmade, last first.
      const undone = line.map((next) => ({ next, legal: board.isLegalMove(next), taken: board.make(next) })).reverse()
      for (const { next, taken } of undone) board.unmake(next, taken)
      return undone.every(({ legal }) => legal)
    })
    // Restores the caller's board before either outcome; the four moves are returned unplayed.
    board.unmake(move, undo)
    if (reply !== undefined) return [move, reply, back(move), back(reply)]
  }
  return []
}

/** A game of quiet moves in which positions come again only in the repetitions asked for, three rounds each. */
function quietGame(plies: number, repetitions: number): string[] {
  const board = new JudgeBoard(startPosition)
  const seen = new Set([board.key()])
  const moves: PackedMove[] = []
  const play = (move: PackedMove): void => {
    board.make(move)
    seen.add(board.key())
    moves.push(move)
  }
  let left = repetitions
  while (moves.length < plies) {
    // Spaces the shuffles evenly: 300 plies with 5 repetitions place them from plies 50, 100, 150,
    // 200 and 250.
    if (left > 0 && moves.length >= (plies * (repetitions - left + 1)) / (repetitions + 1)) {
      const shuffle = shuffleOf(board)
      // Twelve plies, an even number, so the same side is to move afterwards and the starting
      // position has stood four times.
      for (const move of [...shuffle, ...shuffle, ...shuffle]) play(move)
      left--
    }
    const choices = quietMoves(board).filter((move) => {
      const undo = board.make(move)
      // The key includes the side to move, so the same pieces with the other side to move count as
      // new.
      const isNew = !seen.has(board.key())
      board.unmake(move, undo)
      return isNew
    })
    if (choices.length === 0) break
    // Picks without randomness, so runs are comparable: at ply 1, 42 choices give index 23.
    play(choices[(moves.length * 7919) % choices.length])
  }
  // A shuffle near the end may overshoot the requested length.
  return moves.slice(0, plies).map(packedMoveText)
}

function timed(run: () => number): string {
  const start = Date.now()
  const result = run()
  return `${Date.now() - start} ms (${result})`
}

function judgeGame(moves: string[]): number {
  const judge = new RepetitionJudge()
  // Judges prefixes of 1, 2, 3 and more moves with the same judge, naming the side that made the
  // last move: red at even plies.
  const verdicts = moves.map((_, ply) => judge.judge(moves.slice(0, ply + 1), ply % 2 ? 'black' : 'red', 'red'))
  return verdicts.filter(({ kind }) => kind !== 'none').length
}

export async function bench(print: (line: string) => void): Promise<void> {
  const board = new JudgeBoard(startPosition)
  // The second run repeats the count on the same board, once the code is warm.
  print(`judge board, all lines to depth 4: ${timed(() => countLines(board, 4))}, again ${timed(() => countLines(board, 4))}`)
  for (const repetitions of [0, 1, 5]) {
    // Built outside the timer, so only judging is measured.
    const moves = quietGame(300, repetitions)
    print(`judging ${moves.length} plies with ${repetitions} repetitions (warnings): ${timed(() => judgeGame(moves))}`)
  }
}
