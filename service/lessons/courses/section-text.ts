import type { RecordNode } from '@/records/game-record'
import { boardAfterStep } from '@/records/record-tree'
import { otherSide, type RowBoard, type Side } from '@/rules/board'
import { parseFenBoard, sideOfPosition } from '@/rules/fen'
import { stepToNotation } from '@/rules/notation'
import { escapeHtml } from '../../wire/html'
import { readLine } from './section-line'
import type { LineSection } from './source'

interface Place {
  board: RowBoard
  side: Side
}

/** The words and moves of a section to read, as HTML: moves are bold, variations set in. */
export function sectionText(section: LineSection): string {
  const { fen, root } = readLine(section)
  return paragraph(root.note) + lineText(root, { board: parseFenBoard(fen), side: sideOfPosition(fen) })
}

function lineText(node: RecordNode, { board, side }: Place): string {
  const [next, ...others] = node.children
  if (!next) return ''
  const textOf = (child: RecordNode): { moves: string; rest: string } => {
    const after = { board: boardAfterStep(board, child.step), side: otherSide(side) }
    return { moves: `<strong>${stepToNotation(board, child.step, side)}</strong>`, rest: lineText(child, after) }
  }
  const main = textOf(next)
  const variations = others.map((child) => {
    const { moves, rest } = textOf(child)
    return `<blockquote><p>${moves} ${escaped(child.note)}</p>${rest}</blockquote>`
  })
  return `<p>${main.moves} ${escaped(next.note)}</p>${variations.join('')}${main.rest}`
}

function paragraph(text: string): string {
  return text && `<p>${escaped(text)}</p>`
}

function escaped(text: string): string {
  return escapeHtml(text).replaceAll('\n', '<br>')
}
