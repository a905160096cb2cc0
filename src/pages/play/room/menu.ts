/*
 * Turns a choice from the menu into its action and keeps what is open in a single value, so two
 * panels can't stand together. A take-back is sent straight away, while draw and resignation first
 * wait in `votes` for the user's confirmation.
 */
import { proxyRefs, ref } from 'vue'
import type { MenuAction } from './PlayActionMenu.vue'
import type { RoomVotes } from './votes/votes'
import { voteTypes } from '@/core/protocol/room'
import type { RoomLeaving } from './ways/leaving'

export type RoomMenu = ReturnType<typeof useRoomMenu>

/** The menu at the user's hand, and what it opens. */
export function useRoomMenu({ leaving, votes }: { leaving: RoomLeaving; votes: RoomVotes }) {
  const open = ref<'' | 'menu' | 'settings' | 'spectators'>('')
  const actions: Record<MenuAction, () => void> = {
    leave: () => leaving.confirmLeave(),
    setting: () => void (open.value = 'settings'),
    huiqi: () => void votes.submitVote(voteTypes.takeBack),
    qiuhe: () => votes.confirmThenVote(voteTypes.draw),
    renshu: () => votes.confirmThenVote(voteTypes.resign),
  }
  return proxyRefs({
    open,
    close: () => void (open.value = ''),
    onMenuSelect(key: MenuAction): void {
      // Closed before the action runs: `setting` writes `open` itself, and clearing it afterwards
      // would shut the settings at once.
      open.value = ''
      actions[key]()
    },
  })
}
