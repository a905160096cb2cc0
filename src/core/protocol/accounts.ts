/** Signing in, binding and leaving. */
import type { ProviderName } from './providers'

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

export interface GuestProbe {
  /** 1: this device can play as a guest. */
  has_guest: 0 | 1
  /** The guest of an earlier installation, 0 without one. */
  legacy_uid: number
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
