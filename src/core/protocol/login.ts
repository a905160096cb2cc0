import type { ProviderName } from './providers'

/** What shows whose account somebody has with a company: each brings its own part of it. */
export interface LoginProof {
  /** From a scan that the service has taken part in. */
  ticket?: string
  code?: string
  authorizationCode?: string
  accessToken?: string
  openId?: string
  identityToken?: string
}

/** The code of a text message. It works once, but for the same attempt again when its answer was lost. */
export interface MobileProof {
  mobile: string
  verify_code: string
  attempt?: string
}

/** A guest signs in by his device, everybody else through his company. */
export interface LoginRequest extends LoginProof, Partial<Record<ToldField, string>> {
  type: 'yk' | ProviderName
  uuid: string
  /** The device's id in an earlier installation. */
  legacy_uuid?: string
  /** The account gets this number, which the ticket shows to be the user's. */
  mobile?: string
  mobileTicket?: string
  nickName?: string
  /** Who has invited him. */
  parentid?: number
}

/** What apps and companies tell beside that. The service asks the company itself. */
type ToldField =
  | 'system' | 'platform' | 'mobid' | 'captcha' | 'i' | 'user_from' | 'clientType'
  | 'openid' | 'unionid' | 'unionId' | 'openkey' | 'access_token' | 'refreshToken' | 'idToken'
  | 'nickname' | 'avatar' | 'avatarUrl' | 'headimgurl' | 'gender' | 'gender_type' | 'sex' | 'city' | 'country' | 'province' | 'email'
