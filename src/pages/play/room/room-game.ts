import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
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

  ctrl.on('state', (next) => {
    state.value = next
    if (!next.ownMove) netError.value = false
  })
  ctrl.on('notice', ({ message }) => toast(message))
  ctrl.on('networkSlow', () => {
    toast('网络较慢，正在拼命走子…')
    netError.value = true
  })
  ctrl.on('moveRefused', ({ message }) => {
    soundPlayer.playGameTip('gameError')
    toast(message)
  })
  ctrl.bind()
  const stopListening = on(inviteRoomTakeoverEvent, () => ctrl.markLeftSilently())
  onScopeDispose(() => {
    stopListening()
    void ctrl.leaveRoom({ skipExitEvent: true })
    ctrl.unbind()
  })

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
    const { gameOver, ownMove } = state.value
    if (gameOver) return 'game_over'
    if (netError.value) return 'timeout_lock'
    return ownMove ? 'pending' : 'not_my_turn'
  }

  return proxyRefs({
    ctrl,
    state,
    netError,
    /** Where a piece waits until it is known whether its move counts. */
    waitingAt: computed(() => (netError.value && state.value.ownMove?.move.to) || null),
    position: computed(() => (state.value.position ? formatPosition(state.value.position) : '')),
    lastMove: computed(() => state.value.lastMove),
    mover: computed(() => state.value.mover),
    play: (move: MovePoints) => ctrl.play(move),
    onVainTap,
  })
}
