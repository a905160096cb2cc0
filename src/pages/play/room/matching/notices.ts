/*
 * Shows two notices when the room's phase turns to playing: a timed reveal of the two players and
 * a notice of the time rule. Both depend on the game being fresh, so a game joined midway shows
 * neither. The reveal ends by its timer or with the phase, the rule by a move or by the user.
 */
import { onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { ruleHideKey } from '@/services/play/room-mode'
import { stored } from '@/utils/stored'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'

export type OpeningNotices = ReturnType<typeof useOpeningNotices>

const revealMs = 1700

function ruleHidden(mode: RoomTable['roomMode']) {
  return stored(ruleHideKey(mode), { read: (value) => String(value) === '1', write: (hidden) => (hidden ? '1' : '0') })
}

/** What a game begins with: who plays whom, then how much time there is. */
export function useOpeningNotices(game: RoomGame, table: RoomTable) {
  const matchRevealShow = ref(false)
  const ruleVisible = ref(false)
  // The reveal comes once for each use of this composable, so a later game in the same room goes
  // without it.
  let wasRevealed = false
  let stopReveal = () => {}

  // The user's own move counts before it is part of the move index.
  const hasBegun = () => table.movesIndex > 0 || game.state.ownMove !== null

  watch(() => table.roomPhase, (phase) => {
    ruleVisible.value = phase === 'playing' && !hasBegun() && !ruleHidden(table.roomMode).read()
    if (phase !== 'playing') return endReveal()
    // Both players must be known, or there is nobody to reveal.
    if (wasRevealed || table.movesIndex > 0 || !table.meSlot?.uid || !table.oppSlot?.uid) return
    wasRevealed = matchRevealShow.value = true
    stopReveal = systemClock.after(revealMs, endReveal)
  })

  watch(hasBegun, (begun) => {
    if (begun) ruleVisible.value = false
  })

  function endReveal(): void {
    // Also reached early, by a change of phase or the page's end, when the timer may still be
    // pending.
    stopReveal()
    matchRevealShow.value = false
  }

  onScopeDispose(endReveal)

  return proxyRefs({
    matchRevealShow,
    ruleVisible,
    onRuleClose(hideForever: boolean): void {
      ruleVisible.value = false
      if (hideForever) ruleHidden(table.roomMode).write(true)
    },
  })
}
