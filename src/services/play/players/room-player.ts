import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { PlayData, RoomPlayer } from '@/core/protocol/room'
import { readQvxVipFlag } from '@/network/members/member-rows'
import { resolveMediaUrl } from '@/utils/pictures/media-url'

/** A player as the room shows him. */
export interface PlayerSlot {
  uid: string
  nickname: string
  avatar: string
  rankText: string
  /** 0 when nobody knows it. */
  strength: number
  role: 1 | 2 | null
  isQvxVip: boolean
}

/** A seat of a friend room that waits for its game. */
export interface WaitingSeat {
  uid: string
  nickname: string
  avatar: string
  strengthname: string
  ready: boolean
  isLogin: boolean
  isMe: boolean
}

const readyStatus = 504
const noRank = '暂无级别'

export function normalizeRoomPlayer(row: FieldsOf<RoomPlayer>, defaultName = ''): PlayerSlot {
  const { role } = row
  return {
    uid: textOf(row.uid),
    nickname: textOf(row.nickname).trim() || defaultName,
    avatar: resolveMediaUrl(row.avatar),
    rankText: textOf(row.strengthname).trim() || noRank,
    strength: numberOf(row.strength),
    role: role === 1 || role === 2 ? role : null,
    isQvxVip: readQvxVipFlag(row.isQvxVip),
  }
}

/** `extraReadyUids`: who has said that he is ready since the record came. */
export function normalizeWaitingSeat(
  row: RoomPlayer | null | undefined, myUid: unknown, extraReadyUids: ReadonlySet<string> = new Set(),
): WaitingSeat | null {
  const uid = textOf(row?.uid)
  if (!row || uid === '') return null
  return {
    uid,
    nickname: textOf(row.nickname),
    avatar: resolveMediaUrl(row.avatar),
    strengthname: textOf(row.strengthname),
    ready: row.status === readyStatus || extraReadyUids.has(uid),
    isLogin: row.isLogin !== false,
    isMe: sameId(uid, myUid),
  }
}

/** The grade with the strength behind it. */
export function rankLabel(player: Pick<PlayerSlot, 'rankText' | 'strength'> | null | undefined): string {
  if (!player) return noRank
  return player.strength > 0 ? `${player.rankText}(${player.strength})` : player.rankText
}

/** Players that have no role yet stand in the order of their seats. */
export function pickRedBlack(room: Pick<PlayData, 'players'> | null): { red: PlayerSlot | null; black: PlayerSlot | null } {
  const players = room?.players ?? []
  const [red, black] = [1, 2].map((role) => players.find((player) => player?.role === role))
  const [first, second] = red || black ? [red, black] : players
  return { red: first ? normalizeRoomPlayer(first, '红方') : null, black: second ? normalizeRoomPlayer(second, '黑方') : null }
}

/** Ids arrive as numbers and as texts. */
export function sameId(a: unknown, b: unknown): boolean {
  const id = textOf(a).trim()
  return id !== '' && id === textOf(b).trim()
}
