import { shallowReactive } from 'vue'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import type { ChatMessageType } from '@/core/protocol/chat'
import type { ChatMessage } from '@/network/talk/message-rows'
import { currentUid } from '@/utils/stored'
import { untilTaken } from '@/utils/until-there'

/** What the user has sent and the service hasn't taken yet. */
export interface Outgoing {
  id: number
  content: string
  type: ChatMessageType
  /** Unix seconds. */
  addtime: number
  /** Why the service refused it; "" while it is on its way. */
  fault: string
}

export interface Delivery {
  /** Why it was refused, else "". */
  fault: string
  /** As the others see it. */
  message: ChatMessage | null
}

/** Rejects without an answer. */
type Deliver = (content: string, type: ChatMessageType) => Promise<Delivery>

/**
 * Takes the user's messages to the service, one after the other in his order, however long the line is gone, and also when
 * he has left the chat.
 */
export class Outbox {
  readonly state = shallowReactive<{ list: readonly Outgoing[] }>({ list: [] })
  private readonly deliver: Deliver
  private readonly events = new EventEmitter<{ sent: ChatMessage | null }>()
  private running: Promise<unknown> = Promise.resolve()
  private lastId = 0

  constructor(deliver: Deliver) {
    this.deliver = deliver
  }

  onSent(handler: Handler<ChatMessage | null>): () => void {
    return this.events.on('sent', handler)
  }

  /** Answers whether the service has taken it. */
  send(content: string, type: ChatMessageType): Promise<boolean> {
    const item = { id: ++this.lastId, content, type, addtime: Math.floor(Date.now() / 1000), fault: '' }
    this.state.list = [...this.state.list, item]
    return this.queue(item)
  }

  /** Also what was refused: a limit may have passed. */
  sendAgain(id: number): void {
    const item = this.state.list.find((one) => one.id === id)
    if (!item?.fault) return
    this.mark(id, '')
    void this.queue(item)
  }

  remove(id: number): void {
    this.state.list = this.state.list.filter((item) => item.id !== id)
  }

  private mark(id: number, fault: string): void {
    this.state.list = this.state.list.map((item) => (item.id === id ? { ...item, fault } : item))
  }

  private queue(item: Outgoing): Promise<boolean> {
    const delivery = this.running.then(() => this.carry(item))
    this.running = delivery
    return delivery
  }

  private async carry({ id, content, type }: Outgoing): Promise<boolean> {
    const answer = await untilTaken(() => this.deliver(content, type))
    if (!answer || answer.fault) {
      this.mark(id, answer?.fault ?? '发送失败')
      return false
    }
    this.events.emit('sent', answer.message)
    this.remove(id)
    return true
  }
}

const outboxes = new Map<string, Outbox>()

/** That of a chat, for as long as the app runs. */
export function outboxOf(chat: string, deliver: Deliver): Outbox {
  const key = `${currentUid()} ${chat}`
  const outbox = outboxes.get(key) ?? new Outbox(deliver)
  outboxes.set(key, outbox)
  return outbox
}
