import type { Clock } from '@/core/clock'
import { itemKeys } from '@/kit/storage'
import { currentUid, stored } from '@/utils/stored'

const firstRetryMs = 10_000
const longestRetryMs = 600_000

/** Names the list, the user and the item. */
type Place = `__velk_kept__:${string}`

interface KeptListOptions<Item, Answer> {
  clock: Clock
  /** Makes an item of what was stored; null drops it. */
  read(stored: unknown): Item | null
  /**
   * Null, or a rejection, while the service hasn't decided: the item stays. After each wait ask `isOwner`: another user may
   * have signed in.
   */
  send(item: Item, isOwner: () => boolean): Promise<Answer | null>
}

/**
 * What has to reach the service: kept for its user until the service has answered, also over a restart or another account.
 * Since answers get lost, an item may arrive twice: the service must know it by its id.
 */
export class KeptList<Item, Answer> {
  private readonly name: string
  private readonly options: KeptListOptions<Item, Answer>
  private readonly sending = new Set<Place>()
  private readonly waiting = new Map<Place, (answer: Answer) => void>()
  private retryMs = firstRetryMs
  private stopRetry: (() => void) | null = null

  constructor(name: string, options: KeptListOptions<Item, Answer>) {
    this.name = name
    this.options = options
  }

  /**
   * Takes the place of an item with the same id. It waits for its user, should another one have signed in meanwhile; the
   * answer may come late, or only in another run of the app.
   */
  keep(id: string, item: Item, uid = currentUid()): Promise<Answer> {
    const place = this.placeOf(id, uid)
    this.at(place).write(item)
    return new Promise((resolve) => {
      this.waiting.set(place, resolve)
      this.deliverAll()
    })
  }

  /** For whenever the user can be served again; in between the list tries by itself. */
  sendAll(): void {
    this.stopRetry?.()
    this.stopRetry = null
    this.retryMs = firstRetryMs
    this.deliverAll()
  }

  private deliverAll(): void {
    const uid = currentUid()
    const own = this.placeOf('', uid)
    for (const key of itemKeys()) if (key.startsWith(own)) void this.deliver(this.placeOf(key.slice(own.length), uid), uid)
  }

  private async deliver(place: Place, uid: string): Promise<void> {
    const item = this.at(place).read()
    if (item === null) return this.at(place).remove()
    if (this.sending.has(place)) return
    this.sending.add(place)
    const answer = await this.options.send(item, () => currentUid() === uid).catch(() => null)
    this.sending.delete(place)
    if (answer === null) return this.retryLater()
    const isReplaced = JSON.stringify(this.at(place).read()) !== JSON.stringify(item)
    if (isReplaced) return this.deliverAll()
    this.at(place).remove()
    this.waiting.get(place)?.(answer)
    this.waiting.delete(place)
  }

  private retryLater(): void {
    if (this.stopRetry) return
    this.stopRetry = this.options.clock.after(this.retryMs, () => {
      this.stopRetry = null
      this.deliverAll()
    })
    this.retryMs = Math.min(2 * this.retryMs, longestRetryMs)
  }

  private placeOf(id: string, uid: string): Place {
    return `__velk_kept__:${this.name}:${uid}:${id}`
  }

  private at(place: Place) {
    return stored(place, { read: this.options.read })
  }
}
