import type { Clock } from '@/core/clock'
import { Tally } from '../core/tally'

const megabyte = 1024 * 1024
/** Pictures travel as data URLs; who hasn't signed in has nothing long to say. */
const longest = { visitor: 64 * 1024, user: 48 * megabyte }
const mostAMinute = 4 * longest.user

/** Bounds what long requests cost: until they are there as a whole they fill the memory, and reading them takes a while. */
export class Intake {
  private readonly underWay = new Map<object, { uid: number; size: number }>()
  private readonly lately: Tally

  constructor(clock: Clock) {
    this.lately = new Tally(clock, 60_000)
  }

  /** Whether the account may go on with a request of this size, given all that it sends at the time. 0 is a visitor. */
  allows(request: object, uid: number, size: number): boolean {
    if (size <= longest.visitor) return true
    this.underWay.delete(request)
    const others = [...this.underWay.values()].reduce((sum, other) => (other.uid === uid ? sum + other.size : sum), 0)
    const isAllowed = uid > 0 && others + size <= longest.user && this.lately.of(String(uid)) <= mostAMinute
    if (isAllowed) this.underWay.set(request, { uid, size })
    return isAllowed
  }

  /** It has arrived, or never will. */
  end(request: object): void {
    const { uid, size } = this.underWay.get(request) ?? {}
    if (uid) this.lately.add(String(uid), size)
    this.underWay.delete(request)
  }
}
