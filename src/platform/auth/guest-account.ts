import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api-client'
import { hasGuestHint, readStoredUserinfo, rememberGuestHint } from '@/utils/session'
import { getDeviceId, getLegacyDeviceId } from './device-id'

export function isGuestUser(): boolean {
  const user = readStoredUserinfo()
  return user?.usertype === 'yk' && user.uid !== ''
}

export type OfferGuestAccount = (set: (offered: boolean) => void) => Promise<void>

/** Tells whether this device can play on as a guest: at once what it knows itself, later what the server says. */
export function createOfferGuestAccount(api: Pick<ApiClient, 'callApi'>): OfferGuestAccount {
  /** The server has said that there is none; that holds for this run. */
  let none = false

  async function probe(): Promise<boolean> {
    if (none) return false
    try {
      const reply = await api.callApi('login', 'guestProbe', { uuid: getDeviceId(), legacy_uuid: getLegacyDeviceId() })
      if (!succeeded(reply)) return false
      none = !reply.data?.has_guest
      if (!none) rememberGuestHint('')
      return !none
    } catch {
      // Without an answer the other ways to log in remain.
      return false
    }
  }

  return async (set) => {
    const known = hasGuestHint() || readStoredUserinfo()?.usertype === 'yk'
    set(known)
    if (!known && (await probe())) set(true)
  }
}
