/*
 * Keeps the profile of one user and the actions on it: follow, block, play and share. A cached
 * card, if there is one, fills `profile` first and `load` replaces it; `isSelf`, `actions` and
 * `playLabel` are computed from what it holds at the moment. `follow` and `black` write through
 * `update` and announce the outcome with `emitFollowsChanged`. `load` reports a failure only while
 * there is no profile, so a refresh that fails leaves the old one on show.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { changeFollow, emitFollowsChanged } from '@/components/user/follow-change'
import { playerInfoActions } from '@/components/user/player-info'
import { cacheMember } from '@/components/user/user-card'
import { record, textOf } from '@/core/json'
import { joined } from '@/core/late'
import type { MemberCard } from '@/core/protocol/members'
import { toast } from '@/kit/dialogs'
import { normalizeProfile } from '@/network/members/member-rows'
import { toUserErrorText } from '@/network/user-error-text'
import { shareSheet } from '@/page-services'
import { roomModeOf } from '@/services/play/room-mode'
import { roomUrl } from '@/services/play/ways/room-args'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { swrRead, userScopedKey } from '@/utils/kept/swr'
import { queueModal } from '@/utils/modal-queue'
import { appDisplayName } from '@/utils/product'
import { currentUid } from '@/utils/stored'
import { ensureSocketConnected, inviteManager, memberService } from '@/wiring'

export type Profile = ReturnType<typeof normalizeProfile>

function cachedProfile(uid: string): Profile | null {
  // The cache holds only the signed-in user's card, so for any other uid this ends in null and the
  // page waits for `load`.
  const card = record<MemberCard>(uid === currentUid() ? swrRead(userScopedKey('memberCard')) : null)
  return card.uid ? normalizeProfile(card) : null
}

/** Somebody, and what the user can do with him. One's own card is there at once. */
export function useProfile(uid: string) {
  const profile = shallowRef(cachedProfile(uid))
  /** Why there is nothing to show. */
  const failure = ref<'' | 'net' | 'data'>(uid ? '' : 'data')
  const isSelf = computed(() => profile.value !== null && uid === currentUid())
  const actions = computed(() => profile.value && playerInfoActions(profile.value, currentUid()))
  const playLabel = computed(() => actions.value?.joinLabel || (actions.value?.canFight ? '约战' : ''))

  const load = joined(async () => {
    failure.value = ''
    try {
      await ensureSocketConnected()
      const fresh = await memberService.getProfile(uid)
      if (fresh) profile.value = fresh
      else if (!profile.value) failure.value = 'data'
      if (fresh) cacheMember(fresh)
    } catch {
      if (!profile.value) failure.value = 'net'
    }
  })

  function update(change: Partial<Pick<Profile, 'isFollow' | 'isBlack'>>): void {
    // A new object is needed: `profile` is a `shallowRef`, and setting a field inside it would
    // update nothing that depends on it. Without a profile the change is dropped.
    if (profile.value) profile.value = { ...profile.value, ...change }
  }

  // A second tap would undo the first.
  const follow = joined(async () => {
    // The change shows before the server has answered, and `before` is the way back. Starting from
    // 0 it turns 1 at once; a null status puts 0 back and ends there, while any other status
    // replaces the guess and is announced.
    const before = profile.value?.isFollow ?? 0
    update({ isFollow: before ? 0 : 1 })
    const status = await changeFollow(uid, before > 0)
    update({ isFollow: status ?? before })
    if (status === null) return
    emitFollowsChanged({ uid, status })
    // He has a follower more, or less.
    void load()
  })

  const black = joined(async () => {
    const question = { title: '提示', content: '拉黑后将不再接收该用户的私信和约战，确定拉黑吗？', confirmText: '拉黑' }
    // Only blocking asks first; lifting a block goes straight to the request.
    if (!profile.value?.isBlack && !(await queueModal(question))) return
    try {
      await ensureSocketConnected()
      const { ok, result, envelope } = await memberService.black(uid)
      if (ok) {
        update({ isBlack: result })
        // Blocking leaves the known follow status as it is here; the event needs one, so the
        // current one goes along, or 0 without a profile.
        emitFollowsChanged({ uid, status: profile.value?.isFollow ?? 0 })
      }
      toast(envelope.message || (ok ? '操作成功' : '操作失败'))
    } catch (error) {
      toast(toUserErrorText(error))
    }
  })

  function play(): void {
    const { roomID, roomType } = profile.value ?? {}
    const label = actions.value?.joinLabel
    // The order matches `playLabel`: a join label wins over a challenge, so somebody with both is
    // joined in his room and gets no invitation. Only the label "旁观" adds the `role` field.
    if (label) void openRoomPage(roomUrl({ mode: roomModeOf(roomType), roomID: textOf(roomID), ...(label === '旁观' && { role: '3' }) }))
    else if (actions.value?.canFight) void inviteManager.sendInvite(uid)
    else toast('对方暂不可对弈')
  }

  function share(): void {
    const title = profile.value?.nickname || '棋友'
    const card = { kind: 'user' as const, id: uid, title, desc: `uid ${uid}`, image: profile.value?.avatar ?? '' }
    if (uid) shareSheet.shareWithFallback({ type: 'self_page', infoUid: uid }, { title: `${title} 的名片 - ${appDisplayName}` }, { card })
  }

  return proxyRefs({ profile, failure, isSelf, playLabel, load, follow, black, play, share })
}

/** "-" is not known yet. */
export function countText(count: unknown): string {
  return textOf(count) || '-'
}
