import type { Clock } from '@/core/clock'
import { EventEmitter } from '@/core/event-emitter'
import { textOf } from '@/core/json'
import type { PlayData, PlayPayload } from '@/core/protocol/room'
import { lastLines, normalizeRoomChatMessage } from './chat/room-chat'
import { normalizePlayPayload } from './play-data'
import { changedRoom, emptyRoom, type RoomEvents, type RoomFacts, type RoomState } from './room-state'

interface HeldRoomOptions {
  clock: Clock
  /** What the service's clock shows. */
  serviceNow(): number
  getUid(): number | null
}

/** The room as this device knows it; whoever changes it tells the page at once. */
export class HeldRoom {
  readonly events = new EventEmitter<RoomEvents>()
  state: RoomState = emptyRoom
  private readonly options: HeldRoomOptions

  constructor(options: HeldRoomOptions) {
    this.options = options
  }

  change(change: Partial<RoomFacts>): void {
    const { getUid, serviceNow } = this.options
    this.state = changedRoom(this.state, change, { uid: getUid(), now: serviceNow() })
    this.events.emit('state', this.state)
  }

  /** Takes over what the service says. A record that doesn't tell the user's role leaves it as it was. */
  adopt(payload: PlayPayload | PlayData | null | undefined, change: Partial<RoomFacts> = {}): void {
    const fresh = normalizePlayPayload(payload)
    if (!fresh) return this.change(change)
    const { playData: held, chatMessages, roomID } = this.state
    const now = this.options.clock.now()
    const history = fresh.messageContent?.map((line) => normalizeRoomChatMessage(line, now)) ?? []
    this.change({
      playData: { ...fresh, _viewerRoomRole: fresh._viewerRoomRole ?? held?._viewerRoomRole },
      roomID: textOf(fresh.roomID) || roomID,
      spectatorDelta: 0,
      spectatorList: fresh.observes ?? [],
      chatMessages: history.length > 0 ? lastLines(history) : chatMessages,
      ...change,
    })
  }

  notice(message: string): void {
    this.events.emit('notice', { message })
  }
}
