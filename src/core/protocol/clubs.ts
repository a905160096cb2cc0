/** Clubs, in which people meet at tables of their own. */
import type { PageQuery } from './page-query'

type Id = number | string

/** What somebody is in a club: whoever is above a member may manage the others. */
export const clubStatuses = { keptOut: -1, member: 1, manager: 2, leader: 3 } as const
export type ClubStatus = (typeof clubStatuses)[keyof typeof clubStatuses]
/** The leader can't be appointed. */
export type GivenStatus = Exclude<ClubStatus, typeof clubStatuses.leader>

export interface ClubRow {
  numbers: number
  name: string
  /** Who leads it. */
  uid: number
  nickname: string
  usernum: number
  isofficial: 0 | 1
  /** The city of an official one, "" for the others. */
  extra: string
}

export interface ClubCard extends ClubRow {
  notice: string
  /** The user's; missing for a visitor. */
  userStatus?: ClubStatus
  tablenum: number
  playTablesLength: number
}

export type ClubsQuery = PageQuery & ({ op: 'my' | 'hot'; province?: null } | { op: 'location'; province: string })

/** A province that has clubs, and how many. */
export interface ClubProvince {
  province: string
  clubs: number
}

export type ClubQuery =
  | { op: 'init'; numbers: Id }
  | ({ op: 'getTables'; numbers: Id } & PageQuery)
  | { op: 'getTableStatus'; numbers: Id; tableIndexs: number[] }
  | ({ op: 'getMembers'; numbers: Id; nickname?: string } & PageQuery)

export interface ClubSeat {
  uid: number
  nickname: string
  avatar: string
}

export interface TableSeat extends ClubSeat {
  /** Its player's app is closed, or shows something else. */
  away?: 1
}

export interface ClubTableRow {
  /** null: nobody is there. Red sits first. */
  playing: { roomID: number; players: [TableSeat | null, TableSeat | null]; pgNum: number } | null
  /** null: as before. Who may not change it reads "*" for a password. */
  tableInfo: { password: string; info: string } | null
}

export interface ClubMemberRow extends ClubSeat {
  /** Both the same. */
  userStatus: ClubStatus
  status: ClubStatus
  strengthname: string
  /** 1 or 0, as the next. */
  isLogin: number
  isQvxVip: number
}

export interface ClubTexts {
  name: string
  notice: string
}

/** -1 takes the password away. */
export type ClubTableChange = { tableIndex: number } & ({ password: string | -1 } | { info: string })

export type ClubChange = { numbers: Id } & (
  | ({ op: 'edit' } & ClubTexts)
  | { op: 'updateUser'; status: GivenStatus; kickUid: Id }
  | ({ op: 'updateTable' } & ClubTableChange)
)

/** An opening, or a branch of one, and the club that is about it. */
export interface ClubOpening {
  id: number
  name: string
  /** How many branches it has. */
  hasChild: number
  associationInfo?: ClubRow
}

export const longestClubName = 20
export const longestClubNotice = 500
export const longestTableInfo = 100
