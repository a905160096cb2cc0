import type { ProviderName } from './providers'
import type { Benefit } from './shop'

/** One row for each thing that travels, the same in every operation that shows it; a missing field is added here. */

export type SettingName =
  | 'yinshen' | 'fan_chat' | 'show_lesson' | 'show_chess' | 'sound' | 'message'
  | 'ai' | 'wifi_play' | 'wifi_download' | 'play_over' | 'lesson_notice' | 'system_notice'

/** Switches are 1 or 0. */
export type SelfSettings = Record<SettingName, number>

/** Where a person plays or watches just now. */
export interface Place {
  /** 0 in no room, 1 and 2 seated, 3 watches. */
  role: 0 | 1 | 2 | 3
  roomID: number
  /** Rated games, the computer, friend rooms, tables of a club. */
  roomType: 'qlcp' | 'AI' | 'hydz' | 'QS' | ''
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

export interface FollowCounts {
  fans: number
  follows: number
}

export type ReportCategory = 'cheat' | 'curse' | 'duan' | 'sex' | 'nickname' | 'avatar' | 'other'

/** Rules as HTML by their kind; "" when there is none. */
export type Descriptions = Partial<Record<string, string>>

export interface SaveChessBody {
  /** " <4 digits> <id> <parent's id> <index>" for each node, joined. */
  moves: string
  source: string
  /** Board part and side letter. */
  fen: string
  /** JSON: [{id, note}]. */
  newnotes: string
  /** "" makes a new record. */
  chessid: string | number
  computer?: 'red' | 'black'
  /** Index of the computer's level. */
  level?: number
  result?: number
  reason?: string
  /** The service's id of a game that it has judged up to now: it has one record, however often it is saved. */
  gid?: string
  /** For a new record, the same each time that the app tries to save it: its answer may have been lost. */
  attempt?: string
}

export interface SavedChess {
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
  /**
   * 1 to 4 the room types in their order, 6 a game against the computer, 9 one of the library; made by a user: 0, 5, 7, and 8
   * from practice.
   */
  onlinesource: number
  /** Of a game that belongs to an event. */
  eventName?: string
  eventID?: number
  /** 1: nobody may change it. */
  status?: 1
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

/** The user's games at a level of the computer; `pass` is the share of its players that have beaten it, in percent. */
export interface LevelRecord {
  win: number
  lose: number
  draw: number
  pass: number
}

/** The user's places where people are compared; missing until he has played there. */
export interface LevelRanks {
  nationalitypaihang?: number
  resideprovince: string
  resideprovincepaihang?: number
  residecity: string
  residecitypaihang?: number
}

export interface RankingQuery {
  /** 1 the nation, 2 and 3 the user's province and city. */
  type: 1 | 2 | 3
  /** 1: by games against the computer. */
  AI: 0 | 1
  /** By what wins in a row have brought in them, today or in all; always in the nation. */
  paihangType: '' | 'today' | 'winscore'
  page: number
}

/** Somebody in a rank list: strength, games and win rate are those that the list counts. */
export interface RankRow extends Member {
  /** Games against the computer today, and what wins in a row have brought in them. */
  times: number
  num: number
  /** What they have brought in all. */
  winscore: number
}

/** The user's places in the rank lists; missing where he isn't listed. For wins in a row: in today's list, and in that of all time. */
export type SelfRanks = LevelRanks | { today?: number; winscore?: number }

export interface LevelRankRow extends Member {
  win: number
  lose: number
  draw: number
}

/** Start positions for games against the computer: by category, then by name. */
export type RobotLayout = Record<string, { actions: string[]; list: Record<string, { fen: string }> }>

/** The wins of one of the classic endings. */
export interface EndingProgressRow {
  item_id: string
  wins: number
  /** Moves of the shortest win. */
  best_moves: number
  /** In seconds. */
  updatetime: number
}

/** An amount and whether it is shown. */
export interface PurseCell {
  num: number
  numShow: 0 | 1
}

export interface SelfSummary {
  /** Balance and reward. */
  centerList: [{ content: [PurseCell, PurseCell] }]
  /** The third holds the points. */
  topTab: [object, object, { num: number }]
  memberinfo: Member & { credit3: number }
  /** 1: he has a membership of courses. */
  vip: number
  /** 1: there are any to buy. */
  vip_sale: number
  qvx_vip: number
}

/** The purse of copper coins and how it fills; a limit of 0 is none. */
export interface CopperInfo {
  /** 1: coins can be exchanged. */
  exchange_enabled: 0 | 1
  balance: number
  today_gain: number
  day_total_cap: number
  /** For each move of one's own in a rated game, times `vip_multiple` for members. */
  step_coin: number
  vip_multiple: number
  exchange_rate: number
  exchange_tiers: number[]
  exchange_day_used: number
  exchange_day_limit: number
  rule: string
  /** 1: a video doubles what a game has brought. */
  ad: { status: 0 | 1; adpid: string }
}

export interface AppData {
  /** 1: the user has the AI membership. */
  qvxVip: number
  /** What the tutor of a user, of a player of the library and of a level of the computer tells, as HTML. */
  info_user: string
  info_player: string
  info_ai: string
  /** What it opens. */
  vsko_level: Benefit[]
}

/** One change of a score. */
export interface ScoreRecord {
  reason: string
  /** Unix seconds. */
  addtime: number
  num: number
}

export interface CommonData {
  self_setting: SelfSettings
  member_info: Member & { mobile: string; aiguanka: number }
}

export interface LoginReply {
  uid: number
  originuid: string
  /** Unix seconds. */
  expire_time: number
  is_new?: 1
  /** The kind of login that a guest account was bound to. */
  bound_login?: string
}

/** The number is the user's, but no account has it. */
export interface VerifiedMobile {
  /** Binds the number, or moves it, with the login that follows. */
  ticket: string
}

/** How people prove themselves by scanning; a company that isn't configured has no id. */
export interface OauthWeb {
  wx_appid: string
  qq_appid: string
  callback_base: string
  /** The companies that the service itself stands in for, each with the page that asks its user. */
  stand_in: Partial<Record<ProviderName, string>>
}

/** What a provider says of the user who scanned. */
export interface ScannedUser {
  openid: string
  unionid: string
  nickname: string
  headimgurl: string
  /** 1 male, 2 female, 0 unknown. */
  sex: number
  /** His proof for the login that follows, once and within five minutes; the rest proves nothing. */
  ticket: string
}

/** The service's own authorisation page answers with a code, as a company's app would. */
export type ScanAnswer = ScannedUser | { code: string }

export interface GuestBound {
  login: string
}

/** Comes with `errnoIdentityOwned`: another account signs in this way. */
export interface GuestBindConflict {
  conflict: 1
  channel: string
  owner: { uid: number; nickname: string }
}

export interface FeedbackRecord {
  content: string
  /** Unix seconds. */
  addtime: number
  reply?: string
}

export interface ReportRecord {
  id: number
  nickname: string
  /** Unix seconds. */
  addtime: number
  /** 0 waits, 1 upheld, 2 being checked, 3 refused. */
  status: number
  category: ReportCategory
  content: string
  /** What the one who dealt with it says, and when. */
  remark?: string
  managetime?: number
}

export interface CancelStatus {
  /** 3: the account closes on its day unless the user thinks better of it; 0: he hasn't asked. */
  state: 0 | 3
  /** Unix seconds. */
  applyTime?: number
  executeTime?: number
  remainDays?: number
  /** Clubs that he leads: they need another leader first. */
  blockers?: { name: string }[]
  /** What he loses. */
  warnings: { balance?: number; commission?: number; income?: number; cashPending?: number; coins?: number; vipForever: number; vipCount: number }
}

export interface GuestProbe {
  /** 1: this device can play as a guest. */
  has_guest: 0 | 1
  /** The guest of an earlier installation, 0 without one. */
  legacy_uid: number
}

/** Lines are "host:port,host:port"; a browser takes `web`. */
export interface WsServers {
  servers: { web: string; qlcp: string }
  /** Milliseconds that a socket may stay open in the background. */
  tempTime: number
}

/** A grade and the least amount that earns it, ascending. */
export interface Grade {
  name: string
  amount: number
}

export interface TimeRule {
  gametime: string
  steptime: string
  readtime: string
  addsecond: string
  firststep: [count: string, seconds: string]
  name: string
  description: string
}

export interface ChessInitData {
  strengthList: Grade[]
  integralList: Grade[]
  engineList: Grade[]
  rule: {
    strength: TimeRule[]
    integral: TimeRule[]
    friends: {
      jingdian: { name: string; gametime: number[]; steptime: number[]; readtime: number[] }
      add: { name: string; gametime: number[]; steptime: number[]; addsecond: number[] }
    }
  }
}
