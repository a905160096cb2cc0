import { otherSide, type RowBoard, type Side } from '@/rules/board'
import { parseFenBoard, sideOfPosition } from '@/rules/fen'
import { parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { applyMoveToBoard } from '@/rules/play-move'

/** The plies of a game and the position that they lead to. */
export class PlayedLine {
  /** Board part and side letter. */
  readonly initialFen: string
  readonly baseSide: Side
  moves: string[] = []
  /** The engine's score of each ply as red sees it, null where there is none. */
  scores: (number | null)[] = []
  board: RowBoard

  constructor(initialFen: string) {
    this.initialFen = initialFen
    this.baseSide = sideOfPosition(initialFen)
    this.board = parseFenBoard(initialFen)
  }

  readonly sideAfterPlies = (plies: number): Side => (plies % 2 === 0 ? this.baseSide : otherSide(this.baseSide))

  get sideToMove(): Side {
    return this.sideAfterPlies(this.moves.length)
  }

  /** The move that led to the position. */
  get lastMove(): MovePoints | null {
    return parseMoveCoords(this.moves.at(-1))
  }

  /** Answers what was taken, "" for an empty target; null when there is nothing to move. */
  play(iccs: string, score: number | null = null): { mv: MovePoints; captured: string } | null {
    const target = parseMoveCoords(iccs)?.to
    const captured = target ? this.board[target.y][target.x] : ''
    const mv = applyMoveToBoard(this.board, iccs)
    if (!mv) return null
    this.moves.push(iccs)
    this.scores.push(score)
    return { mv, captured }
  }

  /** The scores of the first `known` plies stay. */
  replace(moves: readonly string[], known: number): void {
    this.moves = [...moves]
    this.scores = moves.map((_, ply) => (ply < known ? this.scores[ply] : null))
    this.board = parseFenBoard(this.initialFen)
    for (const move of moves) applyMoveToBoard(this.board, move)
  }
}
