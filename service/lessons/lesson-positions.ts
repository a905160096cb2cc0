import { startBoardFen } from '@/rules/fen'
import { JudgeBoard } from '@/rules/judge/judge-board'
import { packMoveText } from '@/rules/judge/packed-move'
import { normalizeIccsMove } from '@/rules/move-text'
import type { Core } from '../core/core'
import { positionAfterMove, positionText, type Position } from '../engine/position'
import { mirrored, openings } from '../library/openings'
import { keyOfBoard, keyOfPosition } from '../trees/position-key'
import type { Section } from './course'
import type { Lessons } from './lessons'

const anywhere = '(?2 = 0 or lesson = ?2)'
/** So far into a game a course can explain it. */
const explainedPlies = 40

/** Where the courses speak of a position; the lesson 0 stands for all of them. */
export class LessonPositions {
  private readonly core: Core
  private readonly lessons: Lessons

  constructor(core: Core, lessons: Lessons) {
    this.core = core
    this.lessons = lessons
  }

  /** What is played there, and how many lessons, or sections of the one, show the position after it. */
  moves(position: Position, lesson: number): { move: string; nums: number }[] {
    const sql = `select distinct move from lesson_position where position = ?1 and ${anywhere} and move > 0`
    const moves = this.core.store.rows(sql, keyOfPosition(positionText(position)), lesson).map(({ move }) => normalizeIccsMove(Number(move)))
    const counted = moves.map((move) => {
      const found = this.sections(keyOfPosition(positionText(positionAfterMove(position, move))), lesson)
      return { move, nums: lesson ? found.length : new Set(found.map((section) => section.lesson)).size }
    })
    return counted.sort((a, b) => b.nums - a.nums || a.move.localeCompare(b.move))
  }

  sectionsAt(position: Position, lesson: number): Section[] {
    return this.sections(keyOfPosition(positionText(position)), lesson)
  }

  /** The sections about an opening, whichever side of the board it is played on. */
  sectionsOfOpening(id: number): Section[] {
    const line = openings.find((opening) => opening.id === id)?.line
    if (!line) return []
    const found = [line, mirrored(line)].flatMap((moves) => this.sections(keysOfLine(`${startBoardFen} w`, moves).at(-1) ?? 0, 0))
    return [...new Map(found.map((section) => [section.id, section])).values()]
  }

  /** Those that go farthest along with a game. */
  sectionsAlong(fen: string, line: string): Section[] {
    const keys = keysOfLine(fen, line.match(/.{4}/g) ?? []).slice(1, explainedPlies + 1)
    const last = this.core.store.row(
      'select value from json_each(?) where exists (select 1 from lesson_position where position = value) order by key desc limit 1', JSON.stringify(keys),
    )
    return last ? this.sections(Number(last.value), 0) : []
  }

  private sections(position: number, lesson: number): Section[] {
    const sql = `select distinct section from lesson_position where position = ?1 and ${anywhere} order by section`
    return this.core.store.rows(sql, position, lesson).flatMap(({ section }) => this.lessons.section(Number(section)) ?? [])
  }
}

/** The first position and that after each move. */
function keysOfLine(fen: string, moves: readonly string[]): number[] {
  const board = new JudgeBoard(fen)
  return [keyOfBoard(board), ...moves.map((move) => {
    board.make(packMoveText(normalizeIccsMove(move)))
    return keyOfBoard(board)
  })]
}
