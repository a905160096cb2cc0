/** Kept games: as they are saved, listed and opened. */
import type { Place } from './members'
import type { RoomType } from './room'

/** Where a record comes from. Users make some, and say where; others are games, called after their rooms. */
export const originOfSource = { create: 0, chess: 5, analyse: 7, practice: 8 } as const
export const originOfRoom = { QLCP: 1, AI: 2, HYDZ: 3, QS: 4 } as const satisfies Record<RoomType, number>
export type RecordSource = keyof typeof originOfSource
/** A game against the computer, for no level. */
export const originComputer = 6 as const
export const originLibrary = 9 as const
/** The lines of a course. */
export const originLesson = 10 as const

export const recordOrigins = [...Object.values(originOfSource), ...Object.values(originOfRoom), originComputer, originLibrary, originLesson] as const
export type RecordOrigin = (typeof recordOrigins)[number]

export interface SaveChessBody {
  /** " <4 digits> <id> <parent's id> <index>" for each node, joined. */
  moves: string
  source: RecordSource | 'man_machine'
  /** Board part and side letter. */
  fen: string
  /** JSON: [{id, note}]. */
  newnotes: string
  /** "" makes a new record. */
  chessid: string | number
  computer?: 'red' | 'black'
  /** Index of the computer's level. */
  level?: number
  /** What a new record of practice is called: its level, or its position. */
  title?: string
  result?: number
  reason?: string
  /** The service's id of a game that it has judged up to now: it has one record, however often it is saved. */
  gid?: string
  /** For a new record, the same each time that the app tries to save it: its answer may have been lost. */
  attempt?: string
}

export interface SavedRecord {
  chessid: number
}

/** What the user writes about a record; `result` is 1 red won, 2 black won, 3 draw, 4 unknown. */
export interface RecordTags {
  title: string
  redname: string
  blackname: string
  result: '1' | '2' | '3' | '4'
}

/** A kept game in a list. */
export interface RecordRow {
  chessid: number
  title: string
  /** Unix seconds. */
  chesstime: number
  /** Rounds. */
  movesLength: number
  /** 1 red won, 2 black won, 3 draw, 4 unknown. */
  result: number
  redname: string
  blackname: string
  redstrengthname?: string
  blackstrengthname?: string
  /** The players, as far as they are users. */
  reduid?: number
  blackuid?: number
  roomType: Place['roomType']
  onlinesource: RecordOrigin
  /** Of a game that belongs to an event. */
  eventName?: string
  eventID?: number
  /** 1: nobody may change it. */
  status?: 1
  /** How one that a user has made ends, for a picture of it: the position, and the move to it, "" for none. */
  lastfen?: string
  laststep?: string
}

export interface RecordMove {
  /** Four digits. */
  step: string
  id: number
  /** The id of the move before it, 0 at the start. */
  perid: number
  /** Its number in its line, from 1. */
  index: number
}

/** A kept game as a whole. A side whose name nobody has written has none. */
export interface ChessData extends Omit<RecordRow, 'redname' | 'blackname'> {
  redname?: string
  blackname?: string
  redavatar?: string
  blackavatar?: string
  redStrengthName?: string
  blackStrengthName?: string
  /** Unix seconds. */
  addtime: number
  /** 1 made by a user, 2 played, 3 of the library. */
  source: 1 | 2 | 3
  /** Board part and side letter. */
  fen: string
  moves: RecordMove[]
  notes: { id: number; note: string }[]
  /** Percent of the moves that an engine would have played too. */
  redenginesimilar?: number
  blackenginesimilar?: number
}

export interface OpenedRecord {
  chessdata: ChessData
  title: string
  /** Its maker may save to it; others save a copy. */
  canEdit: 0 | 1
  iscollected: 0 | 1
  /** What faults cost in the report of a review, where it isn't the usual. */
  analyseParam?: object
}
