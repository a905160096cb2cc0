import { numberOf, record, textOf } from '@/core/json'
import type { GuestBindConflict } from '@/core/protocol/accounts'
import { errnoIdentityOwned } from '@/core/protocol/errno'
import type { LoginProof } from '@/core/protocol/login'
import type { ProviderName } from '@/core/protocol/providers'
import { succeeded } from '@/core/protocol/result'
import { emit } from '@/kit/events'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import {
  clearGuestHint, hasGuestHint, readStoredUserinfo, rememberGuestHint, setSessionUser, writeStoredUserinfo,
} from '@/utils/session'
import type { LoginPayload } from './auth-service'
import { getDeviceId, getLegacyDeviceId } from './device-id'

export const guestBoundEvent = 'velk:guest-bound'

declare module '@/kit/events' {
  interface AppEvents {
    /** The guest's account has become that of this kind of login. */
    'velk:guest-bound': string
  }
}

/** The account that the identity signs in to already. */
export interface BindConflict {
  uid: number
  nickname: string
}

export type BindAnswer = { ok: true; message: string } | { ok: false; message: string; conflict?: BindConflict }

/** What of a login payload proves its user. */
const proofFields: Readonly<Record<ProviderName, readonly (keyof LoginProof)[]>> = {
  weixin: ['accessToken', 'openId', 'code'],
  qq: ['accessToken', 'code'],
  apple: ['identityToken'],
  huawei: ['authorizationCode'],
}

type Offer = (set: (offered: boolean) => void) => Promise<void>

export function isGuestUser(): boolean {
  const user = readStoredUserinfo()
  return user?.usertype === 'yk' && user.uid !== ''
}

/** The guest's login is now one of this kind. */
export function markGuestBound(login: string): void {
  if (!login || login === 'yk') return
  const user = readStoredUserinfo()
  if (user && user.uid !== '') {
    const bound = { ...user, usertype: login }
    writeStoredUserinfo(bound)
    setSessionUser(bound)
  }
  clearGuestHint()
  emit(guestBoundEvent, login)
}

/** The guest accounts of this device, as the server knows them. */
export class GuestAccount {
  private readonly api: Pick<ApiClient, 'callApi'>
  /** The server has said that there is none; that holds for this run. */
  private none = false
  private legacyUid = 0

  constructor(api: Pick<ApiClient, 'callApi'>) {
    this.api = api
  }

  /** Tells whether this device can play on as a guest: at once what it knows itself, later what the server says. */
  readonly offerContinue: Offer = async (set) => {
    const known = hasGuestHint() || getLegacyDeviceId() !== '' || readStoredUserinfo()?.usertype === 'yk'
    set(known)
    if (!known && (await this.probe())) set(true)
  }

  /** Tells whether the guest of an earlier installation is another one than the user. */
  readonly offerLegacy: Offer = async (set) => {
    set(false)
    if (!getLegacyDeviceId()) return
    await this.probe()
    set(this.legacyUid > 0 && this.legacyUid !== Number(readStoredUserinfo()?.uid ?? 0))
  }

  /** The uid of that guest, 0 until the server has told it. */
  getLegacyUid(): number {
    return this.legacyUid
  }

  /** Lets the company's user, who has just proven himself, sign in to the guest's account. */
  async bind(channel: ProviderName, payload: LoginPayload): Promise<BindAnswer> {
    const legacy = getLegacyDeviceId()
    const proof = Object.fromEntries(proofFields[channel].map((field) => [field, textOf(payload[field])]))
    try {
      const reply = await this.api.callApi('login', 'guestBind', { uuid: getDeviceId(), ...(legacy && { legacy_uuid: legacy }), ...proof, channel })
      if (succeeded(reply)) {
        markGuestBound(textOf(dataOf(reply).login))
        return { ok: true, message: reply.message || '绑定成功' }
      }
      const { conflict, owner } = record<GuestBindConflict>(reply.data)
      if (reply.errno !== errnoIdentityOwned || !conflict) return { ok: false, message: reply.message || '绑定失败，请重试' }
      const { uid, nickname } = record<GuestBindConflict['owner']>(owner)
      return { ok: false, message: reply.message || '该身份已有账号', conflict: { uid: numberOf(uid), nickname: textOf(nickname) } }
    } catch {
      return { ok: false, message: '网络不太好，请稍后重试' }
    }
  }

  private async probe(): Promise<boolean> {
    if (this.none) return false
    try {
      const reply = await this.api.callApi('login', 'guestProbe', { uuid: getDeviceId(), legacy_uuid: getLegacyDeviceId() })
      const { has_guest, legacy_uid } = dataOf(reply)
      this.legacyUid = numberOf(legacy_uid) || this.legacyUid
      if (!succeeded(reply)) return false
      this.none = !has_guest
      if (!this.none) rememberGuestHint('')
      return !this.none
    } catch {
      // Without an answer the other ways to log in remain.
      return false
    }
  }
}
