import { isPlainObject, type PlainObject } from '@/core/json'
import { localFailureErrno, sessionLostErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { routeEnter } from '@/core/protocol/routes'
import { buildHttpContext, type ApiClient, type WsDiscoveryInfo } from '@/network/api-client'
import { normalizeApiReply } from '@/network/api-reply'
import { getRuntimeConfig, platformFields } from '@/network/runtime-config'
import type { SendMessage } from '@/network/send-message'
import type { Line } from '@/network/server-lines'
import { storeChosenLines } from '@/network/stored-config'
import {
  clearGuestHint,
  numericUid,
  readStoredUserinfo,
  rememberGuestHint,
  setSessionUser,
  writeStoredUserinfo,
  type StoredUserRecord,
} from '@/utils/session'

/** The version of the enter request. */
const cver = 4

/** What may reach the login's body, whatever else a provider hands over. */
const loginPayloadFields = [
  ...['uuid', 'system', 'platform', 'mobid', 'mobile', 'captcha', 'i', 'parentid', 'user_from', 'legacy_uuid'],
  ...['openId', 'unionId', 'avatarUrl', 'nickName', 'gender', 'openkey', 'headimgurl', 'gender_type', 'openid', 'unionid'],
  ...['avatar', 'nickname', 'sex', 'city', 'country', 'province', 'email', 'accessToken', 'access_token', 'refreshToken'],
  ...['identityToken', 'authorizationCode', 'idToken', 'clientType', 'code'],
]

export interface LoginPayload {
  /** "yk" for a guest, else the provider. */
  type?: string
  uniacid?: number
  [field: string]: unknown
}

export type LoginResult =
  | { errno: 0; message: string; data: LoginData; isNew: boolean }
  | { errno: number; message: string; data: unknown; guestClosed?: true }

interface LoginData {
  userinfo: StoredUserRecord
  wsServers: Line[]
  wsDiscovery: WsDiscoveryInfo
}

export interface AuthServiceOptions {
  api: ApiClient
  sendMessage: SendMessage
  onEnterSuccess(): void
}

/** Proves over HTTP who the user is, and enters his session on the game server. */
export class AuthService {
  private readonly options: AuthServiceOptions

  constructor(options: AuthServiceOptions) {
    this.options = options
  }

  /** Binds the socket to the stored login. */
  async enterByStoredUser(): Promise<ResultRecord> {
    const user = readStoredUserinfo()
    const uid = user && numericUid(user.uid)
    if (!user || uid === null) return { errno: sessionLostErrno, message: 'no stored userinfo', data: null }
    const { originuid, uniacid } = user
    const reply = await this.options.sendMessage(routeEnter, { cver, uid, originuid: String(originuid), ...(uniacid && { uniacid }) })
    if (succeeded(reply)) {
      setSessionUser(user)
      this.options.onEnterSuccess()
    }
    return reply
  }

  /** A guest's login, or one with a provider's proof. Rejects when the service can't be reached. */
  async login(payload: LoginPayload): Promise<LoginResult> {
    const { api } = this.options
    const config = getRuntimeConfig()
    const kind = payload.type || config.loginType
    const context = { ...buildHttpContext(null), loginType: kind }
    const base = await api.resolveLessonUrl(context)
    const http = await api.postSigned(config.loginUrl || `${base}&do=login`, context, loginBody(payload, kind))
    if (!http.ok) throw new Error(`http login failed: ${http.status}`)
    const reply = normalizeApiReply(http.json())
    const data = isPlainObject(reply.data) ? reply.data : {}
    const uid = numericUid(String(data.uid ?? ''))
    if (!succeeded(reply) || uid === null) return refusal(reply, kind === 'yk' && Boolean(data.guest_closed))

    const lines = await api.fetchWsServers(base, context)
    storeChosenLines(lines.wsServers)
    const userinfo = toUserRecord(data, uid, kind, payload.uniacid)
    writeStoredUserinfo(userinfo)
    if (userinfo.usertype === 'yk') rememberGuestHint(uid)
    else if (kind === 'yk') clearGuestHint()
    return { errno: 0, message: 'ok', data: { userinfo, ...lines }, isNew: Boolean(data.is_new) }
  }

  /** Ends the stored login on the server; the caller ends it here. */
  async logout(): Promise<ResultRecord> {
    const context = { ...buildHttpContext(), loginType: '' }
    return this.options.api.postLessonApi(context, 'do=login&op=logout').then(normalizeApiReply, () => ({
      errno: localFailureErrno,
      message: '',
      data: null,
    }))
  }
}

function loginBody(payload: LoginPayload, kind: string): PlainObject {
  const { system } = getRuntimeConfig()
  const given = loginPayloadFields.filter((field) => (payload[field] ?? '') !== '').map((field) => [field, payload[field]])
  return { type: kind, uuid: '', system: platformFields(system).osystem, mobid: '', mobile: '', ...Object.fromEntries(given) }
}

function refusal({ message, data }: ResultRecord, guestClosed: boolean): LoginResult {
  if (guestClosed) clearGuestHint()
  return {
    errno: localFailureErrno,
    message: message || 'http login failed',
    data: guestClosed ? null : (data ?? null),
    ...(guestClosed && { guestClosed }),
  }
}

/** A guest account that was bound counts as its provider's. */
function toUserRecord(data: PlainObject, uid: number, kind: string, uniacid?: number): StoredUserRecord {
  const bound = kind === 'yk' ? String(data.bound_login ?? '') : ''
  return {
    uid,
    originuid: String(data.originuid ?? ''),
    usertype: bound || kind,
    userexpire: Number(data.expire_time),
    ...(uniacid && { uniacid }),
  }
}
