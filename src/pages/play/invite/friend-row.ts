import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { Member } from '@/core/protocol/members'
import { describeStrength, readQvxVipFlag } from '@/network/members/member-rows'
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
    ...(online ? statusOf(row) : { statusText: describeStrength(row), visit: null }),
  }
}

function statusOf({ role, roomType, roomPlayersLength, roomID }: FieldsOf<Member>): Pick<FriendRow, 'statusText' | 'visit'> {
  const [place, players, rid] = [numberOf(role), numberOf(roomPlayersLength), textOf(roomID)]
  const isSeated = place === 1 || place === 2
  const join: FriendRow['visit'] = { label: '加入', url: roomUrl({ mode: roomTypeFriend, roomID: rid }) }
  const watch: FriendRow['visit'] = { label: '旁观', url: activeRoomUrl({ status: 'playing', rid, watch: true, mode: roomModeOf(roomType) }) }
  if (roomType === 'hydz' && players === 1) return { statusText: '好友房等待加入...', visit: join }
  if (roomType === 'hydz' && players === 2 && isSeated) return { statusText: '好友对弈中...', visit: watch }
  if (roomType === 'QS' && players === 1) return { statusText: '棋社私人房等待加入...', visit: null }
  if (roomType === 'QS' && players === 2 && isSeated) return { statusText: '棋社私人房对弈中...', visit: watch }
  if (roomType === 'qlcp' && isSeated) return { statusText: '棋力测评中...', visit: watch }
  if (roomType === 'AI' && isSeated) return { statusText: 'AI博弈中...', visit: null }
  return { statusText: place === 3 ? '旁观中...' : '闲逛中...', visit: null }
}
