import type { Clock } from '@/core/clock'
import { ageRank, Rota, type Peer } from '../core/rota'
import { visitorsLongest } from './turns'

const megabyte = 1024 * 1024
/** So much may be kept of requests that are on their way or wait for their answer: of all, of an address, of an account. */
const limits = { all: 200 * megabyte, address: 50 * megabyte, account: 10 * megabyte }
/** So much of a message is read at once, however quickly it comes. Who takes longer for it has gone, or means to fill the memory. */
const block = { size: 64 * 1024, ms: 10_000 }
/** Milliseconds between two blocks, whoever sends them, and until somebody is asked again who had no room. */
const pauses = { next: 1, full: 10 }
const triesAtOnce = 10
/** An honest app never sends so many long messages at a time. */
const mostWaiting = 12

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
  /** Nothing more is read of it. */
  isRead: boolean
}

/** Bounds what requests keep of the memory until they are answered. Nobody is refused: senders wait for their turn and for room. */
export class Intake {
  private readonly clock: Clock
  /** In the order in which they began. */
  private readonly messages = new Map<unknown, Message>()
  private readonly shares = new Map<unknown, Share>()
  private readonly paused = new Rota<Message>()
  private isReading = false
  private isWatching = false

  constructor(clock: Clock) {
    this.clock = clock
  }

  /** So much has come of the message that `key` stands for. */
  grow(key: unknown, size: number, sender: Sender): void {
    const message = this.count(key, size, sender)
    if (size < message.blockEnd || message.since === null) return
    message.since = null
    sender.pause()
    if (this.paused.of(sender).length >= mostWaiting) {
      sender.cut()
      this.end(key)
      return
    }
    this.paused.add(sender, message)
    this.readOn(pauses.next)
  }

  /** It is there as a whole. A long one is kept until its `end`, and its sender pauses. */
  complete(key: unknown, size: number, sender: Sender): void {
    const earlier = this.messages.get(key)
    if (size > visitorsLongest) {
      const message = this.count(key, size, sender)
      message.since = null
      message.isRead = true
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
    message.isRead = true
    for (const share of message.shares) {
      share.size -= message.size
      share.messages.delete(message)
      if (share.messages.size === 0) this.shares.delete(share.name)
    }
    if (message.since === null) message.sender.resume()
  }

  private count(key: unknown, size: number, sender: Sender): Message {
    const message = this.messages.get(key) ?? this.begin(key, sender)
    for (const share of message.shares) share.size += size - message.size
    message.size = size
    return message
  }

  private begin(key: unknown, sender: Sender): Message {
    const shares = [this.share(this, limits.all), this.share(sender.address, limits.address), this.share(sender.account, limits.account)]
    const message = { sender, shares, size: 0, blockEnd: block.size, since: this.clock.now(), isRead: false }
    for (const share of shares) share.messages.add(message)
    this.messages.set(key, message)
    this.watch()
    return message
  }

  /** Block after block, everybody's in turn. */
  private readOn(after: number): void {
    if (this.isReading || this.paused.size === 0) return
    this.isReading = true
    this.clock.after(after, () => {
      this.isReading = false
      this.readOn(this.readNext() ? pauses.next : pauses.full)
    })
  }

  /** False when none of those who are asked has room. */
  private readNext(): boolean {
    const full: Message[] = []
    let next: Message | undefined
    while (!next && full.length < triesAtOnce && this.paused.size > 0) {
      const message = this.paused.take()
      if (!message || message.isRead) continue
      if (message.shares.every((share) => share.hasRoomFor(message))) next = message
      else full.push(message)
    }
    for (const message of full) this.paused.add(message.sender, message)
    if (!next) return false
    next.blockEnd = next.size + block.size
    next.since = this.clock.now()
    next.sender.resume()
    return true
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

  /**
   * What older accounts keep comes first, and may be a third: new ones never keep so much that an older one finds no room.
   * The first of all always goes on: each ends some day, and makes room for the next.
   */
  hasRoomFor(message: Message): boolean {
    if (this.size < this.limit / 3) return true
    const rank = ageRank(message.sender.account)
    let before = 0
    let isEarlier = true
    for (const other of this.messages) {
      if (other === message) isEarlier = false
      else if (ageRank(other.sender.account) < rank || (isEarlier && ageRank(other.sender.account) === rank)) before += other.size
    }
    return before === 0 || (before < this.limit / 3 && this.size < this.limit)
  }
}
