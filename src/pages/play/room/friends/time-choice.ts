/*
 * Decides when the time-rule chooser is shown and what confirming or closing it does. There are
 * two cases, told apart by `isNew`: without a room, confirming creates one and enters it; in the
 * creator's existing room, it sets the rule there. The choice is made when the user confirms,
 * after the connection stands, so both paths share one guard and one place for errors.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import { errnoAlreadyInRoom } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import type { ChosenTimeRule } from '@/core/protocol/room'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import type { Side } from '@/rules/board'
import { normalizeTimeRuleOptions, timeRuleOptions } from '@/services/play/clock/time-rule'
import { ensureSocketConnected, loadCommonData, roomService } from '@/wiring'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'
import type { RoomLeaving } from '../ways/leaving'
import type { FriendWaiting } from './waiting'

export type TimeChoice = ReturnType<typeof useTimeChoice>

interface Neighbours {
  table: RoomTable
  leaving: RoomLeaving
  waiting: FriendWaiting
  /** Takes the user into the room that he has created. */
  entry: { readonly roomID: string; enterFound(room: { roomID: string; sideHint: Side; seated: boolean }): void }
}

/**
 * The creator chooses how long a game may last: with that a new friend room opens, and a room that is his without a rule
 * of its own can begin.
 */
export function useTimeChoice(game: RoomGame, { table, leaving, waiting, entry }: Neighbours, isNewRoom: boolean) {
  // Hides the chooser while a request runs, and turns away a second confirmation.
  const creating = ref(false)
  let isGone = false
  onScopeDispose(() => void (isGone = true))
  const options = shallowRef(timeRuleOptions)
  // Becomes false as soon as the page has a room, even if it was opened for a new one.
  const isNew = computed(() => isNewRoom && entry.roomID === '')
  const needed = computed(() => isNew.value || (waiting.isCreator && table.timeRule === null))

  watch(needed, async (isNeeded) => {
    // The built-in options stand until the service's own have come.
    if (isNeeded) options.value = normalizeTimeRuleOptions((await loadCommonData({ requireRule: true })).rule.friends)
  }, { immediate: true })

  async function create(timeRule: ChosenTimeRule, role: 1 | 2): Promise<void> {
    const reply = await roomService.createHydzRoom({ type: 'hydz', role, timeRule })
    const roomID = succeeded(reply) ? reply.data?.roomID : null
    if (isGone) {
      // He would be found in a room that he has never seen.
      if (roomID) await roomService.leaveRoom({ roomID })
      // Nothing more is done on a page that has gone: no entering, no message, no navigation.
      return
    }
    // Role 2 sits on black's side, role 1 on red's; the creator has his seat already.
    if (roomID) return entry.enterFound({ roomID: String(roomID), sideHint: role === 2 ? 'black' : 'red', seated: true })
    toast(reply.errno === errnoAlreadyInRoom ? '您有未结束的对局，请先处理' : reply.message || '创建失败')
    leaving.exitRoomPage()
  }

  async function setRule(timeRule: ChosenTimeRule): Promise<void> {
    // Without type and role the same request concerns the rule alone. The sync then brings the
    // room's new state, from which `needed` is worked out again.
    const reply = await roomService.createHydzRoom({ timeRule })
    if (succeeded(reply)) await game.ctrl.syncPlayData()
    else toast(reply.message || '设置失败')
  }

  return proxyRefs({
    visible: computed(() => needed.value && !creating.value),
    showRole: isNew,
    options,
    async onCreateRuleConfirm(timeRule: ChosenTimeRule, role: 1 | 2): Promise<void> {
      if (creating.value) return
      creating.value = true
      try {
        await ensureSocketConnected()
        // The user may have left while the connection was being made; then nothing is sent.
        if (!isGone) await (isNew.value ? create(timeRule, role) : setRule(timeRule))
      } catch (error) {
        toast(toUserErrorText(error))
      } finally {
        // After a failure the chooser comes back, provided a rule is still needed.
        creating.value = false
      }
    },
    /** Without a rule there is nothing to do here. */
    onCreateRuleClose(): void {
      // Without a room there is only the page to leave; otherwise the room itself has to be left.
      if (isNew.value) leaving.exitRoomPage()
      else void game.ctrl.leaveRoom()
    },
  })
}
