/** One row for each thing that travels, the same in every operation that shows it; a missing field is added here. */

export type SettingName =
  | 'yinshen' | 'fan_chat' | 'show_lesson' | 'show_chess' | 'sound' | 'message'
  | 'ai' | 'wifi_play' | 'wifi_download' | 'play_over' | 'lesson_notice' | 'system_notice'

/** Switches are 1 or 0. */
export type SelfSettings = Record<SettingName, number>

export interface Member {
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
  /** How strong the engine finds his moves, a grade of `engineList`; -1 = not judged yet. */
  engine: number
  engineName?: string
  totalnum: number
  creditscore: number
  isVip: number
  isQvxVip: number
  isLogin: number
  /** The kind of login; on one's own card only. */
  login?: string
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

export interface Discovery {
  lesson_url: string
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
