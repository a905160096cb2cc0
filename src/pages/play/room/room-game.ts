import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { on } from '@/kit/events'
import type { MovePoints } from '@/rules/move-text'
import { formatPosition } from '@/rules/position'
import { playDataStep } from '@/services/play/play-data'
import { inviteRoomTakeoverEvent } from '@/services/play/ways/room-navigation'
import { trackEvent } from '@/utils/usage/track'
import { usageEventBoardTapBlocked } from '@/utils/usage/usage-events'
import { soundPlayer } from '@/wiring'
import { createRoomController } from '../room-objects'
import { createTapBlockGate, type TapBlock } from './tap-block'

export type RoomGame = ReturnType<typeof useRoomGame>

const netErrorMs = 5000

/**
 * The room of a page, as `useBoardPlay` and the page's other features know it. Whoever closes the page leaves the room.
 * Entering it, and going when `ctrl` says "roomExit", are the page's own matters.
 */
export function useRoomGame() {
  const ctrl = createRoomController()
  const state = shallowRef(ctrl.getState())
  /** The service takes its time with a move of the user. */
  const netError = ref(false)
  const taps = createTapBlockGate()
  let stopNetError = () => {}

  ctrl.on('state', (next) => {
    state.value = next
    if (!next.ownMove) showNetError(false)
  })
  ctrl.on('notice', ({ message }) => toast(message))
  ctrl.on('networkSlow', () => {
    toast('网络较慢，正在拼命走子…')
    showNetError(true)
  })
  ctrl.on('moveTimedOut', () => toast('网络异常，走子超时'))
  ctrl.on('moveRefused', ({ message }) => {
    soundPlayer.playGameTip('gameError')
    toast(message)
  })
  ctrl.bind()
  const stopListening = on(inviteRoomTakeoverEvent, () => ctrl.markLeftSilently())
  onScopeDispose(() => {
    stopNetError()
    stopListening()
    void ctrl.leaveRoom({ skipExitEvent: true })
    ctrl.unbind()
  })

  function showNetError(shown: boolean): void {
    stopNetError()
    netError.value = shown
    if (shown) stopNetError = systemClock.after(netErrorMs, () => void (netError.value = false))
  }

  function onVainTap(): void {
    const { playData, currentUser, mySide } = state.value
    if (!playData || !mySide) return
    const why = whyBlocked()
    if (why === 'timeout_lock') toast('正在同步局面，请稍候')
    const hit = taps.hit(why)
    const fields = { why, step: playDataStep(playData) ?? 0, cu: currentUser ?? -1, seat: mySide === 'black' ? 1 : 0 }
    if (hit) trackEvent(usageEventBoardTapBlocked, { ...fields, ...hit })
  }

  function whyBlocked(): TapBlock {
    const { gameOver, ownMove, timeoutLock } = state.value
    if (gameOver) return 'game_over'
    if (timeoutLock) return 'timeout_lock'
    return ownMove ? 'pending' : 'not_my_turn'
  }

  return proxyRefs({
    ctrl,
    state,
    netError,
    position: computed(() => (state.value.position ? formatPosition(state.value.position) : '')),
    lastMove: computed(() => state.value.lastMove),
    mover: computed(() => state.value.mover),
    play: (move: MovePoints) => ctrl.play(move),
    onVainTap,
  })
}
