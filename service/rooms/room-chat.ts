/*
 * Chat lines and mutes are both kept in the room itself, so each change saves a new room. `say`
 * passes a line through its checks, saves it and then tells the room; `toggleMute` edits the list
 * that `say` consults.
 */
import { errnoNoRight } from '@/core/protocol/errno'
import type { RoomChatLine } from '@/core/protocol/room'
import type { Accounts } from '../accounts/accounts'
import { checkWords } from '../common/moderation'
import type { Core } from '../core/core'
import { Pace } from '../core/pace'
import { refuse } from '../core/refusal'
import { chairOf } from './room'
import type { Rooms } from './rooms'

interface Parts {
  accounts: Accounts
  rooms: Rooms
}

const keptLines = 60
const everybody = -1
const mostMuted = 200

/** What people say in a room. */
export class RoomChat {
  private readonly parts: Parts
  private readonly pace: Pace

  constructor(core: Core, parts: Parts) {
    this.parts = parts
    this.pace = new Pace(core.clock, { every: 1000, atOnce: 5 })
  }

  say(uid: number, content: string, name: string): void {
    const { accounts, rooms } = this.parts
    const room = rooms.roomOf(uid)
    const chairId = chairOf(room, uid)
    // Mutes bind watchers alone. The comparison with undefined matters, as red's chair is 0.
    if (chairId === undefined && [uid, everybody].some((muted) => room.muted.includes(muted))) throw refuse('您已被禁言')
    // Counted by uid and not by room, so changing rooms brings no fresh allowance.
    this.pace.keep(uid)
    checkWords(content)
    const { nickname } = accounts.get(uid)
    const line: RoomChatLine = { uid, ...(chairId !== undefined && { chairId }), nickname, name, content }
    // With 60 lines kept, the next one pushes out the oldest.
    rooms.save({ ...room, chat: [...room.chat, line].slice(-keptLines) })
    rooms.tell(room, 'onMsg_userChat', line)
  }

  /** Answers whether the person, or everybody who watches, is muted now. */
  toggleMute(uid: number, target: number): boolean {
    const { rooms } = this.parts
    const room = rooms.roomOf(uid)
    if (chairOf(room, uid) === undefined) throw refuse('只有对局双方可以禁言', errnoNoRight)
    // -1 passes, since it sits in no chair.
    if (chairOf(room, target) !== undefined) throw refuse('不能禁言对局者')
    const others = room.muted.filter((muted) => muted !== target)
    // Nothing filtered out means the target wasn't muted yet. With [7, 9] and target 9, [7] is
    // left, the lengths differ, and 9 may chat again.
    const isMuted = others.length === room.muted.length
    // Beyond 200 the oldest mute is dropped, even if it is the -1 for everybody.
    rooms.save({ ...room, muted: isMuted ? [...others, target].slice(-mostMuted) : others })
    return isMuted
  }
}
