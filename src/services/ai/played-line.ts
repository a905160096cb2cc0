import { parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { positionAfter, type Position } from '@/rules/position'

/** The plies of a game and the position that they lead to. */
export class PlayedLine {
  readonly start: Position
  position: Position
  moves: string[] = []
  /** The engine's score of each ply as red sees it, null where there is none. */
  scores: (number | null)[] = []

  constructor(start: Position) {
    this.start = start
    this.position = start
  }

  /** The move that led to the position. */
  get lastMove(): MovePoints | null {
    return parseMoveCoords(this.moves.at(-1))
  }

  /** Answers what was taken, "" for an empty target; null when there is nothing to move. */
  play(iccs: string, score: number | null = null): { mv: MovePoints; captured: string } | null {
    const { board } = this.position
    const mv = parseMoveCoords(iccs)
    if (!mv || !board[mv.from.y][mv.from.x]) return null
    this.position = positionAfter(this.position, mv)
    this.moves.push(iccs)
    this.scores.push(score)
    return { mv, captured: board[mv.to.y][mv.to.x] }
  }

  /** The scores of the first `known` plies stay. */
  replace(moves: readonly string[], known: number): void {
    this.moves = [...moves]
    this.scores = moves.map((_, ply) => (ply < known ? this.scores[ply] : null))
    this.position = moves.reduce(positionAfter, this.start)
  }
}
