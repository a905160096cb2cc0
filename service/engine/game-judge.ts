import type { RefereeOver, RefereeWarning } from '@/core/protocol/engine'
import { words } from '@/core/protocol/words'
import { otherSide } from '@/rules/board'
import { RepetitionJudge } from '@/rules/judge/repetition-judge'
import { hasLegalMove, isSideInCheck, legalMoves } from '@/rules/legality'
import { naturalLimitPlies, quietPliesAfter } from '@/rules/natural-limit'
import { positionAfter, type Position } from '@/rules/position'

export type GameEnd = Pick<RefereeOver, 'result' | 'reason'>

interface Stand {
  moves: readonly string[]
  position: Position
  quietPlies: number
}

/** Judges the moves of one game. It remembers the line that it was asked about: the next move costs only itself. */
export class GameJudge {
  private readonly start: Stand
  private readonly repetitions: RepetitionJudge
  private stand: Stand

  constructor(start: Position) {
    this.start = { moves: [], position: start, quietPlies: 0 }
    this.stand = this.start
    this.repetitions = new RepetitionJudge(undefined, start)
  }

  /** What the last move means: the game's end, a warning for its player, or nothing. */
  judge(moves: readonly string[]): { end?: GameEnd; warning?: RefereeWarning } {
    const { position, quietPlies } = this.follow(moves)
    const mover = otherSide(position.side)
    if (!hasLegalMove(position)) {
      return { end: { result: mover === 'red' ? 1 : 2, reason: isSideInCheck(position.board, position.side) ? words.mate : words.stalemate } }
    }
    const verdict = this.repetitions.judge(moves, mover, mover)
    if (verdict.kind === 'over') return { end: { result: verdict.result, reason: verdict.reason } }
    if (quietPlies >= naturalLimitPlies) return { end: { result: 3, reason: '60回合自然限招判和' } }
    if (verdict.kind === 'warn' && verdict.message) return { warning: { fouler: mover, reason: verdict.reason, message: verdict.message } }
    return {}
  }

  /** Where the moves lead. */
  positionAfter(moves: readonly string[]): Position {
    return this.follow(moves).position
  }

  /** What the last move does that was judged and hasn't ended the game. */
  get lastMove(): ReturnType<RepetitionJudge['lastMove']> {
    return this.repetitions.lastMove()
  }

  /** What the computer may choose from: nothing that loses by repetition, unless nothing else is left. */
  withoutLoss(moves: readonly string[], only?: readonly string[]): readonly string[] | undefined {
    const { position } = this.follow(moves)
    const choice = only ?? legalMoves(position)
    const left = choice.filter((move) => {
      const verdict = this.repetitions.judge([...moves, move], position.side, position.side)
      return verdict.kind === 'none' || verdict.result === 3
    })
    return left.length > 0 && left.length < choice.length ? left : only
  }

  private follow(moves: readonly string[]): Stand {
    const isNext = moves.length >= this.stand.moves.length && this.stand.moves.every((move, ply) => move === moves[ply])
    let { position, quietPlies, moves: { length: known } } = isNext ? this.stand : this.start
    for (; known < moves.length; known++) {
      const after = positionAfter(position, moves[known]!)
      quietPlies = quietPliesAfter(quietPlies, position, moves[known]!, after)
      position = after
    }
    this.stand = { moves, position, quietPlies }
    return this.stand
  }
}
