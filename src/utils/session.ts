import { reactive } from 'vue'
import { isPlainObject } from '@/core/json'
import { readItem, removeItem, writeItem } from '@/kit/storage'

/** The login as the device keeps it; fields that the app doesn't know stay in it. */
export interface StoredUserRecord {
  uid: number | string
  /** The login's token: without it nobody can act as this user. */
  originuid: number | string
  /** "yk" for a guest, else the login kind. */
  usertype: string
  /** Unix seconds. */
  userexpire: number | string
  uniacid?: number
}

const userKey = 'userinfo'
const guestHintKey = 'velk_guest_hint'

export const sessionState = reactive({
  connected: false,
  uid: null as number | null,
  userinfo: null as StoredUserRecord | null,
  accountStatus: { isPlaying: false, roomId: null as string | number | null },
})

export function readStoredUserinfo(): StoredUserRecord | null {
  const stored = readItem(userKey)
  const record = typeof stored === 'string' ? parsed(stored) : stored
  if (!isPlainObject(record)) return null
  const { uniacid, ...rest } = record
  return {
    ...rest,
    uid: id(record.uid),
    originuid: id(record.originuid),
    usertype: String(record.usertype ?? ''),
    userexpire: id(record.userexpire),
    ...(Number(uniacid) > 0 && { uniacid: Number(uniacid) }),
  }
}

export function writeStoredUserinfo(record: StoredUserRecord | null): void {
  if (record) writeItem(userKey, JSON.stringify(record))
  else removeItem(userKey)
}

/** Doesn't look at the expiry. */
export function hasStoredLogin(): boolean {
  return String(readStoredUserinfo()?.uid ?? '').trim() !== ''
}

export function hasStoredUid(): boolean {
  return String(readStoredUserinfo()?.uid ?? '') !== ''
}

export function isStoredLoginValid(record: StoredUserRecord | null, now = Date.now()): boolean {
  if (!record || record.uid === '' || record.originuid === '') return false
  return Number.parseInt(String(record.userexpire), 10) >= Math.floor(now / 1000)
}

export function setSessionUser(record: StoredUserRecord | null): void {
  sessionState.userinfo = record
  const uid = record && numericUid(record.uid)
  if (uid !== null) sessionState.uid = uid
}

export function getSessionUid(): number | null {
  return sessionState.uid
}

/** The stored user's id as text, "" without a login. */
export function currentUid(): string {
  return String(readStoredUserinfo()?.uid ?? '')
}

/** The local half of a sign-out; the caller drops the connection. */
export function clearLocalSession(): void {
  const user = readStoredUserinfo()
  if (user?.usertype === 'yk' && user.uid !== '') rememberGuestHint(user.uid)
  writeStoredUserinfo(null)
  Object.assign(sessionState, { uid: null, userinfo: null, accountStatus: { isPlaying: false, roomId: null } })
}

/** Remembers that this device holds a guest account that no login is bound to. */
export function rememberGuestHint(uid: number | string): void {
  writeItem(guestHintKey, JSON.stringify({ uid: String(uid), at: Math.floor(Date.now() / 1000) }))
}

export function clearGuestHint(): void {
  removeItem(guestHintKey)
}

export function numericUid(uid: number | string): number | null {
  const number = String(uid).trim() === '' ? Number.NaN : Number(uid)
  return Number.isFinite(number) ? number : null
}

function id(value: unknown): number | string {
  return typeof value === 'number' ? value : String(value ?? '')
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}
