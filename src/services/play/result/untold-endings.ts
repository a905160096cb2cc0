/*
 * Asks the service for endings that the user hasn't been told, shows them one after another, and
 * confirms each once its modal has been answered. A call that comes during such a run does
 * nothing. The text is worded from the side that the user played.
 */
import { succeeded } from '@/core/protocol/result'
import type { UntoldEnding } from '@/core/protocol/room'
import type { RoomService } from '@/network/play/room-service'
import { resultKindForViewer } from './game-result'

interface UntoldEndingsOptions {
  rooms: Pick<RoomService, 'getUntoldEndings' | 'confirmEnding'>
  /** Its page tells the end itself. */
  isRoomOpen(roomID: number): boolean
  showModal(notice: { title: string; content: string; showCancel: false; confirmText: string }): Promise<boolean>
}

export type UntoldEndings = ReturnType<typeof createUntoldEndings>

/** Tells the user how games have ended whose pages were closed by then. */
export function createUntoldEndings({ rooms, isRoomOpen, showModal }: UntoldEndingsOptions) {
  let isTelling = false

  async function tellAll(): Promise<void> {
    const reply = await rooms.getUntoldEndings({})
    for (const ending of (succeeded(reply) && reply.data) || []) {
      const { roomID } = ending.end
      if (roomID === undefined || isRoomOpen(roomID)) continue
      await showModal({ title: '对局结果', content: endingText(ending), showCancel: false, confirmText: '知道了' })
      // Comes after the modal, so an ending whose modal failed stays unconfirmed.
      await rooms.confirmEnding({ roomID })
    }
  }

  return {
    /** After every entry into the game server's session, and when a room's page closes by itself. */
    async tell(): Promise<void> {
      if (isTelling) return
      isTelling = true
      // A failure ends this run quietly; the flag below must be cleared even then, or nothing
      // would be told again.
      await tellAll().catch(() => undefined)
      isTelling = false
    },
  }
}

const outcomes = { sheng: '您获胜', fu: '您落败', he: '双方战和' }

export function endingText({ side, end }: UntoldEnding): string {
  const { gameOver: { result, reason }, players, plenk_game_end_data: data } = end
  // Players stand in seat order, 0 red and 1 black, so red's opponent is at 1.
  const opponent = players[side === 'red' ? 1 : 0].nickname
  const outcome = outcomes[resultKindForViewer(result, { mySide: side, isSpectator: false })]
  const [change, score] = [data.changeNum?.[side], data.fen?.[side].orange]
  // Only a missing number drops the line; a change of 0 is told without a plus. 12 and 1512 give
  // "得分 +12，现为 1512 分".
  const scores = change === undefined || score === undefined ? '' : `\n得分 ${change > 0 ? '+' : ''}${change}，现为 ${score} 分`
  return `您与${opponent}的对局已结束：${reason}，${outcome}。${scores}`
}
