import { reactive } from 'vue'
import { isPlainObject, parseJsonText } from '@/core/json'
import { stored } from './stored'
import { setTrackUid } from './usage/track'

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

const storedUser = stored('userinfo', { read: toUserRecord, write: JSON.stringify })

/** This device holds a guest account that no login is bound to, or held one. */
const guestHint = stored('velk_guest_hint', { read: toGuestHint, write: JSON.stringify })

export const sessionState = reactive({
  connected: false,
  uid: null as number | null,
  userinfo: null as StoredUserRecord | null,
  accountStatus: { isPlaying: false, roomId: null as string | number | null },
})

export function readStoredUserinfo(): StoredUserRecord | null {
  return storedUser.read()
}

function toUserRecord(value: unknown): StoredUserRecord | null {
  const record = parseJsonText(value)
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
  // A login that can't be kept must not leave the one before it.
  storedUser.remove()
  if (record) storedUser.write(record)
}

/** Whether the login is still there when the app starts again. */
export function isLoginKept(): boolean {
  return storedUser.kept()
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
  if (uid === null) return
  sessionState.uid = uid
  setTrackUid(uid)
}

export function getSessionUid(): number | null {
  return sessionState.uid
}

/** The local half of a sign-out; the caller drops the connection. */
export function clearLocalSession(): void {
  const user = readStoredUserinfo()
  if (user?.usertype === 'yk' && user.uid !== '') rememberGuestHint(user.uid)
  writeStoredUserinfo(null)
  Object.assign(sessionState, { uid: null, userinfo: null, accountStatus: { isPlaying: false, roomId: null } })
  setTrackUid(null)
}

export function rememberGuestHint(uid: number | string): void {
  guestHint.write({ uid: String(uid), at: Math.floor(Date.now() / 1000) })
}

export function hasGuestHint(): boolean {
  return guestHint.read() !== null
}

export function clearGuestHint(): void {
  guestHint.remove()
}

function toGuestHint(value: unknown): { uid: string; at: number } | null {
  const hint = parseJsonText(value)
  return isPlainObject(hint) ? { uid: String(hint.uid ?? ''), at: Number(hint.at) || 0 } : null
}

export function numericUid(uid: number | string): number | null {
  const number = String(uid).trim() === '' ? Number.NaN : Number(uid)
  return Number.isFinite(number) ? number : null
}

function id(value: unknown): number | string {
  return typeof value === 'number' ? value : String(value ?? '')
}
