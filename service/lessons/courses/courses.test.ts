/*
 * Plays through the written courses by the rules of the game, so that a slip in a move, a note or
 * a number shows up here. The sections of all courses are gathered once; each has its line read
 * and walked through, variations included, and the tasks are tried by making every legal first
 * move.
 */
import { expect, test } from 'vitest'
import type { RecordNode } from '@/records/game-record'
import { hasLegalMove, isSideInCheck, legalMoves } from '@/rules/legality'
import { positionAfter, type Position } from '@/rules/position'
import { readPosition } from '../../engine/position'
import { courses } from './courses'
import { readLine } from './section-line'

const sections = courses.flatMap(({ chapters }) => chapters.flatMap((chapter) => chapter.sections))

test('no number is given twice', () => {
  const ids = sections.flatMap(({ id, tasks = [] }) => [id, ...tasks.map((task) => task.id)])
  expect(new Set(ids).size).toBe(ids.length)
  expect(new Set(courses.map(({ id }) => id)).size).toBe(courses.length)
})

test.each(sections.map((section) => [section.title, section] as const))(
  '%s: every move can be played, and mate is mate', (_title, section) => {
    if (section.position) readPosition(section.position)
    const { root, start, dropped } = readLine(section)
    expect(dropped).toBe(0)
    expect(root.children.length).toBeGreaterThan(0)
    const wrong: string[] = []
    look(root, start)
    expect(wrong).toEqual([])

    function look(node: RecordNode, position: Position): void {
      const end = hasLegalMove(position) ? '' : isMate(position) ? '绝杀' : '困毙'
      // Each word has to stand in a note exactly when the position after the move earns it: a mate
      // whose note leaves out 绝杀 is as wrong as a note that claims it while moves remain. The root
      // is left out, as its note comes before any move.
      if (node !== root && ['绝杀', '困毙'].some((word) => node.note.includes(word) !== (word === end))) wrong.push(node.note)
      for (const child of node.children) look(child, positionAfter(position, child.step))
    }
  })

test('every task can come about, and those of one move have one', () => {
  for (const { title, position, mateInOne = false } of sections.flatMap(({ tasks = [] }) => tasks)) {
    const start = readPosition(position)
    const mates = legalMoves(start).filter((move) => isMate(positionAfter(start, move)))
    // The title stands on both sides so that a failure names its task.
    expect([title, mates.length > 0]).toEqual([title, mateInOne])
  }
})

function isMate(position: Position): boolean {
  return isSideInCheck(position.board, position.side) && !hasLegalMove(position)
}
