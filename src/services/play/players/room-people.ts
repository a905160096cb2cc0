/*
 * Turns pushes about people who come, go or change their presence into just the state fields that
 * differ, built as new objects and lists.
 */
import type { PresencePush, VisitorPush } from '@/core/protocol/room'
import type { RoomState } from '../room-state'
import { sameId } from './room-player'

type People = Pick<RoomState, 'playerOnlineByUid' | 'spectatorList' | 'spectatorDelta'>

/**
 * `spectatorDelta` doesn't fall below this: at -99 one more leaving keeps it at -99.
 */
const fewest = -99

export function withPresence({ playerOnlineByUid, spectatorList }: People, { uid, role }: PresencePush, isLogin: boolean): Partial<People> {
  if (role !== 3) return { playerOnlineByUid: { ...playerOnlineByUid, [String(uid)]: isLogin } }
  return { spectatorList: spectatorList.map((row) => (sameId(row.uid, uid) ? { ...row, isLogin } : row)) }
}

/**
 * A uid that is already listed changes nothing, so a repeated push counts once. A visitor without
 * a uid is counted but not listed.
 */
export function withSpectator({ spectatorList, spectatorDelta }: People, visitor: VisitorPush): Partial<People> {
  if (spectatorList.some((row) => sameId(row.uid, visitor.uid))) return {}
  return { spectatorDelta: spectatorDelta + 1, spectatorList: visitor.uid ? [...spectatorList, visitor] : spectatorList }
}

export function withoutSpectator({ spectatorList, spectatorDelta }: People, { uid }: VisitorPush): Partial<People> {
  return {
    spectatorDelta: Math.max(fewest, spectatorDelta - 1),
    spectatorList: spectatorList.filter((row) => !sameId(row.uid, uid)),
  }
}
