import { roomShareCard } from '@/core/protocol/share-card'
import { roomTypeFriend, roomTypeLevel, roomTypeRated, type RoomMode } from '@/services/play/room-mode'
import { appDisplayName } from '@/utils/product'
import { shareSheet } from '@/wiring'

const shareTypes = { [roomTypeRated]: 'qlcp', [roomTypeLevel]: 'ai_guan', [roomTypeFriend]: 'hydz' } as const satisfies Record<RoomMode, string>

/** `chessid` is 0 for a game without a record. */
export function shareGame(mode: RoomMode, chessid: number): void {
  shareSheet.shareWithFallback({ type: shareTypes[mode], ...(chessid > 0 && { chessid }) }, { title: `${appDisplayName} · 对局` })
}

/** Whoever comes watches first, and can take a free seat. */
export function inviteToRoom(mode: RoomMode, roomID: string, hasFreeSeat: boolean): void {
  const card = roomShareCard(roomID, mode)
  shareSheet.shareWithFallback({ type: shareTypes[mode] }, { title: `${appDisplayName} · ${hasFreeSeat ? '邀请对弈' : '邀请观战'}` }, card ? { card } : {})
}
