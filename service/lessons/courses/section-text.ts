/*
 * Writes a section as an article in HTML. The line is read into a tree of moves; `lineText`
 * follows the first child of each node as the main line and calls itself for the others, which it
 * puts into blockquotes, while `boardPicture` supplies the boards.
 */
import type { RecordNode } from '@/records/game-record'
import { stepToNotation } from '@/rules/notation'
import { positionAfter, type Position } from '@/rules/position'
import { escapeHtml } from '../../wire/html'
import { drawBoard, riverLetters, square } from '../drawing/plain-board'
import { readLine } from './section-line'
import type { SectionSource } from './source'

/** A move stays on one line. */
const wordJoiner = '\u2060'
/** Nobody follows more moves in his head. */
const mostUnseen = 6

/** The words and moves of a section to read, as HTML: with the board now and then, variations set in. */
export function sectionText(section: SectionSource): string {
  const { start, root } = readLine(section)
  const words = root.note && `<p>${escapeHtml(root.note)}</p>`
  // Everybody knows how a game begins.
  return words + (section.position ? boardPicture(start) : '') + lineText(root, start, true)
}

/**
 * Moves gather in `names` until one has a note or variations or ends the line, and only then
 * become a paragraph. A board follows such a paragraph once six moves have gone by, or at the end:
 * with notes after moves 2, 5 and 7, the first board comes after 7.
 */
function lineText(start: RecordNode, position: Position, withBoards: boolean): string {
  let html = ''
  let names: string[] = []
  let unseen = 0
  for (let [next, ...others] = start.children; next; [next, ...others] = next.children) {
    const before = position
    names.push([...stepToNotation(before, next.step)].join(wordJoiner))
    position = positionAfter(before, next.step)
    unseen++
    const isLast = next.children.length === 0
    if (!next.note && others.length === 0 && !isLast) continue
    html += `<p><strong>${names.join(' ')}</strong> ${escapeHtml(next.note)}</p>`
    names = []
    // A variation replaces `next`, so it starts from the position before it; the copied node has
    // that move as its only child.
    for (const child of others) html += `<blockquote>${lineText({ ...start, children: [child] }, before, false)}</blockquote>`
    if (!withBoards || (unseen < mostUnseen && !isLast)) continue
    html += boardPicture(position)
    unseen = 0
  }
  return html
}

function boardPicture(position: Position): string {
  const size = `viewBox="0 0 ${9 * square} ${10 * square}" width="${9 * square}" height="${10 * square}"`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size} font-family="Noto Serif CJK SC,Songti SC,serif" font-weight="700">${drawBoard(position.board, riverLetters)}</svg>`
  return `<p style="text-align: center"><img alt="棋盘" width="252" src="data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}"></p>`
}
