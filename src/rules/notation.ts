/*
 * Translates between digit steps such as 7747 and the notation of game records, in both
 * directions. Reading strips the move number and marks, then tries coordinates, letters and
 * Chinese in turn; the last two yield a ParsedNotation, which resolveNotation matches against the
 * pieces on the board. Writing goes from the step to a piece name, a file or order word, a
 * direction and a target number. Both ways share the helpers for files, directions and order, so a
 * change there shifts both. stepToNotation joins them by reading back what was written.
 */
import { pieceSide, type Board, type Side } from './board'
import { isLegalMove, mayPlay, pseudoLegalTargets } from './legality'
import { formatIccsMove, joinStep4, parseIccsMove, parseStep4, toDigitMove, type MoveInput } from './move-text'
import {
  blackPieceNames, chineseNumerals, chinesePieceLetters, moveDirNames, moveDirWords, orderWords, ordinalNumerals,
  pieceLetterAliases, redPieceNames, writtenNumerals, type MoveDir, type PieceOrder,
} from './notation-words'
import type { BoardPoint } from './point'
import type { Position } from './position'

/**
 * The readers set file, order or both, never neither; target is a file number or a number of rows,
 * depending on piece and direction.
 */
interface ParsedNotation {
  piece: string
  file?: number
  order?: PieceOrder
  dir: MoveDir
  target: number
}

/** Each side counts its files from its own right. */
function fileNumberFor(side: Side, x: number): number {
  // Red's cannon on x 7 is on its file 2, while a black one on the same x is on file 8.
  return side === 'red' ? 9 - x : x + 1
}

function dirSignOf(side: Side, fromY: number, toY: number): MoveDir {
  if (fromY === toY) return '='
  // Red goes forward to smaller rows and black to larger ones, so comparing the two booleans flips
  // the sign for black.
  return toY < fromY === (side === 'red') ? '+' : '-'
}

function pieceLetterOf(character: string): string | null {
  return /^[rnbakcp]$/i.test(character) ? character.toUpperCase() : null
}

/** Slanting and sideways moves name the file they end on, straight ones the number of rows. */
function targetNumberOf(letter: string, side: Side, from: BoardPoint, to: BoardPoint): number {
  const namesFile = from.y === to.y || 'NBA'.includes(letter)
  return namesFile ? fileNumberFor(side, to.x) : Math.abs(to.y - from.y)
}

/** Rows of a file that hold this very piece letter, from its side's front. */
function rowsOnFile(board: Board, x: number, cell: string): number[] {
  const rows: number[] = []
  for (let y = 0; y < 10; y += 1) if (board[y][x] === cell) rows.push(y)
  return pieceSide(cell) === 'red' ? rows : rows.reverse()
}

function sameFilePieceOrder(board: Board, { x, y }: BoardPoint): { index: number; count: number } {
  const rows = rowsOnFile(board, x, board[y][x])
  return { index: rows.indexOf(y), count: rows.length }
}

/** All pawns that share a file with another, when that happens on two files or more. */
function tandemPawnOrder(board: Board, side: Side): BoardPoint[] | null {
  const pawn = side === 'red' ? 'P' : 'p'
  // Files run from the side's right and rows within a file from its front, so the flat list is in
  // the order in which the pawns are numbered from 一.
  const files = Array.from({ length: 9 }, (_, i) => (side === 'red' ? 8 - i : i))
    .map((x) => rowsOnFile(board, x, pawn).map((y) => ({ x, y })))
    .filter((pawns) => pawns.length >= 2)
  return files.length >= 2 ? files.flat() : null
}

function matchesOrder(order: PieceOrder, index: number, count: number): boolean {
  // An order word needs at least two like pieces on the file, so 前车 doesn't match a lone chariot.
  if (count < 2 || index < 0) return false
  if (order === 'front') return index === 0
  if (order === 'back') return index === count - 1
  if (order === 'middle') return index > 0 && index < count - 1
  return index === order
}

function findStepByTarget(board: Board, side: Side, parsed: ParsedNotation, from: BoardPoint): string | null {
  // Direction and target together leave a single square at most: a horse, for one, has no two
  // forward jumps to the same file.
  const found = pseudoLegalTargets(board, from).find((to) =>
    dirSignOf(side, from.y, to.y) === parsed.dir &&
    targetNumberOf(parsed.piece, side, from, to) === parsed.target &&
    isLegalMove(board, from, to))
  return found ? joinStep4(from.x, from.y, found.x, found.y) : null
}

/** The move without its number and the marks behind it; a pattern for those would take for ever on a long run. */
function bareMove(text: string): string {
  // A number goes only with a dot or 、 behind it; a text that is just '1.' becomes empty and names
  // no move.
  const move = text.trim().replace(/^\d+\s*[.．、]+/, '')
  let end = move.length
  while (end > 0 && '!?！？#'.includes(move[end - 1])) end -= 1
  return move.slice(0, end).trim()
}

/** The legal move that a text of a record names, in Chinese, letter or coordinate notation. */
export function parseMoveNotation(text: string, position: Position): string | null {
  const move = bareMove(text)
  // Letter notation can't be caught here: this pattern wants a second letter after the digit or
  // hyphen, where 'C2.5' and 'C2-5' have none.
  if (/^[a-i]\d-?[a-i]\d$/i.test(move)) return readCoordinates(move.replace('-', ''), position)
  const parsed = readLetters(move) ?? readChinese([...move.replace(/\s/g, '')])
  return parsed && resolveNotation(parsed, position)
}

function readCoordinates(move: string, position: Position): string | null {
  const points = parseIccsMove(move)
  return points && mayPlay(position, points) ? toDigitMove(move) : null
}

function readLetters(move: string): ParsedNotation | null {
  const [, first, second, sign, target] = /^(.)(.)([-+.=])([1-9])$/.exec(move) ?? []
  if (!first) return null
  const dir = sign === '+' || sign === '-' ? sign : '='
  const orderOf = (character: string): PieceOrder | undefined => (character === '+' ? 'front' : character === '-' ? 'back' : undefined)
  const piece = pieceLetterAliases.get(first)
  if (piece && /[1-9]/.test(second)) return { piece, file: Number(second), dir, target: Number(target) }
  // The order sign may stand before or behind the piece: '-R+1' and 'R-.6' both mean the rear
  // chariot.
  const [letter, order] = piece ? [piece, orderOf(second)] : [pieceLetterAliases.get(second), orderOf(first)]
  return letter && order ? { piece: letter, order, dir, target: Number(target) } : null
}

function readChinese(characters: string[]): ParsedNotation | null {
  const dir = moveDirWords.get(characters.at(-2) ?? '')
  const target = chineseNumerals.get(characters.at(-1) ?? '')
  if (!dir || !target) return null
  const subject = readSubject(characters.slice(0, -2))
  return subject && { ...subject, dir, target }
}

/** What stands before the direction: which piece moves. */
function readSubject(characters: string[]): Pick<ParsedNotation, 'piece' | 'file' | 'order'> | null {
  const [first, second, third] = characters
  const firstPiece = chinesePieceLetters.get(first)
  const secondPiece = chinesePieceLetters.get(second)
  if (characters.length === 2 && firstPiece) {
    const file = chineseNumerals.get(second)
    const order = orderWords.get(second)
    return file || order ? { piece: firstPiece, file, order } : null
  }
  const ordinal = chineseNumerals.get(first)
  // 一 gives 0, the index of the front pawn, so the check below must compare with undefined and not
  // test for a falsy value.
  const order = orderWords.get(first) ?? (ordinal && ordinal - 1)
  if (!secondPiece || order === undefined) return null
  if (characters.length === 2) return { piece: secondPiece, order }
  const file = chineseNumerals.get(third)
  return characters.length === 3 && file ? { piece: secondPiece, order, file } : null
}

function resolveNotation(parsed: ParsedNotation, { board, side }: Position): string | null {
  const { piece, file, order } = parsed
  // With pawns doubled on two files or more, the number counts through all of them, so 四兵 takes
  // index 3 of that list. When there is no such list or that pawn can't make the move, the number
  // is tried below as a place within one file.
  if (piece === 'P' && typeof order === 'number' && file === undefined) {
    const pawn = tandemPawnOrder(board, side)?.[order]
    const step = pawn && findStepByTarget(board, side, parsed, pawn)
    if (step) return step
  }
  let best: { step: string; index: number } | null = null
  const cell = side === 'red' ? piece : piece.toLowerCase()
  for (let y = 0; y < 10; y += 1) {
    for (let x = 0; x < 9; x += 1) {
      if (board[y][x] !== cell || (file !== undefined && fileNumberFor(side, x) !== file)) continue
      const { index, count } = sameFilePieceOrder(board, { x, y })
      if (order !== undefined && !matchesOrder(order, index, count)) continue
      // A smaller index is nearer the front, so of two chariots on a file the front one wins if it
      // can make the move; on an equal index the first one found stays.
      if (best && best.index <= index) continue
      const step = findStepByTarget(board, side, parsed, { x, y })
      if (step) best = { step, index }
    }
  }
  return best && best.step
}

/** The Chinese notation of a digit move, null where the writing rules have none. */
export function toChineseNotation({ board, side }: Position, step: string): string | null {
  const numbers = parseStep4(step)
  if (!numbers) return null
  // For 7747 on the starting board, x 7 is red's file 二, equal rows give 平 and x 4 is file 五, so
  // the text is 炮二平五.
  const [x1, y1, x2, y2] = numbers
  const from = { x: x1, y: y1 }
  const cell = board[y1][x1]
  const letter = pieceLetterOf(cell)
  if (!letter || pieceSide(cell) !== side) return null
  const name = (side === 'red' ? redPieceNames : blackPieceNames)[letter]
  const numerals = writtenNumerals[side]
  const target = numerals[targetNumberOf(letter, side, from, { x: x2, y: y2 }) - 1]
  if (!target) return null
  const tail = moveDirNames[dirSignOf(side, y1, y2)] + target
  const { index, count } = sameFilePieceOrder(board, from)
  // Two advisors or elephants on one file need no order word, as the direction tells them apart:
  // an advisor reaches 48 from 37 only backward and from 39 only forward.
  if (count < 2 || 'ABK'.includes(letter)) return name + numerals[fileNumberFor(side, x1) - 1] + tail
  const order = letter === 'P' ? pawnOrderWord(board, side, from, index, count) : orderWordAt(index, count)
  return order ? order + name + tail : null
}

function orderWordAt(index: number, count: number): string | undefined {
  if (count === 2) return '前后'[index]
  // More than three like pieces have no word here, which ends as null in toChineseNotation.
  return count === 3 ? '前中后'[index] : undefined
}

function pawnOrderWord(
  board: Board, side: Side, from: BoardPoint, index: number, count: number,
): string | undefined {
  const tandem = tandemPawnOrder(board, side)
  if (tandem) return ordinalNumerals[tandem.findIndex(({ x, y }) => x === from.x && y === from.y)]
  return count > 3 ? ordinalNumerals[index] : orderWordAt(index, count)
}

/** The Chinese notation when it reads back as the same move, else the coordinates as H2-E2. */
export function stepToNotation(position: Position, step: string): string {
  const numbers = parseStep4(step)
  if (!numbers) return ''
  const text = toChineseNotation(position, step)
  if (text && parseMoveNotation(text, position) === step) return text
  const [x1, y1, x2, y2] = numbers
  const coordinates = formatIccsMove({ x: x1, y: y1 }, { x: x2, y: y2 }).toUpperCase()
  return `${coordinates.slice(0, 2)}-${coordinates.slice(2)}`
}

/** The move in Chinese notation, whoever's turn it is; "" when it has none. */
export function stepToChinese(board: Board, move: MoveInput): string {
  const step = toDigitMove(move)
  const numbers = parseStep4(step)
  // The side comes from the piece on the origin, so black's h7e7 is named even on red's turn.
  const side = numbers && pieceSide(board[numbers[1]][numbers[0]])
  return (side && toChineseNotation({ board, side }, step)) ?? ''
}
