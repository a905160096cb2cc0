/*
 * Derives everything a waiting friend room shows from the play data, and sends the user's actions
 * to the service. The derived values hang on `playData`, which is null outside the waiting phase,
 * so seats, readiness and the creator's rights vanish together when a game starts. Actions don't
 * change the seats themselves; the new state comes back through the game's data. Simple requests
 * go through send, changes of place through changePlace.
 */
import { computed, proxyRefs, ref } from 'vue'
import { systemClock } from '@/core/clock'
import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { copyText } from '@/kit/clipboard'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import type { RoomReply } from '@/services/play/play-data'
import { normalizeWaitingSeat, sameId } from '@/services/play/players/room-player'
import { getSessionUid } from '@/utils/session'
import { woodConfirm } from '@/utils/wood-confirm'
import { ensureSocketConnected, roomService } from '@/wiring'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'
import type { RoomLeaving } from '../ways/leaving'
import type { ClubSeat } from './club-seat'

export type FriendWaiting = ReturnType<typeof useFriendWaiting>

/** The user reads why before the page goes. */
const readMs = 600
/** A table of a club where nobody sets up the pieces. */
const fixedLayout = 3

/** A friend room between its games: who sits where, who is ready, and whose room it is. */
export function useFriendWaiting(game: RoomGame, { table, leaving, clubSeat }: { table: RoomTable; leaving: RoomLeaving; clubSeat: ClubSeat }) {
  const { ctrl } = game
  const moving = ref(false)
  const wantsEdit = ref(false)
  const gettingReady = ref(false)

  const waiting = computed(() => table.roomPhase === 'waiting')
  const playData = computed(() => (waiting.value ? game.state.playData : null))
  // The order is kept, since the first seat is read as red's and the second as black's; a seat may
  // be empty.
  const seats = computed(() => (playData.value?.players ?? []).map((player) => normalizeWaitingSeat(player, getSessionUid())))
  const isCreator = computed(() => sameId(playData.value?.creatorID, getSessionUid()))
  const meReady = computed(() => seats.value.some((seat) => seat?.isMe && seat.ready))
  const opponent = computed(() => seats.value.find((seat) => seat && !seat.isMe) ?? null)
  const oppReady = computed(() => opponent.value?.ready === true)
  // Once ready, the creator can no longer change the layout.
  const canEditLayout = computed(() => isCreator.value && !meReady.value && playData.value?.qsType !== fixedLayout)

  // Reports failures itself and doesn't reject, so callers need only the boolean.
  async function send(ask: () => Promise<ResultRecord>, refusal: string): Promise<boolean> {
    try {
      await ensureSocketConnected()
      const reply = await ask()
      if (!succeeded(reply)) toast(reply.message || refusal)
      return succeeded(reply)
    } catch (error) {
      toast(toUserErrorText(error))
      return false
    }
  }

  /** Between his two places the user is out of the room, which may close meanwhile. */
  async function changePlace(change: () => Promise<RoomReply>): Promise<void> {
    // A second tap during a change, or one after the game has begun, is ignored.
    if (moving.value || !waiting.value) return
    moving.value = true
    try {
      const reply = await change()
      if (succeeded(reply)) {
        const refusal = reply.data?.seatRefusal
        // Not awaited: `moving` is released while the user still answers the club's question.
        if (refusal) void clubSeat.offer(refusal)
        else if (reply.message) toast(reply.message)
        return
      }
      toast(reply.message || '房间已解散')
      // A failure on this device says nothing about the room, so the page stays; after a refusal
      // by the service it closes once the message could be read.
      if (reply.errno !== localFailureErrno) systemClock.after(readMs, leaving.exitRoomPage)
    } catch (error) {
      toast(toUserErrorText(error))
    } finally {
      moving.value = false
    }
  }

  return proxyRefs({
    waiting,
    isCreator,
    meReady,
    canEditLayout,
    /** Red's and black's. */
    redReady: computed(() => seats.value[0]?.ready === true),
    blackReady: computed(() => seats.value[1]?.ready === true),
    oppReady,
    /** Whom the game waits for. */
    standing: computed(() => {
      // The first case that fits wins, so an absent opponent is named before anyone's readiness.
      if (!opponent.value) return '等待对手加入…'
      if (gettingReady.value) return '正在准备…'
      const name = opponent.value.nickname || '对手'
      // Only a definite false counts as away; an unknown state falls through to readiness.
      if (table.oppOnline === false) return `${name} 暂时离开，回来后开局`
      if (meReady.value) return `您已准备，等待 ${name}…`
      return oppReady.value ? `${name} 已准备，等您开始` : `${name} 尚未准备`
    }),
    editing: computed(() => wantsEdit.value && canEditLayout.value),
    // Only the wish is stored. It is not cleared when the user gets ready, so the editor returns
    // if he may edit again.
    editLayout: (isWanted: boolean) => void (wantsEdit.value = isWanted),
    gettingReady,
    async onHydzReady(): Promise<void> {
      gettingReady.value = true
      await send(() => roomService.updateRoom({ status: 1 }), '操作失败')
      // Reached after a failure too, because send catches it.
      gettingReady.value = false
    },
    async onHydzKick(uid: string): Promise<void> {
      const isSure = await woodConfirm({
        message: '确定要将其踢出房间吗？',
        confirmImg: '/static/velk-popup/button_define.png',
        cancelImg: '/static/velk-popup/button_cancel.png',
      })
      // An id such as "1001" goes out as a number; one that gives no number, or 0, goes out as it
      // is.
      if (isSure && (await send(() => roomService.kickRoom({ kickUid: Number(uid) || uid }), '移出失败'))) void ctrl.syncPlayData()
    },
    async onHydzCopyRoom(): Promise<void> {
      if (await copyText(game.state.roomID)) toast('房号已复制')
    },
    onHydzStandUp: () => changePlace(() => ctrl.standUp()),
    onSpectatorSit: () => changePlace(() => ctrl.joinPlay()),
  })
}
