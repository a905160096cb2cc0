import type { Clock } from '@/core/clock'
import type { Peer } from '../core/rota'
import { visitorsLongest, type Turns } from './turns'

const megabyte = 1024 * 1024
/** So much may be kept of requests that are on their way or wait for their answer: of all, of an address, of an account. */
const limits = { all: 200 * megabyte, address: 50 * megabyte, account: 10 * megabyte }
/** So much of a message is read at once, however quickly it comes. Who takes longer for it has gone, or means to fill the memory. */
const block = { size: 64 * 1024, ms: 10_000 }

/** Where a message comes from. */
export interface Sender extends Peer {
  pause(): void
  resume(): void
  /** Gives up what has come of it. */
  cut(): void
}

interface Message {
  sender: Sender
  shares: readonly Share[]
  size: number
  /** The sender pauses here. */
  blockEnd: number
  /** Since when that block is awaited; null while the sender pauses. */
  since: number | null
  wantsRoom: boolean
}

/** Bounds what requests keep of the memory until they are answered. Nobody is refused: where there is no room for more, senders wait. */
export class Intake {
  private readonly clock: Clock
  private readonly turns: Turns
  /** In the order in which they began. */
  private readonly messages = new Map<unknown, Message>()
  private readonly shares = new Map<unknown, Share>()
  private isWatching = false

  constructor(clock: Clock, turns: Turns) {
    this.clock = clock
    this.turns = turns
  }

  /** So much has come of the message that `key` stands for. */
  grow(key: unknown, size: number, sender: Sender): void {
    const message = this.count(key, size, sender)
    if (size < message.blockEnd || message.since === null) return
    message.since = null
    sender.pause()
    if (this.turns.take(sender, { size, run: () => this.goOn(key) })) return
    sender.cut()
    this.end(key)
  }

  /** It is there as a whole. A long one is kept until its `end`, and its sender pauses. */
  complete(key: unknown, size: number, sender: Sender): void {
    const earlier = this.messages.get(key)
    if (size > visitorsLongest) {
      this.count(key, size, sender).since = null
      sender.pause()
    } else if (earlier && earlier.since !== null) this.end(key)
  }

  has(key: unknown): boolean {
    return this.messages.has(key)
  }

  /** Nothing is left of it. */
  end(key: unknown): void {
    const message = this.messages.get(key)
    if (!message) return
    this.messages.delete(key)
    for (const share of message.shares) {
      share.size -= message.size
      share.messages.delete(message)
      if (share.messages.size === 0) this.shares.delete(share.name)
    }
    if (message.since === null) message.sender.resume()
    for (const [waiting, { wantsRoom }] of this.messages) if (wantsRoom) this.goOn(waiting)
  }

  private count(key: unknown, size: number, sender: Sender): Message {
    const message = this.messages.get(key) ?? this.begin(key, sender)
    for (const share of message.shares) share.size += size - message.size
    message.size = size
    return message
  }

  private begin(key: unknown, sender: Sender): Message {
    const shares = [this.share(this, limits.all), this.share(sender.address, limits.address), this.share(sender.account, limits.account)]
    const message = { sender, shares, size: 0, blockEnd: block.size, since: this.clock.now(), wantsRoom: false }
    for (const share of shares) share.messages.add(message)
    this.messages.set(key, message)
    this.watch()
    return message
  }

  private goOn(key: unknown): void {
    const message = this.messages.get(key)
    if (!message) return
    message.wantsRoom = !message.shares.every((share) => share.hasRoomFor(message))
    if (message.wantsRoom) return
    message.blockEnd = message.size + block.size
    message.since = this.clock.now()
    message.sender.resume()
  }

  private share(name: unknown, limit: number): Share {
    const share = this.shares.get(name) ?? new Share(name, limit)
    this.shares.set(name, share)
    return share
  }

  /** Cuts those who have stopped in the middle. */
  private watch(): void {
    if (this.isWatching) return
    this.isWatching = true
    this.clock.after(block.ms / 10, () => {
      this.isWatching = false
      const begun = this.clock.now() - block.ms
      for (const [key, { since, sender }] of [...this.messages]) {
        if (since === null || since > begun) continue
        sender.cut()
        this.end(key)
      }
      if (this.messages.size > 0) this.watch()
    })
  }
}

/** What several messages may keep together. */
class Share {
  readonly name: unknown
  readonly messages = new Set<Message>()
  size = 0
  private readonly limit: number

  constructor(name: unknown, limit: number) {
    this.name = name
    this.limit = limit
  }

  /** The oldest one always goes on: each ends some day, and makes room for the next. */
  hasRoomFor(message: Message): boolean {
    const [oldest] = this.messages
    return this.size < this.limit || oldest === message
  }
}
