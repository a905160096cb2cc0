import type { Board, Side } from './board'
import { parseFenBoard } from './fen'
import { maxPieceCounts } from './placement'
import type { Position } from './position'

/** What comes from outside the app, with its spaces as addresses write them. */
function plainText(value: unknown): string {
  return String(value ?? '').replace(/[\r\n]/g, '').replace(/%20|\+/g, ' ').trim()
}

/**
 * A position that a user typed or pasted, or that another page sent; null when it is none. What follows the side is
 * dropped. Beyond the two generals the pieces are not looked at. Without `unsaid` the text has to say who is to move.
 */
export function readPositionText(value: unknown, unsaid: Side | null = null): Position | null {
  const [, boardText = '', letter = ''] = /^(\S+)(?: +([wbr]))?/i.exec(plainText(value)) ?? []
  const board = readWholeBoard(boardText)
  const side = letter ? sideOf(letter) : unsaid
  return board && side && hasGenerals(board) ? { board, side } : null
}

/** Null for anything but 10 rows of 9 points. */
export function readWholeBoard(text: string): Board | null {
  return rowsFault(text) ? null : parseFenBoard(text)
}

export function hasGenerals(board: Board): boolean {
  return ['K', 'k'].every((letter) => board.some((row) => row.includes(letter)))
}

function sideOf(letter: string): Side {
  return letter.toLowerCase() === 'b' ? 'black' : 'red'
}

/** `error` says why there is none. */
export type PositionCheck = { position: Position; error: '' } | { position: null; error: string }

/** The strict reading, which also counts the pieces. Red is to move unless the text says otherwise. */
export function checkPositionText(text: unknown): PositionCheck {
  const [boardText, letter = 'w'] = plainText(text).split(/\s+/)
  const error = !boardText ? '请输入 FEN'
    : !/^[wrb]$/i.test(letter) ? '走子方只能是 w（红先）或 b（黑先）'
      : rowsFault(boardText) || piecesFault(boardText)
  return error ? { position: null, error } : { position: { board: parseFenBoard(boardText), side: sideOf(letter) }, error: '' }
}

function rowsFault(boardText: string): string {
  const rows = boardText.split('/')
  if (rows.length !== 10) return '棋盘应为 10 行（以 / 分隔）'
  for (const row of rows) {
    if (!/^[1-9kabnrcp]+$/i.test(row)) return '棋盘含非法字符（只允许数字 1-9 与 kabnrcp / KABNRCP）'
    const points = [...row].reduce((sum, character) => sum + (Number(character) || 1), 0)
    if (points !== 9) return '每行须恰好 9 格（数字为连续空格数）'
  }
  return ''
}

function piecesFault(boardText: string): string {
  const countOf = (letter: string) => boardText.split(letter).length - 1
  if (!countOf('K') || !countOf('k')) return '必须同时有红帅（K）与黑将（k）'
  const limitOf = (letter: string) => maxPieceCounts[letter] ?? 1
  const excess = [...'KABNRCPkabnrcp'].find((letter) => countOf(letter) > limitOf(letter))
  return excess ? `棋子 ${excess} 有 ${countOf(excess)} 个，最多 ${limitOf(excess)} 个` : ''
}
