/*
 * Turns the XML text of a game into a GameRecord. The head gives the header and the starting
 * position, and the move list is read by a stateful reader that hands out one move per call, in
 * the order of the text, from which buildRecordTree makes the tree. A text without the root tag, a
 * bad position or one without both generals is refused.
 */
import { startBoardFen } from '@/rules/fen'
import { parsePosition } from '@/rules/position'
import { dropUntitled } from './cbr'
import { createRecordNode, recordResultOf, type GameRecord, type RecordHeader } from './game-record'
import { RecordImportError } from './record-import-error'
import {
  assertBothGenerals, buildRecordTree, finishRecord, firstMoverSide, hasTenRows, type MoveRecord,
} from './record-tree'
import { decodeXmlText, xmlSection, xmlTagText } from './xml-text'

export function isCbfText(text: string): boolean {
  // The root tag has to begin within the first 4096 characters, which keeps the check cheap for
  // long texts.
  return /<ChineseChessRecord[\s>]/.test(text.slice(0, 4096))
}

export function readCbfRecord(text: string): GameRecord {
  if (!isCbfText(text)) throw new RecordImportError('不是有效的象棋桥 XML 棋谱')
  const head = xmlSection(text, 'Head')
  // A record without a position starts from the usual opening board.
  const position = xmlTagText(head, 'FEN') || startBoardFen
  if (!hasTenRows(position)) throw new RecordImportError('棋谱局面（FEN）无效')
  const { board, side: writtenSide } = parsePosition(position)
  assertBothGenerals(board)

  const moveList = xmlSection(text, 'MoveList')
  const rawRoot = createRecordNode()
  let next = cbfMoveReader(moveList)
  const first = next()
  // A leading "00-00" or "0-0" is no move: it only carries the note for the start, and its end
  // mark means that no moves follow.
  if (first && /^00?-00?$/.test(first.value)) {
    rawRoot.note = first.note
    if (!first.hasNext) next = () => null
  } else {
    // The first entry was a real move, so a fresh reader starts over to hand it out again.
    next = cbfMoveReader(moveList)
  }
  buildRecordTree(rawRoot, next)
  // Needs the finished tree as well as the side written in the position.
  const side = firstMoverSide(board, rawRoot, writtenSide)
  return finishRecord({ format: 'cbf', header: readCbfHeader(head), start: { board, side }, rawRoot })
}

function readCbfHeader(head: string): RecordHeader {
  return {
    title: dropUntitled(xmlTagText(head, 'Name')),
    event: xmlTagText(head, 'Contest') || xmlTagText(head, 'ContestType'),
    round: xmlTagText(head, 'Round'),
    date: xmlTagText(head, 'Date'),
    site: xmlTagText(head, 'Site'),
    red: xmlTagText(head, 'Red'),
    black: xmlTagText(head, 'Black'),
    result: recordResultOf(Number(xmlTagText(head, 'RecordResult'))),
    ecco: xmlTagText(head, 'ECCO'),
  }
}

function cbfMoveReader(moveList: string): () => (MoveRecord & { value: string }) | null {
  // The character after the name keeps <MoveList> from matching.
  const opening = /<Move[\s/>]/g
  const lastClosing = moveList.lastIndexOf('</Move>')
  return () => {
    const start = opening.exec(moveList)?.index ?? -1
    const end = start < 0 ? -1 : moveList.indexOf('>', start)
    if (end < 0) return null
    const tag = moveList.slice(start, end)
    // A self-closed tag, or one behind the last closing tag, has no content: closing equals end
    // and the note is empty. For the others the search is sure to find something.
    const closing = tag.endsWith('/') || end > lastClosing ? end : moveList.indexOf('</Move>', end)
    // Goes on behind the content, so that text inside a note can't be taken for a move.
    opening.lastIndex = closing
    const attribute = (name: string): string => new RegExp(`\\s${name}="([^"]*)"`).exec(tag)?.[1] ?? ''
    // "77-47" becomes the step "7747"; anything but two pairs of digits gives an empty step.
    const value = attribute('value')
    return {
      value,
      step: /^\d\d-\d\d$/.test(value) ? value.replace('-', '') : '',
      note: decodeXmlText(moveList.slice(end + 1, closing)),
      hasNext: attribute('end') !== '1',
      hasSibling: attribute('branch') === '1',
    }
  }
}
