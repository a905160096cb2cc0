/** People as others see them, and where they are; a row is the same in every operation that shows it. */
import type { PageQuery } from './page-query'
import type { RoomType } from './room'

/** What rows call a room where people play. */
export const placeOfRoom = { QLCP: 'qlcp', AI: 'AI', HYDZ: 'hydz', QS: 'QS' } as const satisfies Record<RoomType, string>
export type PlaceType = (typeof placeOfRoom)[RoomType]

/** Where a person plays or watches just now. */
export interface Place {
  /** 0 in no room, 1 and 2 seated, 3 watches. */
  role: 0 | 1 | 2 | 3
  roomID: number
  roomType: PlaceType | ''
  /** How many are seated there. */
  roomPlayersLength: number
}

export interface Member extends Place {
  uid: number
  nickname: string
  avatar: string
  gender: number
  nationality: string
  resideprovince: string
  residecity: string
  realname: string | number
  /** Strength of rated play, its grade's name and the games behind it. */
  strength: number
  strengthname: string
  strengthnum: number
  winrate: number
  /** The same for games against the computer. */
  integral: number
  integralname: string
  integralnum: number
  wininterate: number
  /** How strong the engine finds his moves in rated play, a grade of `engineList`; -1 = not judged yet. */
  engine: number
  engineName?: string
  /** The same for games against the computer. */
  engineinte: number
  totalnum: number
  creditscore: number
  isQvxVip: number
  isLogin: number
  /** The kind of login; in one's own row only. */
  login?: string
  /** How the one who asks stands to the person. Lists read the first, cards the second. */
  status: FollowState
  isFollow: FollowState
  isBlack: number
  fans: number
  follows: number
}

/** "YYYYMMDD" and the amount on that day. */
export interface DayAmount {
  day: string
  num: number
}

/** What the card of a person shows beside the row. */
export interface MemberCard extends Member {
  /** He holds a membership of courses. */
  isVip: number
  /** Where the one who asks is. */
  myRole: Place['role']
  myRoomID: number
  /** Newest first. */
  strengthStatic: DayAmount[]
  /** Oldest first. */
  integralStatic: DayAmount[]
  /** Places among all, in the province and in the city; missing while the person has none. */
  nationalitypaihang?: number
  resideprovincepaihang?: number
  residecitypaihang?: number
  integralnationalitypaihang?: number
  integralresideprovincepaihang?: number
  integralresidecitypaihang?: number
}

/** How one stands to somebody: 0 no follower, 1 follows him, 2 each the other. */
export type FollowState = 0 | 1 | 2

/** Without `infoUid` about the user. */
export interface FollowsQuery extends Partial<PageQuery> {
  op: 'init' | 'follows' | 'fans'
  infoUid?: number | string
}

export interface FollowCounts {
  fans: number
  follows: number
}
