/*
 * Reads a binary game record, either a whole file or one game inside a library. A byte in the
 * record picks one of two layouts, which tell where the fields lie and how squares are coded. The
 * header and the board come from fixed places; the moves follow as entries of varying length that
 * a stateful reader hands out one by one to buildRecordTree. Offsets in a layout count from the
 * start of the record, so each read adds the record's own offset.
 */
import { emptyBoard, type RowBoard } from '@/rules/board'
import { joinStep4 } from '@/rules/move-text'
import { createRecordNode, recordResultOf, type GameRecord, type RecordHeader } from './game-record'
import { readInt32LE, readLatin1, readUtf16LE } from './record-bytes'
import { RecordImportError } from './record-import-error'
import { assertBothGenerals, buildRecordTree, finishRecord, firstMoverSide, type MoveRecord } from './record-tree'

/** Where a record keeps what; the older layout has no event and no players. */
interface CbrLayout {
  title: number
  event?: number
  round?: number
  date?: number
  site?: number
  red?: number
  black?: number
  result: number
  firstMover: number
  board: number
  moves: number
  /**
   * 'index' numbers the squares row by row; 'nibble' keeps x in the high four bits and y in the
   * low four.
   */
  squares: 'index' | 'nibble'
}

const cbrIndexLayout: CbrLayout = {
  title: 180, event: 692, round: 756, date: 884, site: 948, red: 1076, black: 1300,
  result: 2076, firstMover: 2112, board: 2120, moves: 2214, squares: 'index',
}

const cbrNibbleLayout: CbrLayout = {
  title: 52, result: 1820, firstMover: 1856, board: 1864, moves: 1958, squares: 'nibble',
}

const cbrMagic = 'CCBridge Record'
/**
 * The low four bits of a cell pick the letter and the high four the side: 0x15 is place 5 on side
 * 1, a red K, and 0x25 a black k.
 */
const pieceLetters = ' RNBAKCP'
const redGeneral = 0x15
const blackGeneral = 0x25

const lineEnds = 0x01
const siblingFollows = 0x02
const noteFollows = 0x04

export function isCbrRecord(bytes: Uint8Array, offset = 0): boolean {
  return readLatin1(bytes, offset, cbrMagic.length) === cbrMagic
}

function cbrLayoutOf(bytes: Uint8Array, offset: number): CbrLayout {
  return bytes[offset + 19] === 1 ? cbrNibbleLayout : cbrIndexLayout
}

/** What the program writes for a game without a title. */
export function dropUntitled(title: string): string {
  return title === '无标题' ? '' : title
}

export function readCbrHeader(bytes: Uint8Array, offset: number): RecordHeader {
  const layout = cbrLayoutOf(bytes, offset)
  // A field that the layout lacks reads as "".
  const textAt = (place: number | undefined, length = 64): string =>
    place === undefined ? '' : readUtf16LE(bytes, offset + place, length, true).trim()
  return {
    title: dropUntitled(textAt(layout.title, 128)),
    event: textAt(layout.event),
    round: textAt(layout.round),
    date: textAt(layout.date),
    site: textAt(layout.site),
    red: textAt(layout.red),
    black: textAt(layout.black),
    result: recordResultOf(bytes[offset + layout.result]),
    ecco: '',
  }
}

function boardBytes(bytes: Uint8Array, offset: number): Uint8Array {
  const start = offset + cbrLayoutOf(bytes, offset).board
  // A view of 10 rows with 9 cells each, not a copy.
  return bytes.subarray(start, start + 90)
}

export function cbrHasBothGenerals(bytes: Uint8Array, offset: number): boolean {
  const cells = boardBytes(bytes, offset)
  // Exactly one of each: a second general counts as broken, just like a missing one.
  return [redGeneral, blackGeneral].every((general) => cells.filter((cell) => cell === general).length === 1)
}

function readCbrBoard(bytes: Uint8Array, offset: number): RowBoard {
  const board = emptyBoard()
  boardBytes(bytes, offset).forEach((cell, i) => {
    // Code 0 and codes above 7 give no letter, so such a cell ends up empty.
    const letter = pieceLetters[cell & 0x0f]?.trim() ?? ''
    const side = cell >> 4
    if (side === 1) board[Math.floor(i / 9)][i % 9] = letter
    if (side === 2) board[Math.floor(i / 9)][i % 9] = letter.toLowerCase()
  })
  return board
}

function cbrPoint(square: number, coding: CbrLayout['squares']): [x: number, y: number] | null {
  // The same point in both codings: 42 as an index is x 6, y 4, and so is 0x64 in nibbles.
  const [x, y] = coding === 'index' ? [square % 9, Math.floor(square / 9)] : [square >> 4, square & 0x0f]
  // Null for what lies off the board, such as index 90, which would be row 10.
  return x > 8 || y > 9 ? null : [x, y]
}

function cbrMoveStep(fromSquare: number, toSquare: number, coding: CbrLayout['squares']): string {
  const from = cbrPoint(fromSquare, coding)
  const to = cbrPoint(toSquare, coding)
  // One bad square is enough to make the step empty.
  return from && to ? joinStep4(...from, ...to) : ''
}

/** Reads one game: a whole file, or the part of a library from `offset` to `end`. */
export function readCbrRecord(
  bytes: Uint8Array, offset = 0, end = bytes.length, format: 'cbr' | 'cbl' = 'cbr',
): GameRecord {
  if (!isCbrRecord(bytes, offset)) throw new RecordImportError('不是有效的象棋桥棋谱')
  const layout = cbrLayoutOf(bytes, offset)
  // Cut only at the end, so offsets still count from the start of the file and the reader can't
  // run on into the next game of a library.
  const record = bytes.subarray(0, end)
  // There must be room for at least the first four-byte entry.
  if (offset + layout.moves + 4 > record.length) throw new RecordImportError('象棋桥棋谱数据不完整')
  const board = readCbrBoard(record, offset)
  assertBothGenerals(board)

  const next = cbrMoveReader(record, offset + layout.moves, layout.squares)
  // The first entry stands for the starting position: its squares are ignored, its note goes to
  // the root, and its flag tells whether moves follow.
  const first = next()
  const rawRoot = createRecordNode('', first?.note)
  if (first?.hasNext) buildRecordTree(rawRoot, next)
  // The stored mover is passed along with the tree; any value but 2 counts as red.
  const side = firstMoverSide(board, rawRoot, record[offset + layout.firstMover] === 2 ? 'black' : 'red')
  return finishRecord({ format, header: readCbrHeader(record, offset), start: { board, side }, rawRoot })
}

function cbrMoveReader(bytes: Uint8Array, start: number, coding: CbrLayout['squares']): () => MoveRecord | null {
  let at = start
  return () => {
    // Fewer than four bytes left can't be an entry, so the moves end here.
    if (at + 4 > bytes.length) return null
    const [flags, , from, to] = bytes.subarray(at, at + 4)
    // Flags of 0x06, for example, mean that the line goes on, a sibling follows and a note is
    // attached.
    const move = {
      step: cbrMoveStep(from, to, coding),
      note: '',
      hasNext: (flags & lineEnds) === 0,
      hasSibling: (flags & siblingFollows) !== 0,
    }
    at += 4
    if (flags & noteFollows) {
      // The note's length in bytes comes first, then its text: an entry with a 10-byte note takes
      // 4 + 4 + 10 = 18 bytes.
      const length = readInt32LE(bytes, at)
      at += 4
      if (length < 0 || at + length > bytes.length) {
        // With an impossible length the next entry can't be found. The move itself is kept, its
        // line ends, and further calls return null.
        at = bytes.length
        return { ...move, hasNext: false }
      }
      move.note = readUtf16LE(bytes, at, length, false)
      at += length
    }
    return move
  }
}
