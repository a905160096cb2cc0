import { startFen } from './position'

const rowForm = /^[1-9kabnrcp]+$/i

/**
 * A position that a user typed, pasted or scanned, as its board and the side to move; null when it is none. What
 * follows the side is dropped. Beyond the two generals the pieces are not looked at.
 */
export function normalizeFenText(value: unknown): string | null {
  const text = String(value ?? '').trim().replace(/[\r\n]/g, '').replace(/%20|\+/g, ' ')
  const short = text.replace(/ ([bwr]).*$/, (_, side: string) => (side === 'b' ? ' b' : ' w'))
  const [, board = '', side = ''] = /^(.*) ([wb])$/i.exec(short) ?? []
  const rows = board.split('/')
  if (rows.length !== 10 || !rows.every(isFullRow)) return null
  return board.includes('k') && board.includes('K') ? `${board} ${side.toLowerCase()}` : null
}

function isFullRow(row: string): boolean {
  return rowForm.test(row) && [...row].reduce((points, character) => points + (Number(character) || 1), 0) === 9
}

/** Where a walk or a game begins that another page has sent here, null when it is no position. Whoever leaves out the side means black. */
export function readInitFen(value: string): string | null {
  const text = value.trim()
  const isSided = / [wb]$/i.test(text)
  return normalizeFenText(isSided ? text : `${text} ${text.includes('w') ? 'w' : 'b'}`)
}

export function normalizeInitFen(value: string): string {
  return readInitFen(value) ?? startFen
}
