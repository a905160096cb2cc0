import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { Member, PlaceType } from '@/core/protocol/members'
import { describeStrength, playOf, readQvxVipFlag } from '@/network/members/member-rows'
import { roomModeOf, roomTypeFriend } from '@/services/play/room-mode'
import { activeRoomUrl } from '@/services/play/ways/active-room'
import { roomUrl } from '@/services/play/ways/room-args'

/** What a friend is doing, and the way to him. */
export interface FriendRow {
  uid: string
  nickname: string
  avatar: string
  strengthname: string
  online: boolean
  /** Nothing keeps him from a challenge. */
  free: boolean
  isQvxVip: boolean
  statusText: string
  /** The room that one can join or watch. */
  visit: { label: '加入' | '旁观'; url: string } | null
}

export function normalizeInviteFriend(row: FieldsOf<Member>): FriendRow {
  const uid = textOf(row.uid)
  const online = numberOf(row.isLogin) === 1
  return {
    uid,
    nickname: textOf(row.nickname) || `棋友${uid}`,
    avatar: textOf(row.avatar),
    strengthname: textOf(row.strengthname),
    online,
    isQvxVip: readQvxVipFlag(row.isQvxVip),
    ...(online ? statusOf(row) : { statusText: describeStrength(row), visit: null, free: false }),
  }
}

/** Who may come to a room in which somebody waits, and in which a game is played. */
const openTo: Readonly<Record<PlaceType, { players: boolean; watchers: boolean }>> = {
  qlcp: { players: false, watchers: true },
  AI: { players: false, watchers: false },
  hydz: { players: true, watchers: true },
  QS: { players: false, watchers: true },
}

function statusOf(row: FieldsOf<Member>): Pick<FriendRow, 'statusText' | 'visit' | 'free'> {
  const play = playOf(row)
  if (!play) return { statusText: numberOf(row.role) === 3 ? '旁观中...' : '闲逛中...', visit: null, free: true }
  const { type, isWaiting, text: statusText } = play
  const rid = textOf(row.roomID)
  if (isWaiting) return { statusText, visit: openTo[type].players ? { label: '加入', url: roomUrl({ mode: roomTypeFriend, roomID: rid }) } : null, free: true }
  const url = activeRoomUrl({ status: 'playing', rid, watch: true, mode: roomModeOf(type) })
  return { statusText, visit: openTo[type].watchers ? { label: '旁观', url } : null, free: false }
}
