/** What app and service tell each other about rooms, matches, levels and challenges. */
import type { TimeRule } from './game-rules'

/** Rated games, levels and matches against the computer, friend rooms, tables of a club. */
export const roomTypes = ['QLCP', 'AI', 'HYDZ', 'QS'] as const
export type RoomType = (typeof roomTypes)[number]

/** 1 red, 2 black, 3 watches. */
export const roomRoles = [1, 2, 3] as const
export type RoomRole = (typeof roomRoles)[number]

/** From the top left corner, as red sees the board. */
export interface WirePoint {
  x: number
  y: number
}

export interface WirePoints {
  from_pos: WirePoint
  to_pos: WirePoint
}

/** Seconds. For the side to move what is left now, for the other one the full time of its next move. */
export interface PlayerTime {
  gametime: number
  steptime: number
  steptimeTotal: number
  /** When it was so by the service's clock, in milliseconds; one that is to move goes on from then. */
  at: number
}

export interface RoomPlayer {
  uid: number
  nickname: string
  avatar: string
  strength: number
  strengthname: string
  role: 1 | 2
  /** 504: ready for a game in a friend room. */
  status: number
  isLogin: boolean
  isQvxVip: number
}

export type RoomWatcher = Pick<RoomPlayer, 'uid' | 'nickname' | 'avatar' | 'strengthname' | 'isLogin'>

/** Red's and black's. */
export type Pair<T> = [T, T]

export interface RoomChatLine {
  uid: number
  /** Players only: 0 red, 1 black. */
  chairId?: 0 | 1
  nickname: string
  /** Of a ready phrase, or "img" and the name of an emoji; else "". */
  name: string
  content: string
}

/** The rule that a friend chooses; one of `readtime` and `addsecond` is 0. */
export interface ChosenTimeRule {
  gametime: number
  steptime: number
  readtime: number
  addsecond: number
  firststep: [count: number, seconds: number]
}

export interface RoomTimeRule extends ChosenTimeRule {
  name: string
  description: string
}

/** The whole state of a room. What stands only while a game runs is missing in one that waits. */
export interface PlayData {
  roomID: number
  roomType: RoomType
  /** Board part and side letter. */
  chessid_map?: string
  move_chess_step?: number
  /** 0 red, 1 black. */
  current_user?: 0 | 1
  /** Four digits a ply, without separators. */
  moves?: string
  prevMove?: WirePoints
  player_times?: Pair<PlayerTime>
  /** Missing at a club's table until its creator has chosen one. */
  time_rule?: RoomTimeRule
  players: Pair<RoomPlayer | null>
  creatorID?: number
  observes: RoomWatcher[]
  observesLength: number
  /** Oldest first. */
  messageContent: RoomChatLine[]
  vote_undo_last_count: Pair<number>
  vote_peace_last_count: Pair<number>
  /** -1: everybody who watches. */
  forbiddenUids: number[]
  /** "" for the usual first position. */
  initMap: string
  /** 3: its first position can't be changed. */
  qsType?: number
  /** By step, as red sees them; null while nobody has looked. */
  scores?: (number | null)[]
  isCollect?: 0 | 1
}

/** Why somebody who wanted a seat at a club's table only watches. */
export interface SeatRefusal {
  club: number
  needs: 'membership' | 'password'
}

export interface PlayPayload {
  playData: PlayData
  seatRefusal?: SeatRefusal
  /** Of the one who receives it; left out where it is the same for all. */
  role?: RoomRole
  isplaying: 0 | 1
  roomType: RoomType
}

export interface JoinRoom {
  roomID: number
  role?: RoomRole
  /** Stands up or has been put out; a claim that grants nothing. */
  byCreator?: 1
  password?: string
}

export interface RoomMove {
  roomID: string
  /** `board`: the position before the move, with its side letter. */
  move_chess_data: WirePoints & { board: string }
}

export const voteTypes = { takeBack: 1, draw: 2, resign: 3 } as const
export type VoteType = (typeof voteTypes)[keyof typeof voteTypes]
/** What takes the other player's consent. */
export type AskType = Exclude<VoteType, typeof voteTypes.resign>

export type CreateRoom =
  | { type: 'hydz'; role: 1 | 2; timeRule: ChosenTimeRule }
  /** For the room that the user has created or taken over. */
  | { timeRule: ChosenTimeRule }
  | { type: 'QS'; numbers: number | string; role: 1 | 2; tableIndex: number; password?: string }

/** Ready, or another first position. */
export type UpdateRoom = { status: 1 } | { initMap: string }

type TableSeat = Pick<RoomPlayer, 'uid' | 'nickname' | 'avatar' | 'strength' | 'strengthname' | 'role'>

/** A game that can be watched. */
export interface TableRow {
  roomID: number
  /** Both hold the same two. */
  usersInfo: Pair<TableSeat | null>
  players: Pair<TableSeat | null>
  pgNum: number
}

export interface MatchRequest {
  game_id: 'xiangqi'
  type: 'qlcp' | 'AI'
  playercount: 2
  extend_createsetting: { time_rule: TimeRule | null }
}

/** Only when an opponent was there at once. */
export interface Matched {
  isplaying: 1
  playData: PlayData & { side: 'red' | 'black'; seated: 1 }
}

/** The AI levels that the user has passed, and his stage. */
export interface LevelProgress {
  list: { num: number; successsum: number }[]
  tongguan: number
  /** The colour with which the user has won his present level; the other one is left. */
  won?: 'red' | 'black'
}

export interface MatchedPush {
  roomID: number
  roomType: RoomType
  side: 'red' | 'black'
  seated: 1
  role: 1 | 2
  players: { uid: number; role: 1 | 2 }[]
}

/** One reader wants the room's number at the top, another one the record. */
export interface GameStartPush extends PlayPayload {
  roomID: number
}

export interface MovePush {
  /** After the move. */
  movesIndex: number
  move_chess_data: WirePoints
  move_chess_user: 0 | 1
  current_user: 0 | 1
  /** The mover's, with the full time of his next move. */
  player_time: PlayerTime
  prev_board: string
  /** Bits: 3 mate, 1 stalemate, 2 check, 8 capture. */
  action: number
}

export interface CheckPush {
  map: string
  movesIndex: number
  current_user: 0 | 1
  player_times: Pair<PlayerTime>
}

/** Where somebody stands after the game. */
export interface ScoreStanding {
  orange: number
  /** Where his grade begins, and the next one; equal in the highest. */
  now: number
  total: number
  strengthname: string
  nextName: string
}

/** Shown one behind the other. */
interface UpgradeNote<Num = number> {
  message: string
  num: Num
}

/** The places are missing for who hasn't told where he lives. */
export type Upgrade =
  | { isupgrade: 0 }
  | {
      isupgrade: 1
      strengthname: string
      strength: UpgradeNote
      /** The share of the others that are behind, with its "%". */
      exceed: UpgradeNote<string>
      city?: UpgradeNote
      province?: UpgradeNote
      country: UpgradeNote
    }

export interface CopperGain {
  gain: number
  multiple: number
  /** 1: the day's limit was reached. */
  capped: 0 | 1
}

/** What a game was worth, phase by phase, 0 to 100. */
export interface GameReport {
  kaiju_fen: number
  middle_fen: number
  can_fen: number
  j_s_z: number
}

export type BySide<T> = { red: T; black: T }

export interface GameEndPush {
  /** Missing in endings that an older service has kept. */
  roomID?: number
  /** 1 red has won, 2 black, 3 nobody. */
  gameOver: { result: 1 | 2 | 3; reason: string; end_user?: 0 | 1 }
  steps: number
  /** As the clocks stood then: both phones stop at the same time. */
  player_times?: Pair<PlayerTime>
  players: Pair<{ nickname: string; avatar: string }>
  plenk_game_end_data: {
    chessid: number
    /** As it is shown. */
    time: string
    /** The level to play next; -1 for none. */
    nextNum: number
    fen?: BySide<ScoreStanding>
    changeNum?: BySide<number>
    upgrade?: BySide<Upgrade>
    report?: BySide<GameReport>
    copper?: BySide<CopperGain>
  }
}

/** Of a game that the user played on this side: his app hasn't confirmed yet that it has shown it. */
export interface UntoldEnding {
  side: 'red' | 'black'
  end: GameEndPush
}

/** A request for a take-back or a draw, or its answer. */
export type VotePush = { type: VoteType } | { type: VoteType; result: 1; agree: boolean }

export type RoomUpdatePush = { status: 1; uid: number } | { initMap: string } | { time_rule: RoomTimeRule }

export interface PresencePush {
  uid: number
  role: RoomRole
}

export interface VisitorPush extends PresencePush, Omit<RoomWatcher, 'uid'> {}

/** A challenge, or its answer. */
export type InvitePush = { uid: number; nickname: string; avatar: string } | { result: 1; agree: boolean }

export interface ScorePush {
  movesIndex: number
  /** As red sees it. */
  score: number
}
