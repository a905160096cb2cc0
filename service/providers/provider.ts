/** What an app hands over to show whose account its user has; each provider reads its own part of it. */
export interface Proof {
  /** From a scan that this service has taken part in. */
  ticket: string
  code: string
  accessToken: string
  openId: string
  identityToken: string
}

/** Who a provider says that somebody is. */
export interface ProviderUser {
  /** His ids there, the one that all our apps see first. */
  ids: string[]
  nickname: string
  avatar: string
  gender: 0 | 1 | 2
}
