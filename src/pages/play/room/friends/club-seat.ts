/*
 * Leads a spectator through the conditions for a seat at a club's table. A refusal goes to offer,
 * which asks for membership or the password and then tries to sit; a new refusal from that attempt
 * goes back to offer, so both conditions can be met one after the other. Requests run through ask,
 * one at a time.
 */
import { onScopeDispose, proxyRefs, ref } from 'vue'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import type { SeatRefusal } from '@/core/protocol/room'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { clubService } from '@/page-services'
import { woodConfirm } from '@/utils/wood-confirm'
import { roomService } from '@/wiring'
import type { RoomGame } from '../room-game'

export type ClubSeat = ReturnType<typeof useClubSeat>

/** At a club's table whoever watches gets a seat as soon as he is a member, and has told its password if it is locked. */
export function useClubSeat(game: RoomGame) {
  const asksPassword = ref(false)
  let busy = false
  /** Whoever has left the page wants no seat any more. */
  let isGone = false
  onScopeDispose(() => void (isGone = true))

  async function offer({ club, needs }: SeatRefusal): Promise<void> {
    // The flow pauses here and goes on in onPassword.
    if (needs === 'password') return void (asksPassword.value = true)
    const isWanted = await woodConfirm({ message: '加入棋社后才能入座', confirmText: '加入并入座', cancelText: '旁观' })
    // By now ask has cleared `busy`; sit would otherwise be turned away by its own guard.
    if (isWanted && (await ask(() => clubService.joinClub(String(club)), '加入失败'))) await sit()
  }

  async function sit(password?: string): Promise<void> {
    const reply = await ask(() => roomService.joinRoom({ roomID: Number(game.state.roomID), ...(password && { password }) }), '入座失败')
    // Even a reply that succeeded can carry a refusal, as when a new member still lacks the
    // password.
    if (reply?.data?.seatRefusal) return offer(reply.data.seatRefusal)
    if (!reply) return
    await game.ctrl.syncPlayData()
    if (reply.data?.role === 3) toast('座位已有人，您正在观战')
  }

  async function ask<T>(request: () => Promise<ResultRecord<T>>, refusal: string): Promise<ResultRecord<T> | null> {
    // Null tells the caller to stop; failures have been reported by then.
    if (busy || isGone) return null
    busy = true
    try {
      const reply = await request()
      if (succeeded(reply)) return reply
      toast(reply.message || refusal)
    } catch (error) {
      toast(toUserErrorText(error))
    } finally {
      busy = false
    }
    return null
  }

  return proxyRefs({
    asksPassword,
    offer,
    onPassword(password: string): void {
      asksPassword.value = false
      void sit(password)
    },
  })
}
