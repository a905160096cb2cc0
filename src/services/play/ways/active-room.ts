import { textOf } from '@/core/json'
import { roomGoneErrnos } from '@/core/protocol/errno'
import { succeeded } from '@/core/protocol/result'
import { normalizePlayPayload, roomPlayStatus, type RoomReply } from '../play-data'
import { ratedRoomHint, roomModeOf, roomTypeFriend, type RoomMode } from '../room-mode'
import { roomUrl } from './room-args'

/** The room that keeps the user from beginning something new. */
export interface ActiveRoom {
  /** A friend room may still wait for its game. */
  status: 'playing' | 'waiting'
  rid: string
  watch: boolean
  mode: RoomMode
}

export type ActiveRoomStatus = ActiveRoom | { status: 'free' } | { status: 'error'; message: string }

/** Answers for the room that the user is in. */
export interface OwnRoomSource {
  getPlayData(body: { here?: 1 }): Promise<RoomReply>
}

/** Never fails; without an answer nothing keeps the user from going on. */
export async function checkActiveRoom(rooms: OwnRoomSource): Promise<ActiveRoomStatus> {
  const reply = await rooms.getPlayData({}).catch(() => null)
  return reply ? activeRoomOf(reply) : { status: 'free' }
}

export function activeRoomOf(reply: RoomReply): ActiveRoomStatus {
  if (roomGoneErrnos.includes(Number(reply.errno))) return { status: 'free' }
  if (!succeeded(reply)) return { status: 'error', message: reply.message || '状态检查失败' }
  const playData = normalizePlayPayload(reply.data)
  const rid = textOf(playData?.roomID)
  if (!playData || !rid) return { status: 'free' }
  const mode = roomModeOf(playData.roomType, ratedRoomHint(rid))
  const status = roomPlayStatus(playData)
  if (status === 'waiting' && mode !== roomTypeFriend) return { status: 'free' }
  return { status, rid, watch: playData._viewerRoomRole === 3, mode }
}

export function activeRoomUrl({ rid, watch, mode }: ActiveRoom): string {
  return roomUrl({ mode, roomID: rid, ...(watch ? { role: '3' } : { seated: '1' }) })
}
