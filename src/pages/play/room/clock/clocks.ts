/*
 * Turns the game's clock state into both players' rows and keeps them current with a single timer.
 * `now` is the only time the rows are computed from: tick reads the service's time into it and
 * arms the next tick for the moment the running clock changes. The countdown voice follows from
 * the same seconds.
 */
import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { onPage } from '@/kit/pages'
import { clockRowAt, lastSeconds, untilClockChanges } from '@/services/play/clock/room-clock'
import { serviceTime, soundPlayer } from '@/wiring'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'

export type RoomClocks = ReturnType<typeof useRoomClocks>

/** Both players' clocks, which change in the moment that a second ends, and the voice that counts the last ten. */
export function useRoomClocks(game: RoomGame, table: RoomTable) {
  const now = ref(serviceTime.now())
  const clockOf = (seat: number) => clockRowAt(game.state.clocks, game.state.currentUser, seat, now.value)
  const mySeat = computed(() => (table.bottomSide === 'black' ? 1 : 0))
  const secondsLeft = computed(() => {
    const { currentUser } = game.state
    return currentUser === null ? null : (clockOf(currentUser)?.steptime ?? null)
  })
  // Does nothing until a timer is armed, so the first tick can call it too.
  let stop = () => {}

  function tick(): void {
    stop()
    now.value = serviceTime.now()
    const { clocks, currentUser } = game.state
    if (!clocks || currentUser === null) return
    stop = systemClock.after(untilClockChanges(clocks, currentUser, now.value), tick)
  }

  // Sync, so that `now` is fresh before the countdown's watcher, which runs later, sees the new
  // clocks or turn.
  watch([() => game.state.clocks, () => game.state.currentUser], tick, { immediate: true, flush: 'sync' })
  watch(secondsLeft, (seconds) => {
    // Null when it is nobody's turn or the player has no row.
    if (seconds === null) soundPlayer.stopCountdown()
    else if (seconds <= lastSeconds) soundPlayer.playCount(seconds)
  })
  // Shown again, the page reads the time at once and replaces the pending timer.
  onPage({ onShow: tick })
  onScopeDispose(() => stop())

  return proxyRefs({
    myClock: computed(() => clockOf(mySeat.value)),
    oppClock: computed(() => clockOf(1 - mySeat.value)),
    /** Whose clock runs. */
    isMyTurn: computed(() => game.state.currentUser === mySeat.value),
    isOppTurn: computed(() => game.state.currentUser === 1 - mySeat.value),
    /** Only the service's word is missing. */
    isTimeUp: computed(() => secondsLeft.value === 0),
  })
}
