import { JudgeBoard } from '@/rules/judge/judge-board'
import { packMoveText } from '@/rules/judge/packed-move'
import { normalizeIccsMove, toDigitMove } from '@/rules/move-text'
import { isSamePosition, parsePosition, positionAfter, startPosition, type Position } from '@/rules/position'
import type { Core } from '../core/core'
import { isProven } from '../library/habits'
import { mirrored, openings } from '../trees/openings'
import { keyOfBoard, keyOfPosition } from '../trees/position-key'
import type { Section } from './course'
import type { Lessons } from './lessons'

const anywhere = '(?2 = 0 or lesson = ?2)'
/** So far into a game a course can explain it. */
const explainedPlies = 40

/** Where the courses speak of a position, whichever side of the board it is played on; the lesson 0 stands for all of them. */
export class LessonPositions {
  private readonly core: Core
  private readonly lessons: Lessons

  constructor(core: Core, lessons: Lessons) {
    this.core = core
    this.lessons = lessons
  }

  /** What is played there, and how many lessons, or sections of the one, show the position after it. */
  moves(position: Position, lesson: number): { move: string; nums: number }[] {
    const image = mirrorImage(position)
    const digits = [...this.played(position, lesson), ...(isSamePosition(image, position) ? [] : mirrored(this.played(image, lesson)))]
    const counted = [...new Set(digits)].map((step) => {
      const move = normalizeIccsMove(step)
      const found = this.sectionsAt(positionAfter(position, move), lesson)
      return { move, nums: lesson ? found.length : new Set(found.map((section) => section.lesson)).size }
    })
    // Some are shown as mistakes: of two that are spoken of as often the sound one comes first.
    const soundness = ({ move }: { move: string }) => Number(isProven(position, move))
    return counted.sort((a, b) => b.nums - a.nums || soundness(b) - soundness(a) || a.move.localeCompare(b.move))
  }

  sectionsAt(position: Position, lesson: number): Section[] {
    return this.sections(keysOfLine(position, [])[0], lesson)
  }

  sectionsOfOpening(id: number): Section[] {
    const line = openings.find((opening) => opening.id === id)?.line
    return line ? this.sections(keysOfLine(startPosition, line).at(-1), 0) : []
  }

  /** Those that go farthest along with a game. */
  sectionsAlong(fen: string, line: string): Section[] {
    const keys = keysOfLine(parsePosition(fen), line.match(/.{4}/g) ?? []).slice(1, explainedPlies + 1)
    const last = this.core.store.row(
      'select key from json_each(?) where exists (select 1 from lesson_position where position in (value ->> 0, value ->> 1)) order by key desc limit 1',
      JSON.stringify(keys),
    )
    return last ? this.sections(keys[Number(last.key)], 0) : []
  }

  /** Four digits a move. */
  private played(position: Position, lesson: number): string[] {
    const rows = this.core.store.rows(`select distinct move from lesson_position where position = ?1 and ${anywhere} and move > 0`, keyOfPosition(position), lesson)
    return rows.map(({ move }) => toDigitMove(Number(move)))
  }

  private sections([here, there]: Keys = [0, 0], lesson: number): Section[] {
    const sql = `select section from lesson_position where position in (?1, ?3) and ${anywhere}
      union select section from lesson_task where position in (?1, ?3) and ${anywhere} order by section`
    return this.core.store.rows(sql, here, lesson, there).flatMap(({ section }) => this.lessons.section(Number(section)) ?? [])
  }
}

/** Of a position and of its mirror image. */
type Keys = readonly [here: number, there: number]

/** Of the first position and of that after each move. */
function keysOfLine(start: Position, moves: readonly string[]): Keys[] {
  const board = new JudgeBoard(start)
  const image = new JudgeBoard(mirrorImage(start))
  const imageMoves = mirrored(moves)
  const keys = (): Keys => [keyOfBoard(board), keyOfBoard(image)]
  return [keys(), ...moves.map((move, ply) => {
    board.make(packMoveText(normalizeIccsMove(move)))
    image.make(packMoveText(normalizeIccsMove(imageMoves[ply])))
    return keys()
  })]
}

/** Left and right change places. */
function mirrorImage({ board, side }: Position): Position {
  return { board: board.map((row) => [...row].reverse()), side }
}
