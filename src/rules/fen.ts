import { emptyBoard, type Board, type RowBoard, type Side } from './board'

export const startBoardFen = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'
/** An empty board, as far as there can be one. */
export const bareGeneralsFen = '3k5/9/9/9/9/9/9/9/9/4K4 w'

export type SideLetter = 'w' | 'b'

export interface FenCheck {
  valid: boolean
  error: string
  boardPart: string
  side: SideLetter
}

/** The first token of a position text, "" when there is none. */
export function boardPartOf(positionText: string | null | undefined): string {
  return (positionText ?? '').trim().split(/\s+/)[0]
}

export function sideLetter(side: Side): SideLetter {
  return side === 'black' ? 'b' : 'w'
}

/** Anything but "b" after the board part means that red is to move. */
export function sideOfPosition(positionText: string | null | undefined): Side {
  return (positionText ?? '').trim().split(/\s+/)[1] === 'b' ? 'black' : 'red'
}

/** Who begins by a text from a record, which may write "B" or leave out what stands between. */
export function writtenFirstSide(positionText: string): Side {
  return /\sb\b/i.test(positionText) ? 'black' : 'red'
}

/** Reads what it can: unknown letters stay, surplus points are dropped, missing ones are empty. */
export function parseFenBoard(positionText: string | null | undefined): RowBoard {
  const board = emptyBoard()
  const rows = boardPartOf(positionText).split('/')
  if (rows.length !== 10) return board
  rows.forEach((row, y) => {
    let x = 0
    for (const character of row) {
      if (character >= '0' && character <= '9') {
        x += Number(character)
      } else {
        if (x <= 8) board[y][x] = character
        x += 1
      }
    }
  })
  return board
}

export function formatFenBoard(board: Board): string {
  return board.map(formatRow).join('/')
}

function formatRow(row: readonly string[]): string {
  let text = ''
  let empty = 0
  for (const cell of row) {
    if (!cell) {
      empty += 1
      continue
    }
    if (empty) text += empty
    text += cell
    empty = 0
  }
  return empty ? text + empty : text
}

const pieceLimits: [letter: string, limit: number][] = [
  ['K', 1], ['A', 2], ['B', 2], ['N', 2], ['R', 2], ['C', 2], ['P', 5],
  ['k', 1], ['a', 2], ['b', 2], ['n', 2], ['r', 2], ['c', 2], ['p', 5],
]

/** The strict check of a position that the user typed or pasted. */
export function validateFenText(text: string | null | undefined): FenCheck {
  const [boardPart, side = 'w'] = (text ?? '').replace(/[\r\n]/g, '').replace(/%20|\+/g, ' ').trim().split(/\s+/)
  if (!boardPart) return refused('请输入 FEN')
  if (!/^[wrb]$/i.test(side)) return refused('走子方只能是 w（红先）或 b（黑先）')
  const error = boardFault(boardPart)
  if (error) return refused(error)
  return { valid: true, error: '', boardPart, side: side.toLowerCase() === 'b' ? 'b' : 'w' }
}

function refused(error: string): FenCheck {
  return { valid: false, error, boardPart: '', side: 'w' }
}

function boardFault(boardPart: string): string {
  const rows = boardPart.split('/')
  if (rows.length !== 10) return '棋盘应为 10 行（以 / 分隔）'
  for (const row of rows) {
    if (!/^[1-9kabnrcp]+$/i.test(row)) return '棋盘含非法字符（只允许数字 1-9 与 kabnrcp / KABNRCP）'
    const points = [...row].reduce((sum, character) => sum + (Number(character) || 1), 0)
    if (points !== 9) return '每行须恰好 9 格（数字为连续空格数）'
  }
  const countOf = (letter: string) => boardPart.split(letter).length - 1
  if (!countOf('K') || !countOf('k')) return '必须同时有红帅（K）与黑将（k）'
  const excess = pieceLimits.find(([letter, limit]) => countOf(letter) > limit)
  return excess ? `棋子 ${excess[0]} 有 ${countOf(excess[0])} 个，最多 ${excess[1]} 个` : ''
}
