import { parseMoveNotation } from '@/rules/notation'
import { formatPosition, positionAfter, positionsAlong, startFen, startPosition, type Position } from '@/rules/position'

/** An opening that has a name. */
export interface Opening {
  id: number
  name: string
  /** The opening that it is a branch of; 0 for none. */
  parent: number
  /** Its moves from the usual start, in digits. */
  line: readonly string[]
}

/** How each goes on after the one that it belongs to. The ids follow this order: new ones come last. */
const branches: readonly [name: string, parent: string, moves: string][] = [
  ['中炮局', '', '炮二平五'],
  ['仙人指路局', '', '兵七进一'],
  ['飞相局', '', '相三进五'],
  ['起马局', '', '马八进七'],
  ['过宫炮局', '', '炮二平六'],
  ['士角炮局', '', '炮二平四'],
  ['中炮对屏风马', '中炮局', '马8进7 马二进三 车9平8 车一平二 马2进3'],
  ['中炮过河车对屏风马', '中炮对屏风马', '兵七进一 卒7进1 车二进六'],
  ['中炮过河车对屏风马平炮兑车', '中炮过河车对屏风马', '炮8平9 车二平三 炮9退1'],
  ['中炮过河车对屏风马左马盘河', '中炮过河车对屏风马', '马7进6'],
  ['中炮巡河炮对屏风马', '中炮对屏风马', '兵七进一 卒7进1 炮八进二'],
  ['五六炮对屏风马', '中炮对屏风马', '兵三进一 卒3进1 马八进九 卒1进1 炮八平六'],
  ['五七炮对屏风马', '中炮对屏风马', '兵三进一 卒3进1 马八进九 卒1进1 炮八平七'],
  ['五八炮对屏风马', '中炮对屏风马', '兵三进一 卒3进1 马八进九 卒1进1 炮八进四'],
  ['中炮对反宫马', '中炮局', '马2进3 马二进三 炮8平6 车一平二 马8进7'],
  ['五六炮对反宫马', '中炮对反宫马', '炮八平六'],
  ['中炮对单提马', '中炮局', '马8进7 马二进三 车9平8 车一平二 马2进1'],
  ['顺炮局', '中炮局', '炮8平5'],
  ['顺炮直车对横车', '顺炮局', '马二进三 马8进7 车一平二 车9进1'],
  ['顺炮直车对缓开车', '顺炮局', '马二进三 马8进7 车一平二 卒7进1'],
  ['顺炮横车对直车', '顺炮局', '马二进三 马8进7 车一进一 车9平8'],
  ['列炮局', '中炮局', '炮2平5'],
  ['中炮对左炮封车', '中炮局', '马8进7 马二进三 车9平8 兵七进一 炮8进4'],
  ['仙人指路对卒底炮', '仙人指路局', '炮2平3'],
  ['对兵局', '仙人指路局', '卒7进1'],
  ['仙人指路对飞象', '仙人指路局', '象3进5'],
  ['飞相对左中炮', '飞相局', '炮8平5'],
  ['飞相对左过宫炮', '飞相局', '炮8平4'],
  ['飞相对右士角炮', '飞相局', '炮2平4'],
  ['起马对挺卒', '起马局', '卒7进1'],
]

export const openings: readonly Opening[] = readBranches()

function readBranches(): Opening[] {
  const found: Opening[] = []
  for (const [name, parentName, moves] of branches) {
    const parent = found.find((one) => one.name === parentName)
    found.push({ id: found.length + 1, name, parent: parent?.id ?? 0, line: [...(parent?.line ?? []), ...readMoves(parent?.line ?? [], moves)] })
  }
  return found
}

/** Moves in words, after others from the usual start. */
export function readMoves(before: readonly string[], moves: string): string[] {
  let position = before.reduce(positionAfter, startPosition)
  return moves.split(' ').map((text) => {
    const move = parseMoveNotation(text, position)
    if (!move) throw new Error(`no such move: ${text}`)
    position = positionAfter(position, move)
    return move
  })
}

const longest = 4 * Math.max(...openings.map(({ line }) => line.length))
const lines = new Map(openings.flatMap((opening) => [opening.line, mirrored(opening.line)].map((line) => [line.join(''), opening])))

/** The farthest branch that a game follows, also as its mirror image; four digits a ply. */
export function openingOf(fen: string, line: string): Opening | undefined {
  if (fen !== startFen) return undefined
  for (let end = longest; end > 0; end -= 4) {
    const opening = line.length >= end && lines.get(line.slice(0, end))
    if (opening) return opening
  }
  return undefined
}

/** Left and right change places. */
export function mirrored(line: readonly string[]): string[] {
  return line.map((move) => [...move].map((digit, index) => (index % 2 === 0 ? 8 - Number(digit) : digit)).join(''))
}

/** The positions that named openings lead through, and the one that ends each, by board part and side letter. */
const bookPositions = new Set<string>()
const lastPositions = new Map<string, Opening>()
for (const opening of openings) {
  for (const line of [opening.line, mirrored(opening.line)]) {
    const positions = positionsAlong(startPosition, line).map(formatPosition)
    for (const position of positions) bookPositions.add(position)
    lastPositions.set(positions.at(-1) ?? '', opening)
  }
}

/** A named opening leads there. */
export function isBookPosition(position: Position): boolean {
  return bookPositions.has(formatPosition(position))
}

/** The opening whose moves end there. */
export function openingAt(position: Position): Opening | undefined {
  return lastPositions.get(formatPosition(position))
}
