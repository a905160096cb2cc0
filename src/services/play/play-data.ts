import { isPlainObject, memberOf, textOf } from '@/core/json'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import { roomRoles, type PlayData, type PlayPayload, type RoomRole } from '@/core/protocol/room'
import type { Side } from '@/rules/board'
import type { MovePoints } from '@/rules/move-text'
import { parsePosition, type Position } from '@/rules/position'
import { numberOr } from '@/rules/value'
import { readWireMove } from '@/rules/wire-move'
import { sameId } from './players/room-player'

/** The room as this device holds it: the service's record, the moves since then, and what came beside it. */
export interface HeldPlayData extends Omit<PlayData, 'chessid_map' | 'prevMove'> {
  /** Null while no game runs. */
  position: Position | null
  lastMove: MovePoints | null
  /** How the user stands to the room; missing while nobody has said it. */
  _viewerRoomRole?: RoomRole
  _isplaying?: boolean
}

export type RoomReply = ResultRecord<PlayPayload | null>

export function isRoomRole(value: unknown): value is RoomRole {
  return memberOf(roomRoles, value) !== undefined
}

/** A record of its own, whether it came with its wrapper or bare. */
export function normalizePlayPayload(payload: PlayPayload | PlayData | null | undefined): HeldPlayData | null {
  if (typeof payload !== 'object' || !payload) return null
  if (!('playData' in payload)) return heldPlayData(payload)
  const { playData, role, isplaying } = payload
  if (!playData) return null
  return {
    ...heldPlayData(playData),
    ...(isRoomRole(role) && { _viewerRoomRole: role }),
    ...(numberOr(isplaying, null) !== null && { _isplaying: Number(isplaying) === 1 }),
  }
}

function heldPlayData({ chessid_map, prevMove, ...playData }: PlayData): HeldPlayData {
  const text = textOf(chessid_map).trim()
  return { ...playData, position: text ? parsePosition(text) : null, lastMove: readWireMove(prevMove) }
}

/** The room that a push or an answer tells of. */
export function unwrapRoomReply<Room extends { roomID: unknown }>(reply: ResultRecord<Room | null> | null): Room | null {
  const room = reply && succeeded({ errno: reply.errno ?? 0 }) ? reply.data : null
  return isPlainObject(room) && room.roomID ? room : null
}

/** How many plies have been played. */
export function playDataStep(playData: HeldPlayData | null): number | null {
  return numberOr(playData?.move_chess_step, null)
}

export function roomPlayStatus(playData: HeldPlayData | null): 'playing' | 'waiting' {
  if (!playData) return 'playing'
  const isPlaying = playData._isplaying ?? (playData.position !== null || !Array.isArray(playData.players))
  return isPlaying ? 'playing' : 'waiting'
}

/** The side that the user plays; null for whoever watches. `sideHint` serves until the service has said it. */
export function resolveViewerSide(playData: HeldPlayData | null, uid: unknown, sideHint: Side | '' = ''): Side | null {
  const role = playData?._viewerRoomRole
  if (role) return sideOfRole(role)
  const seats = playData?.players ?? []
  const seat = seats.findIndex((player) => sameId(player?.uid, uid))
  return (seat >= 0 && sideOfRole(seats[seat]?.role ?? (seat === 0 ? 1 : 2))) || sideHint || null
}

export function sideOfRole(role: unknown): Side | null {
  return role === 1 ? 'red' : role === 2 ? 'black' : null
}
