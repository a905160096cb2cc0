import { computed, onScopeDispose, proxyRefs, ref, watch } from 'vue'
import { systemClock } from '@/core/clock'
import { joined } from '@/core/late'
import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { onPage, usePage } from '@/kit/pages'
import { subscribeResumed } from '@/network/connection/resumed'
import type { Side } from '@/rules/board'
import type { RoomReply } from '@/services/play/play-data'
import { roomTypeFriend, roomTypeLevel } from '@/services/play/room-mode'
import { markRoomFinished } from '@/services/play/ways/finished-room'
import { stashRoomArgs, type RoomArgs } from '@/services/play/ways/room-args'
import { registerRoomPage } from '@/services/play/ways/room-navigation'
import { connectionManager, ensureSocketConnected, roomService } from '@/wiring'
import type { ClubSeat } from '../friends/club-seat'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'
import type { RoomLeaving } from './leaving'

const askAgainMs = 3000
const shortAbsenceMs = 1200
const silenceMs = 25_000

interface Neighbours {
  table: RoomTable
  leaving: RoomLeaving
  clubSeat: ClubSeat
}

/** The way into the room, and back into step with it after every break. */
export function useRoomEntry(game: RoomGame, { table, leaving, clubSeat }: Neighbours, args: RoomArgs) {
  const { ctrl } = game
  /** "" until a room is found or created. */
  const roomID = ref(Number(args.roomID) ? String(Number(args.roomID)) : (args.roomID ?? ''))
  let sideHint: Side | '' = args.side === 'red' || args.side === 'black' ? args.side : ''
  let isSeated = args.seated === '1'
  const isWatching = args.role === '3'
  let isInside = false
  let isGone = false
  let hasToldTrouble = false
  const isRefused = ref(false)
  let cancelNext = () => {}

  const establish = joined(async () => {
    cancelNext()
    const reply = await ask()
    if (isGone || leaving.exiting) return
    if (!reply || reply.errno === localFailureErrno) askLater(reply?.message || '连接失败，请检查网络')
    else if (succeeded(reply)) arrive(reply)
    else refuse(reply.message || '对局已结束')
  })

  async function ask(): Promise<RoomReply | null> {
    try {
      await ensureSocketConnected()
    } catch {
      return null
    }
    if (isGone) return null
    const isKnownPlayer = isSeated || table.roomMode === roomTypeLevel
    const place = isWatching ? { role: 3 as const } : { skipJoinRoom: isKnownPlayer }
    return ctrl.enterRoom({ roomID: roomID.value, sideHint, ...place })
  }

  /** Nobody has refused anything: the game may run. */
  function askLater(text: string): void {
    if (!hasToldTrouble) toast(text)
    hasToldTrouble = true
    cancelNext = systemClock.after(askAgainMs, () => void establish())
  }

  function refuse(text: string): void {
    isRefused.value = true
    markRoomFinished(roomID.value)
    toast(text)
    // A friend's room is entered from many pages.
    cancelNext = systemClock.after(800, () => leaving.leaveToHall({ allowBack: table.roomMode === roomTypeFriend }))
  }

  /** Who can't sit down watches, and reads why. */
  function arrive({ message: reason, data }: RoomReply): void {
    isInside = true
    if (!table.isSpectator) return
    const hasFreeSeat = table.roomPhase === 'waiting' && !(table.meSlot && table.oppSlot)
    if (data?.seatRefusal && hasFreeSeat) return void clubSeat.offer(data.seatRefusal)
    if (args.mode === roomTypeFriend && table.roomMode === roomTypeLevel) {
      toast('该房间不可加入')
      cancelNext = systemClock.after(1200, leaving.exitRoomPage)
    } else if (table.roomMode === roomTypeFriend && !isWatching) toast(reason || '房间已满，已转为观战')
  }

  async function catchUp(): Promise<void> {
    if (!isInside || leaving.exiting || (game.state.gameOver && table.roomMode !== roomTypeFriend)) return
    await ensureSocketConnected()
    if (isGone) return
    // The result stays until it is closed, but his friend sees that he is here.
    if (game.state.gameOver) return void (await roomService.getPlayData({ here: 1 }))
    const hadSeat = !table.isSpectator
    await ctrl.syncPlayData()
    if (!hadSeat || !table.isSpectator || table.roomPhase !== 'waiting') return
    // The seat was given free while he was away.
    await ctrl.joinPlay()
    if (table.isSpectator) toast('您离开较久，座位已有人，已转为旁观')
  }

  // Without an answer nothing is known, and whatever comes next asks again.
  const tryToCatchUp = () => void catchUp().catch(() => undefined)

  onScopeDispose(subscribeResumed(() => {
    if (isInside) tryToCatchUp()
    else if (roomID.value) void establish()
  }))

  let hiddenAt = 0
  onPage({
    onHide: () => void (hiddenAt = Date.now()),
    onShow() {
      if (hiddenAt > 0 && Date.now() - hiddenAt >= shortAbsenceMs) tryToCatchUp()
    },
  })

  // The service says something every few seconds while a game runs.
  watch([() => game.state, () => leaving.exiting], (_now, _before, onCleanup) => {
    let cancel = () => {}
    const listen = () => {
      cancel = systemClock.after(silenceMs, () => {
        tryToCatchUp()
        listen()
      })
    }
    if (!leaving.exiting) listen()
    onCleanup(() => cancel())
  }, { immediate: true })

  // Whose clock runs has to know it when his moves don't arrive.
  watch(() => game.state.currentUser !== null && !leaving.exiting, (isRunning, _before, onCleanup) => {
    if (isRunning) onCleanup(connectionManager.watchLine())
  }, { immediate: true })

  onScopeDispose(() => {
    isGone = true
    cancelNext()
  })

  registerRoomPage(usePage(), {
    get roomID() { return roomID.value },
    get isPlaying() { return table.roomPhase === 'playing' },
    get exiting() { return leaving.exiting },
  })
  if (roomID.value) void establish()

  return proxyRefs({
    roomID,
    roomMode: computed(() => table.roomMode),
    /** Why there is no game to be seen yet, "" when there is, or when he has just been told. */
    notice: computed(() => {
      if (isRefused.value) return ''
      const { loading, error, playData } = game.state
      return error || (loading || (roomID.value && !playData) ? '进房并同步局面…' : '')
    }),
    /** Makes this the page of a room that has been found or created. */
    enterFound(found: { roomID: string; sideHint: Side | ''; seated: boolean }): void {
      roomID.value = found.roomID
      sideHint = found.sideHint
      isSeated = found.seated
      // A page that is loaded again goes back to this room.
      stashRoomArgs({ mode: table.roomMode, roomID: found.roomID, ...(found.seated && { seated: '1' }), ...(found.sideHint && { side: found.sideHint }) })
      void establish()
    },
  })
}
