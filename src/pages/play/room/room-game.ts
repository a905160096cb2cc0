import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import { toast } from '@/kit/dialogs'
import { on } from '@/kit/events'
import type { MovePoints } from '@/rules/move-text'
import { inviteRoomTakeoverEvent } from '@/services/play/room-navigation'
import { soundPlayer } from '@/wiring'
import { createRoomController } from '../room-objects'

export type RoomGame = ReturnType<typeof useRoomGame>

/**
 * The room of a page, as `useBoardPlay` and the page's other features know it. Whoever closes the page leaves the room.
 * Entering it, and going when `ctrl` says "roomExit", are the page's own matters.
 */
export function useRoomGame() {
  const ctrl = createRoomController()
  const state = shallowRef(ctrl.getState())

  ctrl.on('state', (next) => void (state.value = next))
  ctrl.on('notice', ({ message }) => toast(message))
  ctrl.on('networkSlow', () => toast('网络较慢，正在拼命走子…'))
  ctrl.on('moveTimedOut', () => toast('网络异常，走子超时'))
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

  return proxyRefs({
    ctrl,
    state,
    position: computed(() => state.value.position),
    lastMove: computed(() => state.value.lastMove),
    mover: computed(() => state.value.mover),
    play: (move: MovePoints) => ctrl.play(move),
  })
}
