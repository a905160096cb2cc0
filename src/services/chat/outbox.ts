import { shallowReactive } from 'vue'
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { renewed } from '@/core/late'
import { messageTypes, type ChatMessageType } from '@/core/protocol/chat'
import type { ChatMessage } from '@/network/talk/message-rows'
import { randomText } from '@/utils/random-text'
import { currentUid } from '@/utils/stored'
import { untilTaken } from '@/utils/until-there'
import { forgetMessage, keepMessage, keptMessages, keptPicture, type Outgoing, type Partner } from './kept-messages'

export interface Delivery {
  /** Why it was refused, else "". */
  fault: string
  /** As the others see it. */
  message: ChatMessage | null
}

/** Rejects without an answer. */
type Deliver = (message: Outgoing) => Promise<Delivery>

/**
 * Takes the user's messages to the service, those of a chat one after the other in his order, however long the line is gone,
 * and wherever he has gone since. What the app had to leave behind, or another user's login, goes on with `sendAll`.
 */
export class Outbox {
  /** Of all who have used this device, oldest first. */
  private readonly state = shallowReactive<{ list: readonly Outgoing[] }>({ list: keptMessages() })
  private readonly deliver: Deliver
  private readonly events = new EventEmitter<{ sent: { chat: string; message: ChatMessage | null } }>()
  private readonly runs = new Map<string, () => Promise<void>>()
  private readonly answers = new Map<string, (isTaken: boolean) => void>()
  private readonly whole: Promise<unknown>

  constructor(deliver: Deliver) {
    this.deliver = deliver
    this.whole = Promise.all(this.state.list.filter(({ content }) => !content).map((message) => this.bringPicture(message)))
  }

  /** The user's own. */
  get list(): readonly Outgoing[] {
    const own = currentUid()
    return this.state.list.filter(({ uid }) => uid === own)
  }

  onSent(handler: Handler<{ chat: string; message: ChatMessage | null }>): () => void {
    return this.events.on('sent', handler)
  }

  /** Whenever the user can be served again. */
  sendAll(): void {
    for (const chat of new Set(this.list.map((message) => message.chat))) void this.carryOn(chat)
  }

  /** Answers whether the service has taken it, whenever that is. */
  send(chat: string, content: string, type: ChatMessageType, to: Partner = { nickname: '', avatar: '' }): Promise<boolean> {
    const now = Date.now()
    const id = Math.max(now, (this.state.list.at(-1)?.id ?? 0) + 1)
    const message = { id, sendid: randomText(16), uid: currentUid(), chat, to, content, type, addtime: Math.floor(now / 1000), fault: '' }
    this.state.list = [...this.state.list, message]
    void this.keep(message)
    return new Promise((resolve) => {
      this.answers.set(message.sendid, resolve)
      void this.carryOn(chat)
    })
  }

  /** What was refused: a limit may have passed. */
  sendAgain(id: number): void {
    const message = this.state.list.find((one) => one.id === id)
    if (!message?.fault) return
    this.put({ ...message, fault: '' })
    void this.carryOn(message.chat)
  }

  remove(id: number): void {
    const message = this.state.list.find((one) => one.id === id)
    if (message) this.drop(message)
  }

  private put(message: Outgoing): void {
    this.state.list = this.state.list.map((one) => (one.id === message.id ? message : one))
    void this.keep(message)
  }

  private drop(message: Outgoing): void {
    this.state.list = this.state.list.filter(({ id }) => id !== message.id)
    forgetMessage(message)
  }

  private async keep(message: Outgoing): Promise<void> {
    const isKept = await keepMessage(message)
    // A picture takes a moment, and may have arrived before it is written.
    if (!this.state.list.some(({ id }) => id === message.id)) return forgetMessage(message)
    if (!isKept) this.state.list = this.state.list.map((one) => (one.id === message.id ? { ...one, unkept: true } : one))
  }

  private async bringPicture(message: Outgoing): Promise<void> {
    try {
      const content = message.type === messageTypes.picture ? await keptPicture(message) : ''
      if (!content) return this.drop(message)
      this.state.list = this.state.list.map((one) => (one.id === message.id ? { ...one, content } : one))
    } catch {
      // It stays on the device: the next start tries again.
      this.state.list = this.state.list.filter(({ id }) => id !== message.id)
    }
  }

  private carryOn(chat: string): Promise<void> {
    const uid = currentUid()
    const name = `${uid} ${chat}`
    const run = this.runs.get(name) ?? renewed(() => this.carry(uid, chat))
    this.runs.set(name, run)
    return run()
  }

  private async carry(uid: string, chat: string): Promise<void> {
    await this.whole
    for (;;) {
      const next = this.state.list.find((message) => message.uid === uid && message.chat === chat && !message.fault)
      const answer = next && uid === currentUid() && (await untilTaken(() => this.deliver(next)))
      // What is left waits for its user.
      if (!next || !answer) return
      const { fault, message } = answer
      if (fault) this.put({ ...next, fault })
      else {
        this.events.emit('sent', { chat, message })
        this.drop(next)
      }
      this.answers.get(next.sendid)?.(!fault)
      this.answers.delete(next.sendid)
    }
  }
}
