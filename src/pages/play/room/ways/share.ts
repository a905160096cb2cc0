import { roomShareCard } from '@/core/protocol/share-card'
import { shareSheet } from '@/page-services'
import { roomTypeFriend, roomTypeLevel, roomTypeRated, type RoomMode } from '@/services/play/room-mode'
import { appDisplayName } from '@/utils/product'

const shareTypes = { [roomTypeRated]: 'qlcp', [roomTypeLevel]: 'ai_guan', [roomTypeFriend]: 'hydz' } as const satisfies Record<RoomMode, string>

/** `chessid` is 0 for a game without a record. */
export function shareGame(mode: RoomMode, chessid: number): void {
  shareSheet.shareWithFallback({ type: shareTypes[mode], ...(chessid > 0 && { chessid }) }, { title: `${appDisplayName} · 对局` })
}

/** Whoever comes to a friend room takes a free seat, or watches. */
export function inviteToRoom(mode: RoomMode, roomID: string, hasFreeSeat: boolean): void {
  const target = roomShareCard(roomID, mode)
  const card = target && { ...target, desc: `房号 ${roomID}` }
  shareSheet.shareWithFallback({ type: shareTypes[mode], roomID, mode }, { title: `${appDisplayName} · ${hasFreeSeat ? '邀请对弈' : '邀请观战'}` }, { atOnce: hasFreeSeat, ...(card && { card }) })
}
