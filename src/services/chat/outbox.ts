import { shallowReactive } from 'vue'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { isPlainObject, memberOf, textOf } from '@/core/json'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import type { ChatMessage } from '@/network/talk/message-rows'
import { randomText } from '@/utils/random-text'
import { currentUid, stored, type StoredValue } from '@/utils/stored'
import { untilTaken } from '@/utils/until-there'

/** What the user has sent and the service hasn't taken yet. */
export interface Outgoing {
  id: number
  /** However often it is sent, it arrives once. */
  sendid: string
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
type Deliver = (message: Outgoing) => Promise<Delivery>

/**
 * Takes the user's messages to the service, one after the other in his order, however long the line is gone, and also when
 * he has left the chat. What the app had to leave behind goes on when the chat is opened again.
 */
export class Outbox {
  readonly state = shallowReactive<{ list: readonly Outgoing[] }>({ list: [] })
  private readonly deliver: Deliver
  private readonly kept: StoredValue<readonly Outgoing[]>
  private readonly events = new EventEmitter<{ sent: ChatMessage | null }>()
  private running: Promise<unknown> = Promise.resolve()
  private lastId: number

  constructor(deliver: Deliver, kept: StoredValue<readonly Outgoing[]>) {
    this.deliver = deliver
    this.kept = kept
    this.state.list = kept.read()
    this.lastId = Math.max(0, ...this.state.list.map(({ id }) => id))
    for (const item of this.state.list) if (!item.fault) void this.queue(item)
  }

  onSent(handler: Handler<ChatMessage | null>): () => void {
    return this.events.on('sent', handler)
  }

  /** Answers whether the service has taken it. */
  send(content: string, type: ChatMessageType): Promise<boolean> {
    const item = { id: ++this.lastId, sendid: randomText(16), content, type, addtime: Math.floor(Date.now() / 1000), fault: '' }
    this.show([...this.state.list, item])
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
    this.show(this.state.list.filter((item) => item.id !== id))
  }

  private show(list: readonly Outgoing[]): void {
    this.state.list = list
    if (list.length > 0) this.kept.write(list)
    else this.kept.remove()
  }

  private mark(id: number, fault: string): void {
    this.show(this.state.list.map((item) => (item.id === id ? { ...item, fault } : item)))
  }

  private queue(item: Outgoing): Promise<boolean> {
    const delivery = this.running.then(() => this.carry(item))
    this.running = delivery
    return delivery
  }

  private async carry(item: Outgoing): Promise<boolean> {
    const { id } = item
    const answer = await untilTaken(() => this.deliver(item))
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

/** That of a chat. */
export function outboxOf(chat: string, deliver: Deliver): Outbox {
  const key = `${currentUid()} ${chat}`
  const outbox = outboxes.get(key) ?? new Outbox(deliver, stored(`__velk_outbox__:${key}`, { read: readOutgoing }))
  outboxes.set(key, outbox)
  return outbox
}

function readOutgoing(value: unknown): Outgoing[] {
  return (Array.isArray(value) ? value : []).filter(isPlainObject).map(({ id, sendid, content, type, addtime, fault }) => ({
    id: Number(id), sendid: textOf(sendid), content: textOf(content), type: memberOf(Object.values(messageTypes), type) ?? messageTypes.text,
    addtime: Number(addtime), fault: textOf(fault),
  }))
}
