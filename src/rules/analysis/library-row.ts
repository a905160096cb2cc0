/*
 * Turns the replies of opening, master and ending libraries into typed rows, and picks the step
 * that a computer side plays. Both row parsers send each move through readMove and leave out a row
 * whose move it can't read, while unreadable counts become 0. The position's board serves to put
 * moves into words. autoMoveStep parses no rows: its caller hands it the one to play.
 */
import { isPlainObject, record } from '@/core/json'
import { sideAfter, type Board, type Side } from '../board'
import { toDigitMove } from '../move-text'
import { stepToChinese } from '../notation'
import type { Position } from '../position'
import { numberOr } from '../value'
import { replyParams, scoreOf, type AnalysisReply } from './analysis-reply'
import type { EndingRow, LibraryRow } from './node-details'

function readMove(move: unknown, board: Board): { step4: string; moveCn: string } | null {
  const step4 = typeof move === 'string' || typeof move === 'number' ? toDigitMove(move) : ''
  // A move that can't be put into words keeps its digits as its name, so the row isn't lost.
  return step4.length === 4 ? { step4, moveCn: stepToChinese(board, step4) || step4 } : null
}

function filledRows(result: unknown): unknown[][] {
  return Array.isArray(result) ? result.filter((row): row is unknown[] => Array.isArray(row) && row.length > 0) : []
}

/** The moves that a master or opening library knows. */
export function parseLibraryRows(reply: AnalysisReply | null | undefined, { board }: Position): LibraryRow[] {
  const followed = Array.isArray(reply) ? undefined : readMove(reply?.followed, board)
  // Both reply shapes are brought to the order move, win, draw, loss, score, so that one loop
  // below can read them.
  const rows = Array.isArray(reply)
    ? reply.filter(isPlainObject).map(({ move, result, score }) => {
      const { w, h, l } = record(result)
      return [move, w, h, l, score]
    })
    : filledRows(reply?.result).map((row) => [...row.slice(0, 4), row[4] || row[5]])
  return rows.flatMap(([move, win, draw, loss, score]) => {
    const named = readMove(move, board)
    if (!named) return []
    // With no readable followed move the right side is undefined, which no four-character step
    // equals, so no row is marked.
    return [{
      ...named, win: numberOr(win, 0), draw: numberOr(draw, 0), loss: numberOr(loss, 0), score: scoreOf(score), isFollowed: named.step4 === followed?.step4,
    }]
  })
}

/** The moves that an ending table knows; the mate text ends in the plies to mate. */
export function parseEndingRows(reply: AnalysisReply | null | undefined, { board }: Position, first: Side): EndingRow[] {
  if (!reply || Array.isArray(reply)) return []
  const plies = numberOr(reply.movesIndex, null)
  // Without a ply count nobody knows whose result it is, and the word stands without a side.
  const sideName = plies === null ? '' : sideAfter(first, plies) === 'red' ? '红' : '黑'
  return filledRows(reply.result).flatMap(([move, , result, mate]) => {
    const named = readMove(move, board)
    const word = String(result ?? '')
    return named ? [{ ...named, resultText: sideName + word, sha: word === '和' ? 0 : movesToMate(mate) }] : []
  })
}

function movesToMate(mate: unknown): number {
  const text = String(mate ?? '')
  // Only what follows the first hyphen is read; without a hyphen there is no count.
  const plies = text.includes('-') ? numberOr(text.slice(text.indexOf('-') + 1), 0) : 0
  return plies > 0 ? Math.ceil(plies / 2) : 0
}

/** The library's move for a side that the computer plays; the opening book serves five rounds. */
export function autoMoveStep(
  reply: AnalysisReply, row: Pick<LibraryRow, 'step4'> | undefined, source: 'opening' | 'ending',
): string {
  if (replyParams(reply).isAiPlay !== true) return ''
  // An unknown ply becomes Infinity, which closes the opening book but leaves the ending table
  // usable.
  const plies = isPlainObject(reply) ? numberOr(reply.movesIndex, Infinity) : Infinity
  return source === 'opening' && Math.ceil(plies / 2) > 5 ? '' : (row?.step4 ?? '')
}
