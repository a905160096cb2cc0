/*
 * Turns the proof that an app or a web page brought into a user, by asking the provider concerned.
 * A lookup sends its requests through `ask`, stops with null as soon as an answer lacks what it
 * needs or names another app, and otherwise returns ids and profile. A provider that can't be
 * reached or sends no JSON ends in a thrown refusal instead, so callers can tell a bad proof from
 * a silent company. Nothing is kept between calls.
 */
import { createPublicKey, verify } from 'node:crypto'
import { isPlainObject, record, type PlainObject } from '@/core/json'
import { providerLabels, type ProviderName } from '@/core/protocol/providers'
import { seconds, type MovableClock } from '../core/clock'
import { refuse } from '../core/refusal'
import type { ProviderSettings } from '../settings'
import type { Proof, ProviderUser } from './provider'

/**
 * This holds for one request, not for a lookup: a QQ code takes three requests in a row, so it may
 * last up to 30 seconds.
 */
const answerLimitMs = 10_000

export interface PlatformCall {
  proof: Proof
  settings: ProviderSettings
  clock: Pick<MovableClock, 'date'>
  /** Where the proof was made: a web page has its own key, and names the address that it came back to. */
  redirect?: string
}

/** Asks the provider itself who its user is; null when it doesn't know the proof. */
type Platform = (call: PlatformCall) => Promise<ProviderUser | null>

/** The providers' own services. */
export const platforms: Readonly<Record<ProviderName, Platform>> = { weixin, qq, apple, huawei }

/**
 * Either the proof brings a token with its openid, or its code is traded for both. The ids that
 * are returned come from the user info, not from the proof.
 */
async function weixin({ proof, settings, redirect }: PlatformCall): Promise<ProviderUser | null> {
  const api = settings.weixinApi
  const { id, secret } = redirect ? settings.weixinWeb : settings.weixin
  // Named like the fields of WeChat's own answer, so that the steps below needn't know which way
  // the token came.
  const known = { access_token: proof.accessToken, openid: proof.openId }
  const token = known.openid
    ? known
    : await ask('weixin', `${api}/sns/oauth2/access_token`, { appid: id, secret, code: proof.code, grant_type: 'authorization_code' })
  if (!token.openid) return null
  const user = await ask('weixin', `${api}/sns/userinfo`, { access_token: token.access_token, openid: token.openid })
  if (!user.openid) return null
  return { ids: idsOf(user.unionid, user.openid), nickname: text(user.nickname), avatar: text(user.headimgurl), gender: gender(user.sex) }
}

async function qq({ proof, settings, redirect }: PlatformCall): Promise<ProviderUser | null> {
  const api = settings.qqApi
  const { id, secret } = settings.qq
  const exchange = { grant_type: 'authorization_code', client_id: id, client_secret: secret, code: proof.code, fmt: 'json' }
  // A token in the proof saves the exchange. A failed exchange has no `access_token`, which `text`
  // turns into '', and the next line ends the lookup.
  const token = proof.accessToken || text((await ask('qq', `${api}/oauth2.0/token`, { ...exchange, ...(redirect && { redirect_uri: redirect }) })).access_token)
  if (!token) return null
  const me = await ask('qq', `${api}/oauth2.0/me`, { unionid: 1, access_token: token, fmt: 'json' })
  // A token that somebody gave to another app proves nothing here.
  if (!me.openid || text(me.client_id) !== id) return null
  const user = await ask('qq', `${api}/user/get_user_info`, { access_token: token, oauth_consumer_key: id, openid: me.openid, fmt: 'json' })
  // The first picture address that isn't empty wins; with none of them it is ''.
  const avatar = text(user.figureurl_qq_2 || user.figureurl_qq_1 || user.figureurl_qq)
  return { ids: idsOf(me.unionid, me.openid), nickname: text(user.nickname), avatar, gender: user.gender === '女' ? 2 : user.gender === '男' ? 1 : 0 }
}

/**
 * No proof is sent to Apple: only its public keys are fetched, and the token is checked here.
 */
async function apple({ proof, settings, clock }: PlatformCall): Promise<ProviderUser | null> {
  const { keys } = await ask('apple', `${settings.appleApi}/auth/keys`)
  const claims = signedClaims(proof.identityToken, Array.isArray(keys) ? keys : [])
  // Claims that fail the signature are {}, so the issuer can't match. A missing `exp` becomes NaN,
  // which is never >= the time; a token that ends this very second still holds.
  const holds = claims.iss === settings.appleApi && claims.aud === settings.apple.id && Number(claims.exp) >= seconds(clock)
  return holds && claims.sub ? { ids: idsOf(claims.sub), nickname: '', avatar: '', gender: 0 } : null
}

async function huawei({ proof, settings }: PlatformCall): Promise<ProviderUser | null> {
  const { id, secret } = settings.huawei
  // Goes out as the body of a POST, unlike the parameters of the other lookups, which stand in the
  // address.
  const form = new URLSearchParams({ grant_type: 'authorization_code', client_id: id, client_secret: secret, code: proof.code })
  const { id_token: token } = await ask('huawei', `${settings.huaweiApi}/oauth2/v3/token`, {}, form)
  // It comes from the provider itself, so its signature needs no check.
  const claims = readPart(text(token).split('.')[1])
  if (!claims.sub || claims.aud !== id) return null
  return { ids: idsOf(claims.sub), nickname: text(claims.display_name), avatar: text(claims.picture), gender: 0 }
}

/** The claims of a signed token, {} unless one of the keys has signed it. */
export function signedClaims(token: string, keys: readonly unknown[]): PlainObject {
  // Missing parts become '', so a text without dots ends in {} and doesn't throw.
  const [head = '', body = '', signature = ''] = token.split('.')
  // The head is read before anything is verified, so it serves only to find the key and to compare
  // `alg`.
  const { kid, alg } = readPart(head)
  const key = keys.find((one) => isPlainObject(one) && one.kid === kid)
  // The algorithm is fixed here and never taken from the token: a head that says 'none' is refused
  // even if its signature fits.
  if (alg !== 'RS256' || !isPlainObject(key)) return {}
  const publicKey = createPublicKey({ key: { kty: 'RSA', n: text(key.n), e: text(key.e) }, format: 'jwk' })
  // Verifies the encoded text as it came, since encoding the parsed JSON again could give other
  // bytes.
  const signed = verify('RSA-SHA256', Buffer.from(`${head}.${body}`), publicKey, Buffer.from(signature, 'base64url'))
  return signed ? readPart(body) : {}
}

function readPart(part = ''): PlainObject {
  try {
    return record(JSON.parse(Buffer.from(part, 'base64url').toString()))
  } catch {
    // Unreadable parts look like missing claims, so callers need only one check.
    return {}
  }
}

/** The secrets stand in these addresses: nothing of a failure is logged. */
async function ask(provider: ProviderName, url: string, query: PlainObject = {}, form?: URLSearchParams): Promise<PlainObject> {
  const address = new URL(url)
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, String(value))
  try {
    // The time limit also covers reading the body below.
    const reply = await fetch(address, { signal: AbortSignal.timeout(answerLimitMs), ...(form && { method: 'POST', body: form }) })
    // The HTTP status isn't looked at: an error in JSON comes back as an answer, and the caller
    // notices the missing field.
    return record(await reply.json())
  } catch {
    throw refuse(`${providerLabels[provider]}暂时没有响应，请稍后重试`)
  }
}

function idsOf(...ids: unknown[]): string[] {
  // Empty ids drop out and the order stays: without a unionid, ['', 'o'] becomes ['o'].
  return ids.map(text).filter(Boolean)
}

function gender(value: unknown): 0 | 1 | 2 {
  return Number(value) === 1 ? 1 : Number(value) === 2 ? 2 : 0
}

/**
 * Without the ??, a missing field would become the word 'undefined' and pass for a value.
 */
function text(value: unknown): string {
  return String(value ?? '')
}
