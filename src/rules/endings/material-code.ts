import type { Board } from '../board'

/** Of an army's pieces, without their general. */
export const pieceOrder = 'ABRNCP'
const nameOrder = 'RNCPAB'
const redNames: Record<string, string> = { R: '车', N: '马', C: '炮', P: '兵', A: '士', B: '相' }
const blackNames: Record<string, string> = { ...redNames, P: '卒', B: '象' }

/** The letters of what red and black have besides their generals; `squares` may be empty or hold anything else. */
export function armiesOf(squares: readonly string[]): { red: string; black: string } {
  const pieces = squares.filter((letter) => /^[abrncp]$/i.test(letter))
  const red = pieces.filter((letter) => letter < 'a')
  const black = pieces.filter((letter) => letter >= 'a').map((letter) => letter.toUpperCase())
  return { red: sorted(red, pieceOrder), black: sorted(black, pieceOrder) }
}

/** What stands on a board, red's pieces first: "KRNKR" is chariot and horse against a chariot. */
export function materialCodeOf(board: Board): string {
  const { red, black } = armiesOf(board.flat())
  return `K${red}K${black}`
}

/** Null for a text that is no code. */
export function armiesOfCode(code: string): { red: string; black: string } | null {
  const [, red, black] = /^K([ABRNCP]*)K([ABRNCP]*)$/.exec(code) ?? []
  return red === undefined || black === undefined ? null : { red, black }
}

/** A code in words, "" for a text that is none. */
export function materialVsText(code: string): string {
  const armies = armiesOfCode(code)
  return armies ? `${namesOf(armies.red, redNames) || '单帅'} vs ${namesOf(armies.black, blackNames) || '单将'}` : ''
}

function namesOf(letters: string, names: Record<string, string>): string {
  return [...sorted([...letters], nameOrder)].map((letter) => names[letter]).join('')
}

function sorted(letters: readonly string[], order: string): string {
  return [...letters].sort((a, b) => order.indexOf(a) - order.indexOf(b)).join('')
}
