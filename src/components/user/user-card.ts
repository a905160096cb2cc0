import { isPlainObject, textOf } from '@/core/json'
import type { Member } from '@/core/protocol/rows'
import { profileAvatar } from '@/utils/avatar'
import { currentUid } from '@/utils/stored'
import { swrMerge, swrRead, userScopedKey } from '@/utils/swr'

const fields = ['nickname', 'avatar', 'strength', 'engine', 'engineName', 'login'] as const satisfies (keyof Member)[]

/** What the head of a tab page tells about its user; "" is not known. */
export type UserCard = Record<'uid' | (typeof fields)[number], string>

export const emptyUserCard: Readonly<UserCard> = { uid: '', nickname: '', avatar: '', strength: '', engine: '', engineName: '', login: '' }

/** The card with everything that the server's row knows better. */
export function withMember(card: UserCard, row: unknown): UserCard {
  if (!isPlainObject(row)) return card
  const known = fields.map((name) => [name, name === 'avatar' ? avatarOf(row.avatar) : textOf(row[name])] as const)
  return { ...card, ...Object.fromEntries(known.filter(([, text]) => text !== '')) }
}

/** The signed-in user as this device knew him last. */
export function cachedUserCard(): UserCard {
  return withMember({ ...emptyUserCard, uid: currentUid() }, swrRead(userScopedKey('memberCard')))
}

export function cacheUserCard(card: UserCard): void {
  swrMerge(userScopedKey('memberCard'), card, { persist: true })
}

export function displayName({ uid, nickname }: UserCard): string {
  return nickname || (uid ? `游客${uid.slice(-6)}` : '未登录')
}

/** How strong the engine finds the user's moves: grade and name. */
export function engineLine({ engine, engineName }: UserCard): string {
  return engine && engine !== '-1' && engineName ? `${engine}(${engineName})` : '-'
}

function avatarOf(value: unknown): string {
  const address = String(value ?? '').trim()
  return profileAvatar(address.startsWith('//') ? `https:${address}` : address)
}
