import { proxyRefs, ref } from 'vue'
import type { MenuAction } from './PlayActionMenu.vue'
import type { RoomVotes } from './votes/votes'
import type { RoomLeaving } from './ways/leaving'

export type RoomMenu = ReturnType<typeof useRoomMenu>

/** The menu at the user's hand, and what it opens. */
export function useRoomMenu({ leaving, votes }: { leaving: RoomLeaving; votes: RoomVotes }) {
  const open = ref<'' | 'menu' | 'settings' | 'spectators'>('')
  const actions: Record<MenuAction, () => void> = {
    leave: () => leaving.confirmLeave(),
    setting: () => void (open.value = 'settings'),
    huiqi: () => void votes.submitVote(1),
    qiuhe: () => votes.confirmThenVote(2),
    renshu: () => votes.confirmThenVote(3),
  }
  return proxyRefs({
    open,
    close: () => void (open.value = ''),
    onMenuSelect(key: MenuAction): void {
      open.value = ''
      actions[key]()
    },
  })
}
