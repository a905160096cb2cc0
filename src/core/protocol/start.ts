/** What the app asks for when it starts. */
import type { Member } from './members'
import type { SelfSettings } from './settings'
import type { Benefit } from './shop'

/** Lines are "host:port,host:port"; a browser takes `web`. */
export interface WsServers {
  servers: { web: string; qlcp: string }
  /** Milliseconds that a socket may stay open in the background. */
  tempTime: number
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

export interface CommonData {
  self_setting: SelfSettings
  member_info: Member & { mobile: string; aiguanka: number }
}
