import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { activeRoomUrl, checkActiveRoom } from '@/services/play/ways/active-room'
import { isRoomGone } from '@/services/play/ways/room-departure'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { queueModal } from '@/utils/modal-queue'
import { roomService } from '@/wiring'

/** True when the user may begin something new: he is in no other room, or has just left it. */
export async function ensureNoUnfinishedGame(leaveText: string): Promise<boolean> {
  const active = await checkActiveRoom(roomService)
  if (active.status === 'free') return true
  if (active.status === 'error') {
    toast(active.message)
    return false
  }
  const isWaiting = active.status === 'waiting'
  let isDismissed = false
  const isWanted = await queueModal({
    content: isWaiting ? '检测到你还在一个好友对战房间中' : '检测到你有未结束的对局',
    confirmText: isWaiting ? '返回房间' : '进入对局',
    cancelText: leaveText,
    onDismiss: () => void (isDismissed = true),
  })
  // The other button gives up the game.
  if (isDismissed) return false
  if (isWanted) {
    await openRoomPage(activeRoomUrl(active))
    return false
  }
  const reply = await roomService.leaveRoom({ roomID: Number(active.rid) || active.rid })
  if (succeeded(reply) || isRoomGone(reply)) return true
  toast(reply.message || '离开旧对局失败')
  return false
}
