import { rotateBoard, type Board } from './board'

export type Phase = 'opening' | 'middle' | 'endgame'

export interface OpeningClass {
  name: string
  /** What courses call it, "" when they have no name for it. */
  family: string
}

export interface PositionClass {
  phase: Phase
  pieces: number
  /** What it has come from; null for nothing known. */
  opening: OpeningClass | null
  /** What each side has left of an endgame. */
  material: { red: string; black: string } | null
}

const openingFrom = 26
const endgameUpTo = 12
/** With fewer nobody sees any more how a game began. */
const tellingFrom = 20

/** What kind of position it is; whichever side it is seen from. */
export function classifyPosition(seen: Board): PositionClass {
  const general = (letter: string) => seen.findIndex((row) => row.includes(letter))
  const isTurned = general('K') >= 0 && general('K') <= 2 && general('k') >= 7
  const board = isTurned ? rotateBoard(seen) : seen
  const pieces = board.flat().filter(Boolean).length
  const phase = pieces >= openingFrom ? 'opening' : pieces <= endgameUpTo ? 'endgame' : 'middle'
  return {
    phase,
    pieces,
    opening: pieces >= tellingFrom ? classifyOpening(board) : null,
    material: phase === 'endgame' ? { red: describeMaterial(board, 'red'), black: describeMaterial(board, 'black') } : null,
  }
}

const counts = ['', '', '双', '三', '四', '五']
const strong = { red: { R: '车', N: '马', C: '炮', P: '兵' }, black: { r: '车', n: '马', c: '炮', p: '卒' } }

function describeMaterial(board: Board, side: 'red' | 'black'): string {
  const cells = board.flat()
  const count = (letter: string) => cells.filter((cell) => cell === letter).length
  const attackers = Object.entries(strong[side]).map(([letter, name]) => (count(letter) ? (counts[count(letter)] ?? count(letter)) + name : ''))
  const [advisors, elephants] = side === 'red' ? [count('A'), count('B')] : [count('a'), count('b')]
  const some = (number: number, name: string) => (number ? (number === 2 ? '双' : '单') + name : '')
  const guards = advisors === 2 && elephants === 2 ? '士象全' : some(advisors, '士') + some(elephants, '象')
  return attackers.join('') + guards || (side === 'red' ? '光帅' : '光将')
}

/** Where cannons stand at first. */
const cannonFiles = [1, 7]

/** By what red has done, and black against a central cannon. */
function classifyOpening(board: Board): OpeningClass | null {
  const on = (letter: string, y: number, ...files: number[]) => files.filter((x) => board[y]?.[x] === letter)
  const inCentre = (letter: string, ...rows: number[]) => rows.some((y) => on(letter, y, 4).length > 0)
  const red = on('C', 7, ...cannonFiles)
  if (inCentre('C', 5, 6, 7)) {
    if (inCentre('P', 0, 1, 2, 3, 4, 5)) return { name: '中炮急冲中兵', family: '急冲中兵' }
    if (!inCentre('c', 2, 3, 4)) return answerToCannon(on)
    const black = on('c', 2, ...cannonFiles)
    if (red.length !== 1 || black.length !== 1) return { name: '中炮对炮局', family: '' }
    return red[0] === black[0] ? known('中炮对顺炮') : { name: '中炮对列炮', family: '中炮对列炮及半途列炮' }
  }
  if (inCentre('B', 7)) return known('飞相局')
  if (board.flat().filter((cell) => cell === 'C').length !== 2) return null
  if (red.length === 2) return on('P', 5, 2, 6).length ? known('仙人指路') : on('N', 7, 2, 6).length ? known('起马局') : null
  const [home] = red
  const [moved] = on('C', 7, 3, 5)
  if (home === undefined || moved === undefined) return null
  return known(Math.abs(home - moved) === 2 ? '过宫炮' : '仕角炮')
}

const known = (name: string): OpeningClass => ({ name, family: name })

function answerToCannon(on: (letter: string, y: number, ...files: number[]) => number[]): OpeningClass {
  const stands = (letter: string, x: number, y = 2) => on(letter, y, x).length > 0
  const horses = on('n', 2, 2, 6).length
  /** The chariot is out beside its cannon and horse; seen from either edge of the board. */
  const isTiger = (edge: number, chariot: number, horse: number) => stands('r', chariot, 0)
    && ((stands('n', horse) && stands('c', edge)) || (stands('n', edge) && stands('c', horse)))
  if (on('c', 6, ...cannonFiles).length) return known('中炮对左炮封车')
  if (isTiger(0, 1, 2) || isTiger(8, 7, 6)) return { name: '中炮对三步虎', family: '中炮对左三步虎' }
  if (horses && on('c', 2, 3, 5).length) return known('中炮对反宫马')
  if (horses === 2) return known('中炮对屏风马')
  if (horses === 1 && on('n', 2, 0, 8).length) return known('中炮对单提马')
  return { name: '中炮', family: '' }
}
