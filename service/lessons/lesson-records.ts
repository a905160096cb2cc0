/*
 * Turns the move tree of a section into a stored record and an index of its positions, and answers
 * which records a section has and who may open them. `add` writes the record, the row that ties it
 * to the section, and the position rows that `LessonPositions` searches. The readers go through
 * that tie, so a record without one opens for nobody here.
 */
import { originLesson, type RecordMove } from '@/core/protocol/records'
import { JudgeBoard } from '@/rules/judge/judge-board'
import { packMoveText } from '@/rules/judge/packed-move'
import { normalizeIccsMove } from '@/rules/move-text'
import { parsePosition } from '@/rules/position'
import type { Core } from '../core/core'
import type { Records } from '../records/records'
import { readMoves, stepAt, type SavedTree } from '../records/saved-tree'
import { keyOfBoard } from '../trees/position-key'
import type { Section } from './course'
import type { Lessons } from './lessons'
import type { Possessions } from './possessions'

interface Parts {
  lessons: Lessons
  possessions: Possessions
  records: Records
}

/** The lines of sections as records to click through. */
export class LessonRecords {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  add(section: Section, tree: SavedTree): void {
    const { lessons, records } = this.parts
    const record = records.keep({
      ...tree, origin: originLesson, result: 4, at: section.at, open: 0, redname: '', blackname: '', reason: '',
      title: `${lessons.need(section.lesson).bookname} · ${section.title}`,
    })
    const { store } = this.core
    // The record's id exists only once it is kept, so the tie comes after it.
    store.write('insert into lesson_record (chess, section) values (?, ?)', record, section.id)
    // Lines that meet again in the same position repeat a pair; "or ignore" skips a row that
    // breaks a uniqueness rule instead of failing the whole insert.
    store.write(
      `insert or ignore into lesson_position (position, section, move, lesson)
       select value ->> 0, ?, value ->> 1, ? from json_each(?) order by 1`,
      section.id, section.lesson, JSON.stringify(positionsOf(tree)),
    )
  }

  /** Its records, by their ids. */
  of(section: number): number[] {
    return this.core.store.rows('select chess from lesson_record where section = ? order by chess', section).map(({ chess }) => Number(chess))
  }

  /** Where the first line of a course begins, "" without any. */
  startOf(lesson: number): string {
    const [first] = this.parts.lessons.sectionsOf(lesson).flatMap(({ id }) => this.of(id))
    return (first && this.parts.records.get(first)?.fen) || ''
  }

  /** Whoever may watch the section may see its record. */
  opens(record: number, uid: number): boolean {
    // A record that belongs to no section leaves `section` undefined, and the answer is no.
    const row = this.core.store.row('select section from lesson_record where chess = ?', record)
    const section = row && this.parts.lessons.section(Number(row.section))
    return section !== undefined && this.parts.possessions.mayWatch(uid, section)
  }
}

/** Every position of every line, with what is played there; 0 for nothing more. */
function positionsOf({ fen, tree }: SavedTree): [position: number, move: number][] {
  // From a node to the moves that follow it. The root is 0, and siblings are variations.
  const next = new Map<number, Pick<RecordMove, 'id' | 'step'>[]>()
  readMoves(tree, (at, id, perid) => next.set(perid, [...(next.get(perid) ?? []), { id, step: stepAt(tree, at) }]))
  const board = new JudgeBoard(parsePosition(fen))
  const found: [number, number][] = []
  const visit = (node: number): void => {
    const position = keyOfBoard(board)
    // Stored even where a move follows, so that the end of a line is found too. One single move
    // gives three pairs: start with 0, start with the move, and the position after it with 0.
    found.push([position, 0])
    for (const { id, step } of next.get(node) ?? []) {
      found.push([position, Number(step)])
      const move = packMoveText(normalizeIccsMove(step))
      const undo = board.make(move)
      visit(id)
      // All branches share one board: without taking the move back, the next variation would be
      // played from the wrong position.
      board.unmake(move, undo)
    }
  }
  visit(0)
  return found
}
