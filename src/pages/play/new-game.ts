import { proxyRefs, ref } from 'vue'
import { ensureNoUnfinishedGame } from '@/components/play/unfinished-game'
import { toast } from '@/kit/dialogs'
import { preparePage } from '@/kit/pages'
import { idle } from '@/kit/screen/frames'
import { toUserErrorText } from '@/network/user-error-text'
import { roomPagePath } from '@/services/play/ways/room-args'
import { ensureSocketConnected, requireLogin } from '@/wiring'

interface NewGame {
  open(): unknown
  /** What else has to be in order; it tells the user what isn't. */
  isAllowed?(): Promise<boolean>
}

/**
 * A page's way into a new game, one at a time: the user is signed in and has no other one open. `leaveText` stands on the
 * button that leaves an old game for it.
 */
export function useNewGame(leaveText: string) {
  const starting = ref(false)
  void idle().then(() => preparePage(roomPagePath))

  async function begin(game: NewGame): Promise<void> {
    if (starting.value || !requireLogin({ resume: () => void begin(game) })) return
    starting.value = true
    try {
      await ensureSocketConnected()
      if (game.isAllowed && !(await game.isAllowed())) return
      if (await ensureNoUnfinishedGame(leaveText)) await game.open()
    } catch (error) {
      toast(toUserErrorText(error))
    } finally {
      starting.value = false
    }
  }

  return proxyRefs({ starting, begin })
}
