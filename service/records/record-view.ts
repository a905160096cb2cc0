/*
 * Turns a stored record into what the app is sent: a short row for lists, a name, or the full data
 * of one opened game. The full data starts from the list row and adds moves, notes and avatars, so
 * a field changed in the row changes there too. Where a record comes from decides much of the
 * result: its room, its source number, and whether its last position is worked out at all.
 * Optional fields are left out when they are empty, not sent as blanks.
 */
import { placeOfRoom } from '@/core/protocol/members'
import {
  originLesson, originLibrary, originOfRoom, originOfSource, type ChessData, type RecordOrigin, type RecordRow,
} from '@/core/protocol/records'
import { roomTypes } from '@/core/protocol/room'
import { copyBoard, sideAfter } from '@/rules/board'
import { formatPosition, parseStart } from '@/rules/position'
import type { Accounts } from '../accounts/accounts'
import type { ChessRecord, RecordTree } from './chess-record'
import { movesOf } from './saved-tree'

const madeOrigins: readonly number[] = Object.values(originOfSource)
const officialOrigins: readonly number[] = [originLibrary, originLesson]

function roomTypeOf(origin: RecordOrigin): RecordRow['roomType'] {
  // Looks the table up backwards, from origin to room; an origin that belongs to no room gives "".
  const room = roomTypes.find((type) => originOfRoom[type] === origin)
  return room ? placeOfRoom[room] : ''
}

/** How it looks at its end: that is what people know it by. A list has many, and a line may have thousands of moves. */
export function endOf({ fen, line }: ChessRecord): Pick<RecordRow, 'lastfen' | 'laststep'> {
  const { board, side } = parseStart(fen)
  const end = copyBoard(board)
  // A move is four digits: column and row of the start, then column and row of the goal. "7747"
  // takes the piece in column 7, row 7 to column 4 of the same row, which is end[7][4].
  const digit = (at: number): number => line.charCodeAt(at) - 48
  for (let at = 0; at < line.length; at += 4) {
    const piece = end[digit(at + 1)]![digit(at)]!
    // A move from an empty square changes nothing on the board, but still counts as a ply for the
    // side to move.
    if (!piece) continue
    // Emptied before the goal is filled: the other way round, a move that ends where it starts
    // would lose its piece.
    end[digit(at + 1)]![digit(at)] = ''
    end[digit(at + 3)]![digit(at + 2)] = piece
  }
  return { lastfen: formatPosition({ board: end, side: sideAfter(side, line.length / 4) }), laststep: line.slice(-4) }
}

/** The one row of a record, for every list that shows records. */
export function recordRow(record: ChessRecord): RecordRow {
  const { id = 0, title, at, line, result, redname, blackname, redgrade, blackgrade, red_uid, black_uid, origin, event } = record
  // Eight digits make a full round of two plies, and a half round counts as one: 3 plies are 12
  // digits, so movesLength is 2. Library and lesson records get status 1 in place of the last
  // position.
  return {
    chessid: id, title, chesstime: at, movesLength: Math.ceil(line.length / 8), result, redname, blackname,
    ...(redgrade && { redstrengthname: redgrade }), ...(blackgrade && { blackstrengthname: blackgrade }),
    ...(red_uid && { reduid: red_uid }), ...(black_uid && { blackuid: black_uid }),
    roomType: roomTypeOf(origin), onlinesource: origin,
    ...(event && { eventName: event.name, eventID: event.id }), ...(officialOrigins.includes(origin) && { status: 1 }),
    ...(!officialOrigins.includes(origin) && endOf(record)),
  }
}

/** What to call it: nobody has given a played game a title. */
export function recordName({ maker, origin, title, redname, blackname }: ChessRecord): string {
  return maker || origin === originLesson ? title : `${redname} 对 ${blackname}`
}

export function chessData(record: ChessRecord, tree: RecordTree, accounts: Accounts): ChessData {
  // The names are taken out of the row here, because they are put back below only if they are not
  // empty.
  const { redname, blackname, ...row } = recordRow(record)
  const { notes = [] } = tree
  const { at, fen, red_uid, black_uid, redgrade, blackgrade, similar, origin } = record
  const redavatar = red_uid && accounts.find(red_uid)?.avatar
  const blackavatar = black_uid && accounts.find(black_uid)?.avatar
  // The source is 3 for library and lesson, 1 for what a user has made, 2 for the rest, such as
  // played games.
  return {
    ...row, addtime: at, source: officialOrigins.includes(origin) ? 3 : madeOrigins.includes(origin) ? 1 : 2, fen, moves: movesOf(record, tree), notes,
    ...(redname && { redname }), ...(blackname && { blackname }),
    ...(redavatar && { redavatar }), ...(blackavatar && { blackavatar }),
    ...(redgrade && { redStrengthName: redgrade }), ...(blackgrade && { blackStrengthName: blackgrade }),
    ...(similar && { redenginesimilar: percent(similar.red), blackenginesimilar: percent(similar.black) }),
  }
}

function percent(share: number): number {
  // A share of 0.456 becomes 46.
  return Math.round(100 * share)
}
