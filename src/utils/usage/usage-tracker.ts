/*
 * Sends usage events through the given request function and keeps those that fail in a stored
 * queue. A new event is tried at once: if it gets through, the waiting ones follow, otherwise it
 * joins the end of the queue. The queue is read from storage on first use and then lives in
 * memory, so changes have to be saved back.
 */
import { isPlainObject, type PlainObject } from '@/core/json'
import type { HttpOptions } from '@/kit/http'
import { stored } from '@/utils/stored'
import type * as usageEvents from './usage-events'

export type UsageEvent = (typeof usageEvents)[keyof typeof usageEvents]
export type UsageFields = Readonly<Record<string, string | number | boolean | null | undefined>>

/**
 * The source is fixed when the event is tracked; a later change of the base fields doesn't touch
 * waiting entries.
 */
interface QueueEntry {
  body: PlainObject
  source: string
}

interface UsageTrackerOptions {
  /** "" turns it off. */
  url: string
  now(): number
  request(url: string, options: HttpOptions): Promise<unknown>
}

const longestQueue = 200
const longestValue = 2000
const timeout = 10_000

const storedQueue = stored('__velk_track_queue', {
  read: (value): QueueEntry[] => (Array.isArray(value) ? value.flatMap(toEntry) : []),
})

/**
 * Gives a list of one or none, so that flatMap drops broken items and keeps the rest.
 */
function toEntry(value: unknown): QueueEntry[] {
  return isPlainObject(value) && isPlainObject(value.body) ? [{ body: value.body, source: String(value.source ?? '') }] : []
}

/** Reports what happens on the device. What can't be sent waits, across runs too; nothing here ever fails. */
export class UsageTracker {
  private readonly options: UsageTrackerOptions
  private readonly url: string
  private base: Readonly<Record<string, string>> = {}
  /**
   * Null means not read yet, an empty list means nothing waits.
   */
  private loaded: QueueEntry[] | null = null
  /**
   * Keeps two overlapping flushes from sending the same head twice.
   */
  private flushing = false

  constructor(options: UsageTrackerOptions) {
    this.options = options
    this.url = options.url.trim()
  }

  /** Sent with every event; an empty value takes a field away. */
  setBaseFields(fields: UsageFields): void {
    // Empty texts go here, null and undefined go in texts, so each of them removes a base field.
    const given = Object.entries({ ...this.base, ...fields }).filter(([, value]) => value !== '')
    this.base = texts(Object.fromEntries(given))
  }

  async track(event: UsageEvent, fields: UsageFields = {}): Promise<void> {
    if (!this.url) return
    // Later spreads win: a field replaces the base field of the same name, and null leaves it out
    // of this event.
    const body = { event, ts: this.options.now(), ...texts({ ...this.base, ...fields }) }
    const entry = { body, source: `velk-${this.base.rt ?? 'unknown'}` }
    if (await this.upload(entry)) return this.flush()
    this.queue.push(entry)
    // 201 entries lose the oldest one; with 200 or fewer the count is zero or negative and splice
    // removes nothing.
    this.queue.splice(0, this.queue.length - longestQueue)
    this.save()
  }

  /** Sends what waits, in its order, until something can't be delivered. */
  async flush(): Promise<void> {
    if (this.flushing || this.queue.length === 0) return
    this.flushing = true
    for (let head = this.queue[0]; head && (await this.upload(head)); head = this.queue[0]) {
      // A full queue may have dropped it meanwhile.
      if (this.queue[0] === head) this.queue.shift()
    }
    this.flushing = false
    this.save()
  }

  /** True once the service has answered, whatever it says. */
  private async upload({ body, source }: QueueEntry): Promise<boolean> {
    // Without an address an entry counts as delivered, so a flush empties the queue.
    if (!this.url) return true
    const headers = { 'Content-Type': 'application/json' }
    try {
      if (isLogStore(this.url)) {
        // Here ts becomes text as well, 5 turning into '5'; the plain form keeps it a number.
        const text = JSON.stringify({ __logs__: [texts(body)], __source__: source })
        const size = { 'x-log-apiversion': '0.6.0', 'x-log-bodyrawsize': String(utf8ByteLength(text)) }
        await this.options.request(this.url, { method: 'POST', headers: { ...headers, ...size }, body: text, timeout })
      } else {
        await this.options.request(this.url, { method: 'POST', headers, body: JSON.stringify(body), timeout })
      }
      return true
    } catch {
      return false
    }
  }

  private get queue(): QueueEntry[] {
    this.loaded ??= storedQueue.read()
    return this.loaded
  }

  private save(): void {
    if (this.queue.length > 0) storedQueue.write(this.queue)
    else storedQueue.remove()
  }
}

/** The web tracking of a log store wants its own form. */
function isLogStore(url: string): boolean {
  return url.includes('/logstores/') && /\/track(\?|$)/.test(url)
}

/**
 * The length of the string would be too small for text beyond ASCII.
 */
function utf8ByteLength(text: string): number {
  return new TextEncoder().encode(text).length
}

/**
 * 0 and false stay, as '0' and 'false'; longer texts are cut to longestValue UTF-16 units.
 */
function texts(fields: Readonly<Record<string, unknown>>): Record<string, string> {
  const given = Object.entries(fields).filter(([, value]) => value !== null && value !== undefined)
  return Object.fromEntries(given.map(([name, value]) => [name, String(value).slice(0, longestValue)]))
}
