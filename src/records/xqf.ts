/*
 * Turns the bytes of an XQF file into a game record. The 1024 byte header gives the version, the
 * keys, the piece squares and the texts; the move records follow it. Keys are derived first,
 * because both the board and the moves are unscrambled with them, while the header texts are read
 * as they stand. One reader closure then walks the move bytes, and its offset is shared by the
 * root record and the tree builder.
 */
import { emptyBoard, type RowBoard } from '@/rules/board'
import { joinStep4 } from '@/rules/move-text'
import { createRecordNode, recordResultOf, type GameRecord, type RecordHeader } from './game-record'
import { readInt32LE } from './record-bytes'
import { RecordImportError } from './record-import-error'
import type { RecordDecoders } from './record-text'
import { assertBothGenerals, buildRecordTree, finishRecord, firstMoverSide, type MoveRecord } from './record-tree'

const movesOffset = 1024
const squaresOffset = 16
const pieceOrder = 'RNBAKABNRCCPPPPPrnbakabnrccppppp'

/** The format's own; from version 11 on every move is scrambled with it. */
const keyText = [
  91, 40, 67, 41, 32, 67, 111, 112, 121, 114, 105, 103, 104, 116, 32, 77,
  114, 46, 32, 68, 111, 110, 103, 32, 83, 104, 105, 119, 101, 105, 46, 93,
]

interface XqfKeys {
  position: number
  from: number
  to: number
  noteLength: number
  stream: number[]
}

/** Files up to version 10 are read like scrambled ones whose keys are all 0. */
const plainKeys: XqfKeys = { position: 0, from: 0, to: 0, noteLength: 0, stream: keyText.map(() => 0) }

export function isXqfFile(bytes: Uint8Array): boolean {
  // The length check also keeps every fixed header offset used below inside the file.
  return bytes.length >= movesOffset && bytes[0] === 0x58 && bytes[1] === 0x51
}

function xqfKeyPoly(x: number): number {
  return 54 * x * x + 221
}

/**
 * The order matters, as `from` is made with `position` and `to` with `from`; if `b` is 0, all
 * three are 0. The note key lies between 767 and 32766.
 */
export function deriveXqfKeys(bytes: Uint8Array): XqfKeys {
  const mask = bytes[3]
  const [a, b, c, d] = bytes.subarray(12, 16)
  const position = (xqfKeyPoly(b) * b) & 0xff
  const from = (xqfKeyPoly(c) * position) & 0xff
  const to = (xqfKeyPoly(d) * from) & 0xff
  const streamMasks = [a, b, c, d].map((key, i) => (key & mask) | bytes[8 + i])
  return {
    position,
    from,
    to,
    noteLength: ((256 * a + b) % 32000) + 767,
    stream: keyText.map((code, i) => code & streamMasks[i % 4]),
  }
}

export function readXqfRecord(bytes: Uint8Array, decoders: RecordDecoders): GameRecord {
  if (!isXqfFile(bytes)) throw new RecordImportError('不是有效的 XQF 棋谱')
  const version = bytes[2]
  const keys = version > 10 ? deriveXqfKeys(bytes) : plainKeys
  const board = readXqfBoard(bytes, version, keys.position)
  assertBothGenerals(board)

  // The stream repeats every 32 bytes, counted from the first move byte, and covers notes and
  // their lengths as well. Mapping a byte array wraps negative differences to 0..255.
  const moves = bytes.slice(movesOffset).map((byte, i) => byte - keys.stream[i % 32])
  const next = xqfMoveReader(moves, version, keys, decoders)
  // The first record stands for the start position: its note goes to the root and its step is
  // ignored. `next` then goes on with the second record.
  const first = next()
  const rawRoot = createRecordNode('', first?.note)
  if (first?.hasNext) buildRecordTree(rawRoot, next)
  const side = firstMoverSide(board, rawRoot, 'red')
  return finishRecord({ format: 'xqf', header: readXqfHeader(bytes, decoders), start: { board, side }, rawRoot })
}

function readXqfHeader(bytes: Uint8Array, decoders: RecordDecoders): RecordHeader {
  const readXqfText = (offset: number, maximum: number): string => {
    // The limit keeps a too large length byte from running into the next field.
    const length = Math.min(bytes[offset], maximum)
    if (length === 0) return ''
    return decoders.gbk(bytes.slice(offset + 1, offset + 1 + length)).replace(/\0+$/, '').trim()
  }
  return {
    title: readXqfText(80, 63),
    event: readXqfText(208, 63),
    round: '',
    date: readXqfText(272, 15),
    site: readXqfText(288, 15),
    red: readXqfText(304, 15),
    black: readXqfText(320, 15),
    result: recordResultOf(bytes[51]),
    ecco: '',
  }
}

/** File and row of a square code, null beyond the last square. */
function xqfPoint(square: number): [x: number, y: number] | null {
  // Squares count up each file from the bottom row: 0 is [0, 9], 72 is [7, 7] and 89 is [8, 0].
  return square > 89 ? null : [Math.floor(square / 10), 9 - (square % 10)]
}

function readXqfBoard(bytes: Uint8Array, version: number, positionKey: number): RowBoard {
  const board = emptyBoard()
  for (let i = 0; i < 32; i += 1) {
    // With a position key of 19, entry 0 holds piece 20, the `k`, and entry 12 wraps round to
    // piece 0.
    const place = version >= 12 ? (positionKey + i + 1) % 32 : i
    const point = xqfPoint((bytes[squaresOffset + i] - positionKey) & 0xff)
    if (point) board[point[1]][point[0]] = pieceOrder[place]
  }
  return board
}

function xqfMoveReader(
  bytes: Uint8Array, version: number, keys: XqfKeys, decoders: RecordDecoders,
): () => MoveRecord | null {
  const isScrambled = version > 10
  let at = 0
  return () => {
    if (at + 4 > bytes.length) return null
    // Without keys, the bytes 96 and 74 give the squares 72 and 42, which is the step 7747. The
    // mask wraps a negative difference, as the sums are plain numbers here.
    const from = xqfPoint((bytes[at] - 24 - keys.from) & 0xff)
    const to = xqfPoint((bytes[at + 1] - 32 - keys.to) & 0xff)
    const flags = bytes[at + 2]
    at += 4
    let noteLength = 0
    // Up to version 10 a length follows every move; later ones have it only with the flag 0x20, so
    // reading it regardless would shift all further records.
    if (!isScrambled || flags & 0x20) {
      noteLength = readInt32LE(bytes, at) - keys.noteLength
      at += 4
    }
    let note = ''
    // A note that runs past the end is given up, but its move is still returned; the next call
    // then finds no bytes and ends the game.
    if (noteLength > bytes.length - at) {
      at = bytes.length
    } else if (noteLength > 0) {
      note = decoders.gbk(bytes.slice(at, at + noteLength))
      at += noteLength
    }
    return {
      step: from && to ? joinStep4(...from, ...to) : '',
      note,
      hasNext: (flags & (isScrambled ? 0x80 : 0xf0)) !== 0,
      hasSibling: (flags & (isScrambled ? 0x40 : 0x0f)) !== 0,
    }
  }
}
