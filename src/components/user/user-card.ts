import { computed, proxyRefs, shallowRef } from 'vue'
import { isPlainObject, textOf, type PlainObject } from '@/core/json'
import type { Member } from '@/core/protocol/members'
import { swrMerge, swrRead, userScopedKey } from '@/utils/kept/swr'
import { profileAvatar } from '@/utils/pictures/avatar'
import { currentUid } from '@/utils/stored'
import { accountService, memberService, requireLogin } from '@/wiring'
import { openProfile } from './user-pages'

const fields = [
  'nickname', 'avatar', 'engine', 'engineName', 'login', 'resideprovince', 'residecity',
  'strength', 'strengthnum', 'winrate', 'integral', 'integralnum', 'wininterate',
] as const satisfies (keyof Member)[]

/** What the head of a tab page tells about its user; "" is not known. */
export type UserCard = Record<'uid' | (typeof fields)[number], string>

export const emptyUserCard: Readonly<UserCard> = {
  uid: '', nickname: '', avatar: '', engine: '', engineName: '', login: '', resideprovince: '', residecity: '',
  strength: '', strengthnum: '', winrate: '', integral: '', integralnum: '', wininterate: '',
}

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

/** What a page has learned of its user, for the next time. Histories are long, and not shown at once. */
export function cacheMember(row: PlainObject): void {
  const kept = Object.entries(row).filter(([, value]) => value !== '' && typeof value !== 'object')
  if (textOf(row.uid) === currentUid()) swrMerge(userScopedKey('memberCard'), Object.fromEntries(kept), { persist: true })
}

function cacheUserCard(card: UserCard): void {
  swrMerge(userScopedKey('memberCard'), card, { persist: true })
}

export function displayName({ uid, nickname }: UserCard): string {
  return nickname || (uid ? `游客${uid.slice(-6)}` : '未登录')
}

/** How strong the engine finds the user's moves: grade and name, or "". */
export function engineLine({ engine, engineName }: UserCard): string {
  return engine && engine !== '-1' && engineName ? `${engine}(${engineName})` : ''
}

function avatarOf(value: unknown): string {
  const address = String(value ?? '').trim()
  return profileAvatar(address.startsWith('//') ? `https:${address}` : address)
}

export type UserCardFeature = ReturnType<typeof useUserCard>

/**
 * The user in the head of a tab page: from the cache at once, then as the server knows him. `boot` loads the page for
 * its user, also after he has logged in here.
 */
export function useUserCard(boot: () => void) {
  const member = shallowRef<UserCard>(emptyUserCard)
  const guestCard = computed(() => member.value.uid === '')

  function applyCachedUserCard(): void {
    const cached = cachedUserCard()
    member.value = member.value.uid === cached.uid ? withMember(cached, member.value) : cached
  }

  /** Takes over what a reply says about this user, unless another one has come since. */
  function updateUserCard(uid: string, row: unknown): void {
    if (!uid || uid !== currentUid() || uid !== member.value.uid) return
    member.value = withMember(member.value, row)
    cacheUserCard(member.value)
  }

  async function refreshUserCard(): Promise<void> {
    const uid = currentUid()
    if (!uid) return
    await Promise.allSettled([
      memberService.getMemberInfo(uid).then((row) => {
        if (row) cacheMember(row)
        updateUserCard(uid, row)
      }),
      accountService.getSelfMemberInfo().then(({ login }) => updateUserCard(uid, { login })),
    ])
  }

  function onAvatar(): void {
    const { uid } = member.value
    if (uid) openProfile(uid)
    else requireLogin({ resume: boot })
  }

  return proxyRefs({ member, guestCard, applyCachedUserCard, updateUserCard, refreshUserCard, onAvatar })
}
