import { watch } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { isLive } from '@/services/ai/ai-game'
import { clearAiHistory, writeAiHistory } from '@/services/ai/ai-history'
import { currentUid } from '@/utils/stored'

export type SavedGame = ReturnType<typeof useSavedGame>

/** Keeps the game that is being played on the device, for whoever began it, until it is over. */
export function useSavedGame(game: AiGame, levelId: () => number) {
  const { ctrl } = game
  let owner = currentUid()
  let kept = true

  function save(): void {
    if (!kept || game.state.phase === 'setup') return
    if (isLive(game.state)) writeAiHistory(ctrl, { levelId: levelId(), flip: game.flipped, uid: owner })
    else clearAiHistory(owner)
  }

  ctrl.onStateChange(save)
  ctrl.onBoardReset(({ reason }) => {
    if (reason === 'start') owner = currentUid()
    save()
  })
  watch(() => game.flipped, save)

  return {
    /** The user has given the game up. */
    drop(): void {
      kept = false
      clearAiHistory(owner)
    },
  }
}
