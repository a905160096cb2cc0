import { record, type FieldsOf, type PlainObject } from '@/core/json'
import type { LoginReply, VerifiedMobile } from '@/core/protocol/accounts'
import type { ApiName, ApiOps } from '@/core/protocol/api-ops'
import { localFailureErrno, sessionLostErrno } from '@/core/protocol/errno'
import type { LoginRequest } from '@/core/protocol/login'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { routeEnter } from '@/core/protocol/routes'
import { buildHttpContext, operationQuery, type ApiClient, type WsDiscoveryInfo } from '@/network/api/api-client'
import { normalizeApiReply } from '@/network/api/api-reply'
import { getRuntimeConfig, platformFields } from '@/network/connection/runtime-config'
import type { SendMessage } from '@/network/connection/send-message'
import type { Line } from '@/network/connection/server-lines'
import { storeChosenLines } from '@/network/connection/stored-config'
import { storedInviter } from '@/utils/kept/inviter'
import { createSendId } from '@/utils/kept/send-id'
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
const loginPayloadFields: readonly (keyof LoginRequest)[] = [
  'uuid', 'system', 'platform', 'mobid', 'mobile', 'captcha', 'i', 'parentid', 'user_from', 'legacy_uuid',
  'openId', 'unionId', 'avatarUrl', 'nickName', 'gender', 'openkey', 'headimgurl', 'gender_type', 'openid', 'unionid',
  'avatar', 'nickname', 'sex', 'city', 'country', 'province', 'email', 'accessToken', 'access_token', 'refreshToken',
  'identityToken', 'authorizationCode', 'idToken', 'clientType', 'code', 'ticket',
]

export interface LoginPayload extends FieldsOf<LoginRequest> {
  /** "yk" for a guest, "mobile", else the provider. */
  type?: string
  uniacid?: number
  mobile?: string
  verify_code?: string
}

export interface LoginSuccess {
  errno: 0
  message: string
  data: LoginData
  /** The login opened a new account. */
  isNew: boolean
}

export interface LoginFailure {
  errno: number
  message: string
  data: unknown
  guestClosed?: true
}

/** The number is the user's, but no account has it. */
interface MobileUnbound {
  errno: 0
  message: string
  data: unknown
  mobileBound: false
  verifiedMobile: string
}

/** The account that should get the number has another one. */
interface MobileConflict {
  errno: 0
  message: string
  data: null
  mobileConflict: true
  conflictUid: string
}

export type LoginResult = LoginSuccess | LoginFailure | MobileUnbound | MobileConflict

interface LoginData {
  userinfo: StoredUserRecord
  wsServers: Line[]
  wsDiscovery: WsDiscoveryInfo
}

interface AuthServiceOptions {
  api: Pick<ApiClient, 'resolveLessonUrl' | 'postSigned' | 'postLessonApi' | 'fetchWsServers'>
  sendMessage: SendMessage
  onEnterSuccess(): void
}

/** Proves over HTTP who the user is, and enters his session on the game server. */
export class AuthService {
  private readonly options: AuthServiceOptions
  /** Proves to the next login that the number of the last verification is the user's. */
  private mobileTicket = ''
  private readonly sendId = createSendId()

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

  sendMobileCode(mobile: string): Promise<ResultRecord> {
    return this.ask('sendcode/', { mobile })
  }

  /** A guest's login, one with a mobile code, or one with a provider's proof. Rejects when the service can't be reached. */
  async login(payload: LoginPayload): Promise<LoginResult> {
    const kind = payload.type || getRuntimeConfig().loginType
    return kind === 'mobile' ? this.loginByMobile(payload) : this.loginByProof(payload, kind)
  }

  /** Moves the verified number to the account that a login found in conflict with it, and signs in as that account. */
  async changeMobileAndLogin({ mobile, uid }: { mobile: string; uid: string }): Promise<LoginSuccess | LoginFailure> {
    const reply = await this.ask('writemsg/changeMobileAndLogin', { mobile, uid, mobileTicket: this.mobileTicket })
    return this.accept(reply, 'mobile', getRuntimeConfig().uniacid, '换绑失败')
  }

  /** Ends a login on the server, the stored one unless another is given; the caller ends it here. */
  async logout(record = readStoredUserinfo()): Promise<ResultRecord> {
    const context = { ...buildHttpContext(record), loginType: '' }
    return this.options.api.postLessonApi(context, 'do=login&op=logout').then(normalizeApiReply, () => ({
      errno: localFailureErrno,
      message: '',
      data: null,
    }))
  }

  private async loginByMobile({ mobile = '', verify_code = '', uniacid }: LoginPayload): Promise<LoginResult> {
    const reply = await this.ask('writemsg/verifyMobile', { mobile, verify_code, attempt: this.sendId.of(`${mobile} ${verify_code}`) })
    const data = record<LoginReply | VerifiedMobile>(reply.data)
    if (!succeeded(reply) || data.uid) return this.accept(reply, 'mobile', uniacid)
    this.mobileTicket = String(data.ticket ?? '')
    return { errno: 0, message: reply.message, data, mobileBound: false, verifiedMobile: mobile }
  }

  private async loginByProof(payload: LoginPayload, kind: string): Promise<LoginResult> {
    const { api } = this.options
    const { loginUrl } = getRuntimeConfig()
    const context = { ...buildHttpContext(null), loginType: kind }
    const base = await api.resolveLessonUrl(context)
    const http = await api.postSigned(loginUrl || `${base}&do=login`, context, loginBody(payload, kind, this.mobileTicket))
    if (!http.ok) throw new Error(`http login failed: ${http.status}`)
    const reply = normalizeApiReply(http.json())
    const { message, data } = reply
    if (payload.mobile && succeeded(reply) && (typeof data === 'number' || typeof data === 'string')) {
      return { errno: 0, message: message || '该账号已绑定其他手机号', data: null, mobileConflict: true, conflictUid: String(data) }
    }
    return this.accept(reply, kind, payload.uniacid)
  }

  /** A request that names no user. */
  private async ask<Name extends ApiName>(name: Name, params: ApiOps[Name]['req']): Promise<ResultRecord> {
    return normalizeApiReply(await this.options.api.postLessonApi(buildHttpContext(null), operationQuery(name), params))
  }

  /** Stores the login that the server has issued, and the lines for it. */
  private async accept(reply: ResultRecord, kind: string, uniacid?: number, fault?: string): Promise<LoginSuccess | LoginFailure> {
    const { api } = this.options
    const data = record<LoginReply & { guest_closed?: unknown }>(reply.data)
    const uid = numericUid(String(data.uid ?? ''))
    if (!succeeded(reply) || uid === null) return refusal(reply, kind === 'yk' && Boolean(data.guest_closed), fault)

    const context = { ...buildHttpContext(null), ...(kind !== 'mobile' && { loginType: kind }) }
    const lines = await api.fetchWsServers(await api.resolveLessonUrl(context), context)
    storeChosenLines(lines.wsServers)
    const replaced = readStoredUserinfo()
    const userinfo = toUserRecord(data, uid, kind, uniacid)
    writeStoredUserinfo(userinfo)
    if (userinfo.usertype === 'yk') rememberGuestHint(uid)
    else if (kind === 'yk') clearGuestHint()
    if (replaced?.originuid) void this.logout(replaced)
    return { errno: 0, message: 'ok', data: { userinfo, ...lines }, isNew: Boolean(data.is_new) }
  }
}

function loginBody(payload: LoginPayload, kind: string, mobileTicket: string): PlainObject {
  const { system } = getRuntimeConfig()
  const given = loginPayloadFields.filter((field) => (payload[field] ?? '') !== '').map((field) => [field, payload[field]])
  const parentid = storedInviter()
  const defaults = { ...(parentid && { parentid }), type: kind, uuid: '', system: platformFields(system).osystem, mobid: '', mobile: '' }
  return { ...defaults, ...Object.fromEntries(given), ...(payload.mobile ? { mobileTicket } : {}) }
}

function refusal({ message, data }: ResultRecord, guestClosed: boolean, fault = '登录失败，请重试'): LoginFailure {
  if (guestClosed) clearGuestHint()
  return {
    errno: localFailureErrno,
    message: message || fault,
    data: guestClosed ? null : (data ?? null),
    ...(guestClosed && { guestClosed }),
  }
}

/** A guest account that was bound counts as its provider's. */
function toUserRecord(data: FieldsOf<LoginReply>, uid: number, kind: string, uniacid?: number): StoredUserRecord {
  const bound = kind === 'yk' ? String(data.bound_login ?? '') : ''
  return {
    uid,
    originuid: String(data.originuid ?? ''),
    usertype: bound || kind,
    userexpire: Number(data.expire_time),
    ...(uniacid && { uniacid }),
  }
}
