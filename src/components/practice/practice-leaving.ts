import { proxyRefs, ref, watch } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { goBack, relaunch, urlBelow } from '@/kit/pages'

export type PracticeLeaving = ReturnType<typeof usePracticeLeaving>

/** The way out of a practised game, a running one is asked about first; `listUrl` is where it leads when nothing lies beneath. */
export function usePracticeLeaving(game: AiGame, listUrl: () => string) {
  const asked = ref(false)
  let leaves = false

  function exit(): void {
    if (leaves) return
    leaves = true
    void (urlBelow() ? goBack() : relaunch(listUrl()))
  }

  watch(() => game.live, () => void (asked.value = false))

  return proxyRefs({
    asked,
    ask(): void {
      if (game.live) asked.value = true
      else exit()
    },
    /** True: the page stays until the user has answered. */
    holdsBack(): boolean {
      asked.value = game.live && !leaves
      return asked.value
    },
    answer(leave: boolean): void {
      asked.value = false
      if (leave) exit()
    },
  })
}
