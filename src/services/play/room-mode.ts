import { isKeyOf, textOf } from '@/core/json'
import type { RoomType } from '@/core/protocol/room'
import { stored } from '@/utils/stored'

/** Rated games, the default. */
export const roomTypeRated = 'qlcp'
/** AI levels. */
export const roomTypeLevel = 'guanka'
/** Friend rooms and the tables of a club. */
export const roomTypeFriend = 'hydz'

/** How a room is shown; what the service calls its type matters nowhere else. */
export type RoomMode = typeof roomTypeRated | typeof roomTypeLevel | typeof roomTypeFriend

const modes: Readonly<Record<RoomType, RoomMode>> = { QLCP: roomTypeRated, AI: roomTypeLevel, HYDZ: roomTypeFriend, QS: roomTypeFriend }

/** The rated room that matching has found last: it may be called an AI room. */
export const ratedRoomFlag = stored('ratedRoomFlag', { read: (value) => textOf(value) })

/** The hint "qlcp" tells that the user has come to an AI room by matching. */
export function roomModeOf(roomType: unknown, hint: unknown = ''): RoomMode {
  const type = textOf(roomType).toUpperCase()
  const mode = isKeyOf(modes, type) ? modes[type] : roomTypeRated
  return mode === roomTypeLevel && textOf(hint).toLowerCase() === roomTypeRated ? roomTypeRated : mode
}

export function ratedRoomHint(roomID: unknown): typeof roomTypeRated | '' {
  const id = textOf(roomID).trim()
  return id !== '' && id === ratedRoomFlag.read() ? roomTypeRated : ''
}

/** Where the room page keeps that its rules need no showing any more. */
export function ruleHideKey(mode: RoomMode): 'ruleHide' | 'ruleAIHide' {
  return mode === roomTypeLevel ? 'ruleAIHide' : 'ruleHide'
}
