import { isKeyOf, memberOf, numberOf, textOf, type FieldsOf } from '@/core/json'
import type { PlaceType } from '@/core/protocol/members'
import {
  originComputer, originLesson, originLibrary, originOfRoom, originOfSource, recordOrigins, type RecordOrigin, type RecordRow,
} from '@/core/protocol/records'
import { parseFenBoard } from '@/rules/fen'
import { parseMoveCoords } from '@/rules/move-text'
import type { BoardPoint } from '@/rules/point'
import { formatDateTime } from '@/utils/dates'

interface OtherFields {
  id: unknown
  eventName: unknown
  /** A game of an event has one. */
  eventID: unknown
  name: unknown
  chessname: unknown
  /** 1: an official record. */
  status: unknown
  addtime: unknown
  moves: unknown
  redstrengthname: unknown
  redrank: unknown
  blackstrengthname: unknown
  blackrank: unknown
}

/** A game as the service lists it. */
type Game = FieldsOf<RecordRow & OtherFields>

/** A record as a list shows it. */
export interface RecordRowVm {
  id: string
  /** A game between two sides, or a record that a user has made and named. */
  rowType: 'match' | 'chess'
  title: string
  /** "" for a match. */
  chessName: string
  /** "YYYY-MM-DD", or "". */
  date: string
  round: number
  leftName: string
  leftRank: string
  rightName: string
  rightRank: string
  res: string
  resClass: '' | 'row-win' | 'row-loss' | 'row-draw'
  /** A position to know it by, and a place near its last move. */
  look: { fen: string; at: BoardPoint } | null
  raw: Game
}

const unknown = '—'
const roomTitles: Readonly<Record<PlaceType, string>> = { qlcp: '棋力评测', AI: 'AI博弈', hydz: '好友对战', QS: '棋社' }
/** Of games that were played here; the others have names of their own. */
const playedTitles: Readonly<Record<RecordOrigin, string>> = {
  [originOfRoom.QLCP]: roomTitles.qlcp,
  [originOfRoom.AI]: roomTitles.AI,
  [originOfRoom.HYDZ]: roomTitles.hydz,
  [originOfRoom.QS]: roomTitles.QS,
  [originComputer]: '人机对战',
  [originOfSource.create]: '',
  [originOfSource.chess]: '',
  [originOfSource.analyse]: '',
  [originOfSource.practice]: '',
  [originLibrary]: '',
  [originLesson]: '',
}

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

function eventTitle({ eventName, title }: Game, untitled = '对局'): string {
  return textOf(eventName ?? title).trim() || untitled
}

/** What every kind of row tells. */
function facts(row: Game) {
  const time = numberOf(row.chesstime || row.addtime)
  return {
    id: textOf(row.chessid ?? row.id),
    date: time > 0 ? formatDateTime(time, 'YYYY-MM-DD') : '',
    round: numberOf(row.movesLength) || recordRoundCount(row.moves),
    raw: row,
  }
}

/** How a game ended for the one who had red, or black. */
export function sideResult(value: unknown, isRed: boolean): Pick<RecordRowVm, 'res' | 'resClass'> {
  const result = numberOf(value)
  if (![1, 2, 3].includes(result)) return { res: unknown, resClass: '' }
  const word = isRed ? '先' : '后'
  if (result === 3) return { res: `${word}和`, resClass: 'row-draw' }
  return result === (isRed ? 1 : 2) ? { res: `${word}胜`, resClass: 'row-win' } : { res: `${word}负`, resClass: 'row-loss' }
}

/** Red against black. */
export function matchRecordRowVm(row: Game): RecordRowVm {
  return playerSideRowVm(row, true)
}

/** The player stands on the left, and the result is his. */
export function playerSideRowVm(row: Game, isRed: boolean, title = eventTitle(row)): RecordRowVm {
  const [[leftName, leftRank], [rightName, rightRank]] = isRed ? [side(row, 'red'), side(row, 'black')] : [side(row, 'black'), side(row, 'red')]
  return { ...facts(row), rowType: 'match', title, chessName: '', look: null, leftName, leftRank, rightName, rightRank, ...sideResult(row.result, isRed) }
}

/** What a game is called, by where it was played; "" when that wasn't here. */
export function playedTitle({ roomType, onlinesource }: Pick<Game, 'roomType' | 'onlinesource'>): string {
  if (isKeyOf(roomTitles, roomType)) return roomTitles[roomType]
  const origin = memberOf(recordOrigins, numberOf(onlinesource))
  return origin === undefined ? '' : playedTitles[origin]
}

/** One of the user's own games, called after its kind. */
export function recentGameRowVm(row: Game, uid: string): RecordRowVm {
  const event = numberOf(row.eventID) > 0 ? textOf(row.eventName).trim() : ''
  const title = event || playedTitle(row) || '对局'
  return playerSideRowVm(row, textOf(row.reduid) === uid, title)
}

/** Around these nothing is seen beyond the edge of the board, and no letter of the river is cut. */
const lookPlaces = [1, 2, 7, 8].flatMap((y) => [1, 2, 3, 4, 5, 6, 7].map((x): BoardPoint => ({ x, y })))
const enoughPieces = 3

/** A position to know it by; null when the service sends none. */
export function lookOf({ lastfen, laststep }: Game): RecordRowVm['look'] {
  if (!lastfen) return null
  const fen = textOf(lastfen)
  const board = parseFenBoard(fen)
  const last = parseMoveCoords(textOf(laststep))?.to ?? { x: 4, y: 7 }
  const lacking = ({ x, y }: BoardPoint) => Math.max(0, enoughPieces - board.slice(y - 1, y + 2).flatMap((row) => row.slice(x - 1, x + 2)).filter(Boolean).length)
  const distance = ({ x, y }: BoardPoint) => Math.hypot(x - last.x, y - last.y)
  const [at] = [...lookPlaces].sort((one, other) => lacking(one) - lacking(other) || distance(one) - distance(other))
  return { fen, at }
}

/** A record that a user has made. */
export function chessRecordRowVm(row: Game): RecordRowVm {
  const chessName = textOf(row.title ?? row.name ?? row.chessname).trim() || unknown
  return {
    ...facts(row), rowType: 'chess', title: eventTitle(row, '棋谱'), chessName, look: lookOf(row),
    leftName: '', leftRank: '', rightName: '', rightRank: '', res: '', resClass: '',
  }
}

export function collectedRecordRowVm(row: Game): RecordRowVm {
  return isSelfMade(row) || numberOf(row.onlinesource) === originLesson ? chessRecordRowVm(row) : matchRecordRowVm(row)
}

/** Without a source it is somebody's game. */
export function isSelfMade({ onlinesource }: Pick<Game, 'onlinesource'>): boolean {
  return textOf(onlinesource) !== '' && memberOf(Object.values(originOfSource), numberOf(onlinesource)) !== undefined
}

/** Records from practice stay in the app. */
export function isPracticeArchive({ onlinesource }: Game): boolean {
  return numberOf(onlinesource) === originOfSource.practice
}

/** For lists that say it in two lines. A game without players is called by its title. */
export function recordRowTitle({ title, chessName, date, round, leftName, res, rightName }: RecordRowVm): { title: string; sub: string } {
  const hasPlayers = [leftName, rightName].some((name) => name && name !== unknown)
  const name = chessName && chessName !== unknown ? chessName : title
  const shown = hasPlayers ? `${leftName} ${res} ${rightName}` : name
  const sub = [title !== shown && title, date, round > 0 && `${round}回合`].filter((part) => part && part !== unknown)
  return { title: shown, sub: sub.join(' · ') }
}
