/** What the library of games answers: its players, its events and how openings were played. */
import type { PageQuery } from './page-query'
import type { RecordRow } from './records'

type Id = number | string

/** The classes that players are found in; "" is for all, those whom many follow first. */
export const playerClasses = ['冠军', '特大', '大师', '女子', '业余', '海外', '其他'] as const
export type PlayerClass = (typeof playerClasses)[number]

export interface LibraryPlayer {
  id: number
  playername: string
  /** The title that stands before the name. */
  playerlevel: string
  photo: string
  /** His games in the library. */
  chesssum: number
  followsum: number
  /** How strong the engine finds his moves; missing while it can't tell. */
  engine?: number
  isFollow: 0 | 1
}

/** Seen from the player; `rate` is the share of games that he won. */
export interface Standing {
  total: number
  win: number
  draw: number
  loss: number
  rate: number
}

/** How a player did against one opponent, in all and with each colour. */
export interface Opponent extends Standing {
  oppid: number
  playername: string
  playerlevel: string
  photo: string
  /** 1: he has a page of his own. */
  oppstatus: 0 | 1
  /** Games won less games lost. */
  net: number
  red: Standing
  black: Standing
}

/** By games, by the share of them that was won, by games won less games lost. */
export const opponentSorts = ['games', 'rate', 'net'] as const
export type OpponentSort = (typeof opponentSorts)[number]

export type OpponentsQuery = { playerid: Id } & Partial<PageQuery> & ({ sort?: OpponentSort } | { vsPlayerid: Id })

/** A level of the computer as a player whose games are kept. */
export interface AiPlayer {
  uid: number
  avatar: string
  nickname: string
  strengthname: string
  strength: number
  winrate: number
  engineinte?: number
  totalnum: number
}

/** Newest first. Fields without a value don't narrow the search; names and words may be any part of what they look for. */
export interface GameSearch extends Partial<PageQuery> {
  /** In titles, names, events and openings. */
  keyword?: string
  /** Who played with which colour. */
  redName?: string
  blackName?: string
  /** Who played, with either. */
  name1?: string
  name2?: string
  competeName?: string
  chessName?: string
  /** Unix seconds, both included. */
  beginTime?: number
  overTime?: number
  eventid?: Id
  group?: string
  round?: string
  playerid?: Id
  /** Only his games against this one. */
  vsPlayerid?: Id
  status?: 1
}

/** A game of the library in a list. */
export interface LibraryGame extends RecordRow {
  id: number
  /** Of a game without an event its title. */
  eventName: string
  addtime: number
  /** Who had red. */
  playerid?: number
}

export interface EventsQuery extends Partial<PageQuery> {
  /**
   * Totals; the events themselves, newest first; what lies in folder `pid` (0 is the top); the groups of event `pid`, its rounds
   * (in `group`); the players and the games of event `eventId`.
   */
  op: 'init' | 'newEventList' | 'getList' | 'getGroup' | 'getRound' | 'getEventPlayerList' | 'getEventChessList'
  pid?: Id
  group?: Id
  eventId?: Id
}

export interface EventTotals {
  eventNums: number
  playerNums: number
}

/** A folder, an event, a group or a round, with how much it holds of each. */
export interface EventNode {
  id: number
  name: string
  /** Folders and events in a folder. */
  haschild: number
  group: number
  round: number
  chesssum: number
}

export interface EventRow extends EventNode {
  year: number
}
