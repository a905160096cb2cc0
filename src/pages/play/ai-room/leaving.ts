import { computed, proxyRefs, ref, watch } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { goBack, replacePage, urlBelow } from '@/kit/pages'
import { readAiHistory } from '@/services/ai/ai-history'
import { navigateBackOrHome } from '@/utils/navigation'
import type { SavedGame } from './saved-game'

const setupUrl = '/pages/play/ai-setup'
/** Who leaves a game that is this long has lost it. */
const lostWithPlies = 5

export type Leaving = ReturnType<typeof useLeaving>

/** The ways out of the room: a running game is asked about first. */
export function useLeaving(game: AiGame, saved: SavedGame) {
  const asked = ref(false)
  let leaving = false

  function exit(): void {
    if (leaving) return
    leaving = true
    // The setup page beneath would open a saved game at once.
    const count = isOverSetup() && readAiHistory() ? 2 : 1
    void goBack(count)
  }

  function ask(): void {
    if (game.live) asked.value = true
    else exit()
  }

  watch(() => game.live, () => void (asked.value = false))
  return proxyRefs({
    asked,
    ask,
    /** True when the user is asked first. */
    holdsBack(): boolean {
      if (leaving || !game.live) return false
      asked.value = true
      return true
    },
    losesGame: computed(() => !game.state.netStalled && game.state.movesIndex >= lostWithPlies),
    decide(leave: boolean): void {
      asked.value = false
      const { ctrl, live, state } = game
      if (!leave) return
      // A stalled game stays saved.
      if (live && !state.netStalled) {
        if (state.movesIndex >= lostWithPlies) return void ctrl.resign(true)
        ctrl.abandon()
        saved.drop()
      }
      exit()
    },
    /** To where a game is chosen. */
    openSetup(): void {
      if (leaving) return
      leaving = true
      if (isOverSetup()) void goBack()
      else void replacePage(setupUrl).catch(navigateBackOrHome)
    },
    /** False when that page can't be had now. */
    async goOnTo(url: string): Promise<boolean> {
      if (leaving) return true
      leaving = true
      try {
        await replacePage(url)
      } catch {
        leaving = false
      }
      return leaving
    },
  })
}

function isOverSetup(): boolean {
  return urlBelow()?.startsWith(setupUrl) === true
}
