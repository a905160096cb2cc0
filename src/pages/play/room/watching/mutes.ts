/*
 * Works out who is silenced from the list in the play data, overlaid by the outcome of this
 * client's own last successful request. The overlay remembers which list it was made from and
 * counts only while that very list is still in place, so newer play data replaces it without any
 * clearing.
 */
import { computed, proxyRefs, shallowRef } from 'vue'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { sameId } from '@/services/play/players/room-player'
import type { RoomGame } from '../room-game'

const everybody = -1

/** Who of those that watch may not speak. */
export function useRoomMutes(game: RoomGame) {
  /** What has changed since the room's record came. */
  const changed = shallowRef<{ record: unknown; uids: readonly number[] } | null>(null)
  const forbiddenUids = computed(() => {
    const told = game.state.playData?.forbiddenUids
    return changed.value?.record === told && changed.value ? changed.value.uids : (told ?? [])
  })
  const allMuted = computed(() => forbiddenUids.value.includes(everybody))

  return proxyRefs({
    allMuted,
    isForbidden: (uid: unknown) => allMuted.value || forbiddenUids.value.some((muted) => sameId(muted, uid)),
    async onForbid(uid = everybody): Promise<void> {
      const reply = await game.ctrl.forbidUser(uid).catch(() => null)
      if (!reply) return
      if (!succeeded(reply)) return toast(reply.message || '操作失败')
      const others = forbiddenUids.value.filter((muted) => muted !== uid)
      // With 5 and 7 muted, muting 7 again gives [5, 7] without a double, and lifting it gives
      // [5].
      changed.value = { record: game.state.playData?.forbiddenUids, uids: reply.data?.isForbidden ? [...others, uid] : others }
    },
  })
}
