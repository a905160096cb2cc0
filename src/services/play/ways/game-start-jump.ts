import type { Clock } from '@/core/clock'
import { textOf } from '@/core/json'
import { pushGameStart } from '@/core/protocol/routes'
import type { SocketClient } from '@/network/connection/socket-client'
import { ratedRoomHint, roomModeOf } from '../room-mode'
import { roomUrl } from './room-args'

/** Whoever is on his way into the room by himself gets there first. */
const jumpAfterMs = 800
const repeatMs = 5000

interface GameStartJumpOptions {
  clock: Clock
  client: Pick<SocketClient, 'on'>
  /** The user is at a board that he isn't taken away from. */
  isAtBoard(): boolean
  navigateToRoom(url: string): void
  notice(text: string): void
}

/** Takes the user into a game that starts for him while he is on some other page. */
export function installGameStartJump({ clock, client, isAtBoard, navigateToRoom, notice }: GameStartJumpOptions): void {
  let last = { id: '', at: 0 }
  client.on(pushGameStart, ({ errno, message, data }) => {
    if (Number(errno ?? 0) !== 0) return notice(message || '对局开始失败')
    const id = textOf(data?.roomID)
    if (!id) return
    clock.after(jumpAfterMs, () => {
      const isRepeated = last.id === id && clock.now() - last.at < repeatMs
      if (isRepeated || isAtBoard()) return
      last = { id, at: clock.now() }
      navigateToRoom(roomUrl({ mode: roomModeOf(data.roomType, ratedRoomHint(id)), roomID: id, seated: '1' }))
    })
  })
}
