import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { RecordRow } from '@/core/protocol/rows'
import { formatDateTime } from '@/utils/dates'

interface OtherFields {
  id: unknown
  eventName: unknown
  /** A game of an event has one. */
  eventID: unknown
  addtime: unknown
  moves: unknown
  redstrengthname: unknown
  redrank: unknown
  blackstrengthname: unknown
  blackrank: unknown
}

/** A game as the service lists it. */
type Game = FieldsOf<RecordRow & OtherFields>

/** A game between two sides as a list shows it. */
export interface RecordRowVm {
  id: string
  title: string
  /** "YYYY-MM-DD", or "". */
  date: string
  round: number
  leftName: string
  leftRank: string
  rightName: string
  rightRank: string
  res: string
  resClass: '' | 'row-win' | 'row-loss' | 'row-draw'
}

const unknown = '—'
const roomTitles: Readonly<Record<string, string>> = { qlcp: '棋力评测', AI: 'AI博弈', hydz: '好友对战', QS: '棋社' }
const sourceTitles: Readonly<Record<number, string>> = { 1: '棋力评测', 2: 'AI博弈', 3: '好友对战', 4: '棋社', 6: '人机对战' }

/** Rounds of a list of moves, or of their text with four words for each. */
export function recordRoundCount(moves: unknown): number {
  if (Array.isArray(moves)) return Math.ceil(moves.length / 2)
  const words = textOf(moves).trim()
  return words ? Math.floor(Math.ceil(words.split(/\s+/).length / 4) / 2) : 0
}

function side(row: Game, color: 'red' | 'black'): [name: string, rank: string] {
  const text = (field: unknown) => textOf(field).trim()
  const name = text(row[`${color}name`]) || unknown
  return [name, text(row[`${color}strengthname`]) || text(row[`${color}rank`])]
}

function eventTitle({ eventName, title }: Game): string {
  return textOf(eventName ?? title).trim() || '对局'
}

/** Seen by the one who had red, or black; `words` begin with the word for his side. */
function build(row: Game, title: string, isRed: boolean, word: string): RecordRowVm {
  const [[leftName, leftRank], [rightName, rightRank]] = isRed ? [side(row, 'red'), side(row, 'black')] : [side(row, 'black'), side(row, 'red')]
  const result = numberOf(row.result)
  const isWon = result === (isRed ? 1 : 2)
  const [res, resClass] = result === 3 ? (['和', 'row-draw'] as const) : isWon ? (['胜', 'row-win'] as const) : (['负', 'row-loss'] as const)
  const isKnown = result >= 1 && result <= 3
  const time = numberOf(row.chesstime || row.addtime)
  return {
    id: textOf(row.chessid ?? row.id),
    title,
    date: time > 0 ? formatDateTime(time, 'YYYY-MM-DD') : '',
    round: numberOf(row.movesLength) || recordRoundCount(row.moves),
    leftName, leftRank, rightName, rightRank,
    res: isKnown ? word + res : unknown,
    resClass: isKnown ? resClass : '',
  }
}

/** Red against black. */
export function matchRecordRowVm(row: Game): RecordRowVm {
  return build(row, eventTitle(row), true, '先')
}

/** The player stands on the left, and the result is his. */
export function playerSideRowVm(row: Game, isRed: boolean, title = eventTitle(row)): RecordRowVm {
  return build(row, title, isRed, isRed ? '先' : '后')
}

/** One of the user's own games, called after its kind. */
export function recentGameRowVm(row: Game, uid: string): RecordRowVm {
  const event = numberOf(row.eventID) > 0 ? textOf(row.eventName).trim() : ''
  const title = event || roomTitles[textOf(row.roomType)] || sourceTitles[numberOf(row.onlinesource)] || '对局'
  return playerSideRowVm(row, textOf(row.reduid) === uid, title)
}

/** For lists that say it in two lines. A game without players is called by its title. */
export function recordRowTitle({ title, date, round, leftName, res, rightName }: RecordRowVm): { title: string; sub: string } {
  const hasPlayers = leftName !== unknown || rightName !== unknown
  const sub = [hasPlayers && title, date, round > 0 && `${round}回合`].filter((part) => part && part !== unknown)
  return { title: hasPlayers ? `${leftName} ${res} ${rightName}` : title, sub: sub.join(' · ') }
}
