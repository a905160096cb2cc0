/*
 * Builds small record files in memory, so that the tests need no files on disk. The serial formats
 * share sampleMoves: a list of moves with flags for what follows, which each builder encodes in
 * its own way. outlineOf turns a tree into one line that can be compared with sampleOutline.
 */
import { parseFenBoard, startBoardFen } from '@/rules/fen'
import type { RecordNode } from '../game-record'
import type { MoveRecord } from '../record-tree'
import { deriveXqfKeys } from '../xqf'

/**
 * A move has a next one unless its flags say 'end'.
 */
function move(step: string, note: string, flags = ''): MoveRecord {
  return { step, note, hasNext: !flags.includes('end'), hasSibling: flags.includes('sibling') }
}

/** The root's record and four moves, as the serial formats store them. */
export const sampleMoves = [
  move('0000', '中'),
  move('7747', '炮', 'sibling'),
  move('7062', ''),
  move('7967', '中炮', 'end'),
  move('1747', '', 'end'),
]

/**
 * 1747 comes last in the list but hangs on the root, because 7747 announced a sibling and its own
 * line had to end first.
 */
export const sampleOutline = '{中} (7747{炮} 7062 7967{中炮} | 1747)'

/** A tree in one line: notes in braces, the lines of a fork in parentheses. */
export function outlineOf({ step, note, children }: RecordNode): string {
  const lines = children.map(outlineOf)
  // Parentheses appear only where a node has several children; a single line just goes on.
  const rest = lines.length > 1 ? `(${lines.join(' | ')})` : lines.join('')
  return [step + (note && `{${note}}`), rest].filter(Boolean).join(' ')
}

export function int32(value: number): number[] {
  return [value, value >> 8, value >> 16, value >> 24].map((byte) => byte & 0xff)
}

export function utf16(text: string): number[] {
  // Low byte first: 炮, 0x70ae, gives ae 70.
  return Array.from({ length: 2 * text.length }, (_, i) => (text.charCodeAt(i >> 1) >> (8 * (i % 2))) & 0xff)
}

function latin1(text: string): number[] {
  return Array.from(text, (character) => character.charCodeAt(0))
}

/** The two characters of the sample in the old encoding. */
function gbk(text: string): number[] {
  // Every character but 中 turns into the bytes of 炮, so notes and titles may use just these two.
  return Array.from(text).flatMap((character) => (character === '中' ? [0xd6, 0xd0] : [0xc5, 0xda]))
}

/**
 * Tens are the file, units the rank counted from the bottom. The other side's squares are mirrored
 * from these: 12 becomes 17.
 */
const xqfSquares = [0, 10, 20, 30, 40, 50, 60, 70, 80, 12, 72, 3, 23, 43, 63, 83]

export function xqfFile({ version, moves = sampleMoves, squares = {} }: {
  version: number
  moves?: MoveRecord[]
  /** Squares of single pieces in place of those at the start. */
  squares?: Record<number, number>
}): Uint8Array {
  const header = new Uint8Array(1024)
  header.set([0x58, 0x51, version, 0x3c])
  header.set([0x41, 0x82, 0x14, 0x28, 5, 1, 2, 3], 8)
  header[51] = 1
  // Texts in the header have their length in bytes in front, here 4 for two characters.
  header.set([4, ...gbk('中炮')], 80)
  header.set([2, ...gbk('炮')], 304)
  const isScrambled = version > 10
  // The keys are derived from the header, so the bytes above must be in place first, while the
  // squares below need the keys.
  const keys = isScrambled ? deriveXqfKeys(header) : { position: 0, from: 0, to: 0, noteLength: 0, stream: [0] }
  const places = [...xqfSquares, ...xqfSquares.map((square) => square + 9 - 2 * (square % 10))]
  for (let i = 0; i < 32; i += 1) {
    // From version 12 on the order of the pieces is rotated as well: with a position key of 5 the
    // first slot holds piece 6. The squares option goes by the piece, not by the slot.
    const place = version >= 12 ? (keys.position + i + 1) % 32 : i
    // Sums above 255 wrap around in the byte array.
    header[16 + i] = (squares[place] ?? places[place]) + keys.position
  }
  // Ranks are counted from the other end than in a step: 77 becomes 72.
  const square = (x: string, y: string): number => 10 * Number(x) + 9 - Number(y)
  const body = moves.flatMap(({ step, note, hasNext, hasSibling }) => {
    const text = gbk(note)
    // Scrambled files have one bit each for next, sibling and note; older ones use the two halves
    // of the byte.
    const flags = isScrambled
      ? (hasNext ? 0x80 : 0) | (hasSibling ? 0x40 : 0) | (note ? 0x20 : 0)
      : (hasNext ? 0xf0 : 0) | (hasSibling ? 0x0f : 0)
    // A scrambled move without a note has no length at all, an older one still stores its length
    // of 0.
    const length = isScrambled && !note ? [] : int32(text.length + keys.noteLength)
    const codes = [square(step[0], step[1]) + 24 + keys.from, square(step[2], step[3]) + 32 + keys.to]
    return [...codes, flags, 0, ...length, ...text]
  })
  // The key stream runs over the body alone and starts with its first byte; the header is left as
  // it is.
  return Uint8Array.from([...header, ...body.map((byte, i) => byte + keys.stream[i % keys.stream.length])])
}

/**
 * The space in front makes the piece numbers begin at 1, so that 0 can mean an empty square.
 */
const cbrPieces = ' RNBAKCP'

export function cbrFile({ layout = 'index', moves = sampleMoves, title = '中炮' }: {
  layout?: 'index' | 'nibble'
  moves?: MoveRecord[]
  title?: string
} = {}): Uint8Array {
  const isIndex = layout === 'index'
  const header = new Uint8Array(isIndex ? 2214 : 1958)
  header.set(latin1('CCBridge Record'))
  header[19] = isIndex ? 2 : 1
  header.set(utf16(title), isIndex ? 180 : 52)
  if (isIndex) header.set(utf16('甲'), 1076)
  header[isIndex ? 2076 : 1820] = 3
  const cells = parseFenBoard(startBoardFen).flat()
  // The high half of the byte is the side, the low half the piece: R gives 0x11 and k gives 0x25.
  header.set(
    cells.map((cell) => cell && cbrPieces.indexOf(cell.toUpperCase()) + (cell < 'a' ? 0x10 : 0x20)).map(Number),
    isIndex ? 2120 : 1864,
  )
  // The same square 77 is 70 in the index layout, 7 + 9 * 7, and 0x77 in the nibble layout.
  const square = (x: string, y: string): number => (isIndex ? Number(x) + 9 * Number(y) : 16 * Number(x) + Number(y))
  const body = moves.flatMap(({ step, note, hasNext, hasSibling }) => {
    // Unlike in XQF the lowest bit is set when the line ends, not when it goes on. Length and text
    // follow only if the note bit is set.
    const flags = (hasNext ? 0 : 1) | (hasSibling ? 2 : 0) | (note ? 4 : 0)
    const text = utf16(note)
    return [flags, 0, square(step[0], step[1]), square(step[2], step[3]), ...(note ? [...int32(text.length), ...text] : [])]
  })
  return Uint8Array.from([...header, ...body])
}

export interface CblEntry {
  flags?: number
  title?: string
  record?: Uint8Array
}

export function cblFile(entries: CblEntry[], name = ''): Uint8Array {
  const dataStart = 66624 + 276 * entries.length
  // An entry with flags 0 keeps its row in the index but gets no data block; one without flags
  // counts as used.
  const used = entries.filter(({ flags }) => flags !== 0)
  const bytes = new Uint8Array(dataStart + 4096 * used.length)
  bytes.set(latin1('CCBridgeLibrary'))
  bytes.set(int32(entries.length), 60)
  bytes.set(utf16(name), 64)
  entries.forEach(({ flags = 1, title = '', record = new Uint8Array() }, i) => {
    const entry = 66624 + 276 * i
    bytes.set([...int32(flags), 0, 0, 0, 0, ...int32(0), ...int32(record.length)], entry)
    bytes.set(utf16(title), entry + 100)
  })
  // A record has to fit into its 4096 bytes: the next one would overwrite the rest, and in the
  // last block set would throw.
  used.forEach(({ record = new Uint8Array() }, i) => bytes.set(record, dataStart + 4096 * i))
  return bytes
}

export function cbfText(moves = sampleMoves, head = '<Name>无标题</Name><Red>A &amp; B</Red><RecordResult>2</RecordResult>'): string {
  const list = moves.map(({ step, note, hasNext, hasSibling }, i) => {
    // The first entry stands for the root, so its step is not used.
    const value = i === 0 ? '00-00' : `${step.slice(0, 2)}-${step.slice(2)}`
    const tag = `<Move value="${value}"${hasNext ? '' : ' end="1"'}${hasSibling ? ' branch="1"' : ''}`
    // Notes go in unescaped, so they mustn't contain markup signs.
    return note ? `${tag}>${note}</Move>` : `${tag}/>`
  })
  return `<?xml version="1.0"?><ChineseChessRecord Version="1"><Head>${head}</Head><MoveList>${list.join('\n')}</MoveList></ChineseChessRecord>`
}

/**
 * Holds the same tree as sampleMoves. The line break at the end lets two copies be joined into a
 * library.
 */
export const pgnText = `[Game "Chinese Chess"]
[Event "甲级联赛"]
[Date "2026.??.??"]
[Red "甲"]
[Black "乙"]
[Result "1-0"]
{中}
1. 炮二平五 {炮} (1. 炮八平五) 马８进７
2. 马二进三 {中炮}
1-0
`
