import { computed, proxyRefs, ref, watch } from 'vue'
import { useHostPage } from '@/components/host-page'
import { localFailureErrno } from '@/core/protocol/errno'
import { desertionCredit } from '@/core/protocol/game-rules'
import { toast } from '@/kit/dialogs'
import { goBack, onPage, relaunch, urlBelow } from '@/kit/pages'
import { roomTypeFriend, roomTypeLevel, roomTypeRated, type RoomMode } from '@/services/play/room-mode'
import { dropRoomArgs } from '@/services/play/ways/room-args'
import { woodConfirm } from '@/utils/wood-confirm'
import { untoldEndings } from '@/wiring'
import type { RoomGame } from '../room-game'
import type { RoomTable } from '../table'

export type RoomLeaving = ReturnType<typeof useRoomLeaving>

interface Place {
  roomMode: RoomMode
  isSpectator: boolean
  isClubTable?: boolean
  /** The user came here without a room, to be matched. */
  isMatched?: boolean
}

/** The page from which such rooms are entered. */
export function roomFallbackUrl({ roomMode, isSpectator, isClubTable, isMatched }: Place): string {
  if (isClubTable) return '/pages/association/index'
  if (roomMode === roomTypeLevel) return isSpectator || isMatched ? '/pages/play/ai-match' : '/pages/play/ai-guanka'
  return roomMode === roomTypeFriend && !isSpectator ? '/pages/play/invite' : '/pages/play/match'
}

/** The ways out of the room: a running game is asked about first. */
export function useRoomLeaving(game: RoomGame, table: RoomTable, { isMatched = false } = {}) {
  const onTop = useHostPage()
  const leaveConfirmShow = ref(false)
  /** Once set, the page is on its way out. */
  const exiting = ref(false)
  /** What to do when the user is back from the page above. */
  let later = () => {}

  const leaveQuestion = computed(() => {
    // Before both have moved nothing counts.
    if (table.movesIndex < 2) return '您确定要退出吗？\n现在退出，本局不计胜负'
    return `您确定要退出吗？\n现在退出，本局算您认输${table.roomMode === roomTypeRated ? `\n并扣 ${desertionCredit} 信用分` : ''}`
  })

  function leaveToHall({ allowBack = false } = {}): void {
    if (exiting.value) return
    if (!onTop.value) {
      later = () => leaveToHall({ allowBack })
      return
    }
    exiting.value = true
    dropRoomArgs()
    const hall = () => relaunch(roomFallbackUrl({ ...table, isMatched }))
    void (allowBack && urlBelow() ? goBack().catch(hall) : hall())
  }

  const exitRoomPage = () => leaveToHall({ allowBack: true })

  function confirmLeave(): void {
    if (table.roomPhase === 'playing') {
      leaveConfirmShow.value = true
      return
    }
    void game.ctrl.leaveRoom({ skipExitEvent: true })
    exitRoomPage()
  }

  async function onLeaveDecision(confirmed: boolean): Promise<void> {
    leaveConfirmShow.value = false
    if (!confirmed) return
    const { errno, message } = await game.ctrl.leaveRoom()
    if (errno === localFailureErrno) toast(message)
  }

  async function onRoomExit(reason: string): Promise<void> {
    if (reason !== 'roomGone' || table.roomPhase !== 'playing' || exiting.value) return exitRoomPage()
    await woodConfirm({ message: '当前对局连接已失效，请返回大厅', hideCancel: true, confirmImg: '/static/velk-popup/button_define.png' })
    leaveToHall()
  }

  // A page that was loaded again may have missed the end.
  game.ctrl.on('roomExit', ({ reason }) => void onRoomExit(reason).then(untoldEndings.tell))
  watch(() => table.roomPhase, () => void (leaveConfirmShow.value = false))
  onPage({
    onShow() {
      const act = later
      later = () => {}
      act()
    },
    onBackPress() {
      if (exiting.value) return false
      confirmLeave()
      return true
    },
  })

  return proxyRefs({
    leaveConfirmShow,
    leaveQuestion,
    exiting,
    confirmLeave,
    onLeaveDecision,
    leaveToHall,
    exitRoomPage,
    /** To a page that takes the place of this one; without it everything stays as it is. */
    async goOnTo(open: () => Promise<unknown>): Promise<boolean> {
      if (exiting.value) return true
      exiting.value = true
      try {
        dropRoomArgs()
        await open()
      } catch {
        exiting.value = false
      }
      return exiting.value
    },
  })
}
