import { expect, test } from 'vitest'
import type { RecordNode } from '@/records/game-record'
import { boardAfterStep } from '@/records/record-tree'
import { otherSide, type RowBoard, type Side } from '@/rules/board'
import { parseFenBoard, sideOfPosition } from '@/rules/fen'
import { hasLegalMove, isSideInCheck, listLegalMovesIccs } from '@/rules/legality'
import { toDigitMove } from '@/rules/move-text'
import { readPosition } from '../../engine/position'
import { courses } from './courses'
import { readLine } from './section-line'

const sections = courses.flatMap(({ chapters }) => chapters.flatMap((chapter) => chapter.sections))

test('no number is given twice', () => {
  const ids = sections.flatMap(({ id, tasks = [] }) => [id, ...tasks.map((task) => task.id)])
  expect(new Set(ids).size).toBe(ids.length)
  expect(new Set(courses.map(({ id }) => id)).size).toBe(courses.length)
})

test.each(sections.flatMap((section) => (section.kind === 'link' ? [] : [[section.title, section] as const])))(
  '%s: every move can be played, and mate is mate', (_title, section) => {
    if (section.position) readPosition(section.position)
    const { root, fen, dropped } = readLine(section)
    expect(dropped).toBe(0)
    expect(root.children.length).toBeGreaterThan(0)
    const wrong: string[] = []
    look(root, parseFenBoard(fen), sideOfPosition(fen))
    expect(wrong).toEqual([])

    function look(node: RecordNode, board: RowBoard, side: Side): void {
      const end = hasLegalMove(board, side) ? '' : isSideInCheck(board, side) ? '绝杀' : '困毙'
      if (node !== root && ['绝杀', '困毙'].some((word) => node.note.includes(word) !== (word === end))) wrong.push(node.note)
      for (const child of node.children) look(child, boardAfterStep(board, child.step), otherSide(side))
    }
  })

test('every task can come about, and those of one move have one', () => {
  for (const { title, position, mateInOne = false } of sections.flatMap(({ tasks = [] }) => tasks)) {
    const { board, side } = readPosition(position)
    const mates = listLegalMovesIccs(board, side).filter((move) => isMate(boardAfterStep(board, toDigitMove(move)), otherSide(side)))
    expect([title, mates.length > 0]).toEqual([title, mateInOne])
  }
})

function isMate(board: RowBoard, side: Side): boolean {
  return isSideInCheck(board, side) && !hasLegalMove(board, side)
}
