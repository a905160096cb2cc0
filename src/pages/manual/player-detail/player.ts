/*
 * Holds the state of one player's page and the actions on it. load fills the row, the follow flag
 * and the follower count; follow then changes the last two from the service's reply, and share
 * builds its card from whatever has been loaded so far.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { toast } from '@/kit/dialogs'
import type { PlayerRow } from '@/network/library/library-rows'
import { libraryService, shareSheet } from '@/page-services'
import { appDisplayName } from '@/utils/product'
import { ensureSocketConnected, requireLogin } from '@/wiring'

/** A player of the library and what one can do with him. */
export function usePlayer(id: string) {
  const row = shallowRef<PlayerRow | null>(null)
  const isFollow = ref(false)
  const followers = ref(0)
  const changing = ref(false)
  const name = computed(() => row.value?.playername ?? '')

  async function load(): Promise<void> {
    // Without a connection the list of his games says so.
    const reply = await libraryService.getPlayer(id).catch(() => null)
    // A rejected request ends here silently and leaves the state as it was; only a reply without a
    // player shows a toast.
    if (!reply) return
    if (!reply.player) return toast(reply.message || '棋手加载失败')
    row.value = reply.player
    isFollow.value = reply.isFollow
    followers.value = reply.player.followsum
  }

  async function follow(): Promise<void> {
    // A second tap is ignored while a change is under way. Without a login nothing is sent, and
    // follow is handed over as the step to resume with.
    if (changing.value || !requireLogin({ resume: () => void follow() })) return
    changing.value = true
    try {
      await ensureSocketConnected()
      const reply = await libraryService.followPlayer(id)
      if (!reply.ok) return toast(reply.message || '操作失败')
      isFollow.value = reply.isFollow
      // The reply carries no total that is used here, so the count moves by one in the direction
      // of the new state and never drops below 0.
      followers.value = Math.max(0, followers.value + (reply.isFollow ? 1 : -1))
    } catch {
      toast('网络异常')
    } finally {
      changing.value = false
    }
  }

  function share(): void {
    const title = name.value || '棋手'
    const card = { kind: 'player' as const, id, title, image: row.value?.photo ?? '' }
    shareSheet.shareWithFallback({ type: 'player', playerid: id }, { title: `${title}的棋谱 - ${appDisplayName}` }, { card })
  }

  return proxyRefs({ row, name, isFollow, followers, load, follow, share })
}
