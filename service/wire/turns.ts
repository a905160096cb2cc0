import { systemClock } from '@/core/clock'
import { Rota, type Peer } from '../core/rota'

/** An honest app never has so many requests waiting, nor longer ones. */
const mostWaiting = 100
const mostKept = 1024 * 1024
/** Of those whose memory `Intake` counts: a line that has one under way sends no other. */
const mostLong = 12
/** Longer ones take a while to answer. */
const short = 16 * 1024
/** Beyond this the memory that a request needs is counted by `Intake`. */
export const visitorsLongest = 64 * 1024
/** Pictures travel as data URLs: a feedback brings three of 2 MB. */
export const usersLongest = 9 * 1024 * 1024
/** However many short ones come, a long one has its turn after so many milliseconds. */
const longWaits = 250
/** After a long one the process rests for so many times as long: most short ones find it free. */
const restsFor = 1
/** An address that has held nobody up for so many milliseconds needn't wait for that. */
const restedAfter = 1000

/** Whoever holds everybody up for so many milliseconds twice within a second counts as long for a while. Once is bad luck. */
const slow = { took: 25, for: 1000 }
const mostSlow = 10_000

interface Work {
  /** Ends when it is answered. */
  run(): Promise<unknown> | void
  /** What it keeps in memory until then. */
  size: number
}

interface Waiting extends Work {
  asker: Peer
  isLong: boolean
}

function nameOf({ address, account }: Peer): unknown {
  return typeof account === 'number' ? account : address
}

/**
 * Everybody's requests are answered one after the other, the short ones first, and new ones are read in between: nobody waits
 * longer because somebody else sends many.
 */
export class Turns {
  private readonly short = new Rota<Waiting>()
  private readonly long = new Rota<Waiting>()
  /** By account, of visitors by address: each time adds a while to this moment. */
  private readonly slowOnes = new Map<unknown, number>()
  private isServing = false
  /** Since when the long ones wait for the next turn. */
  private longSince = 0
  /** When the next of them may begin. */
  private longFrom = 0
  /** Whose long ones have held everybody up lately, and when, the latest last. */
  private readonly lastLong = new Map<string, number>()
  private isResting = false

  /** At once, unless others are there; false: too much of the asker's waits. */
  take(asker: Peer, work: Work): boolean {
    const isSlow = (this.slowOnes.get(nameOf(asker)) ?? 0) - performance.now() > slow.for
    // Mostly nobody is there: then it needs no place in a queue.
    if (!this.isServing && this.long.size === 0 && work.size <= short && !isSlow) {
      void this.serve({ ...work, asker, isLong: false })
      return true
    }
    // Nobody overtakes himself.
    const before = this.long.of(asker)
    const isLong = work.size > short || isSlow || before.length > 0
    const others = this.short.of(asker)
    if (before.length + others.length > 0 && !hasRoom([...before, ...others], work)) return false
    if (isLong && this.long.size === 0) this.longSince = performance.now()
    const rota = isLong ? this.long : this.short
    rota.add(asker, { ...work, asker, isLong })
    if (!this.isServing) void this.serve()
    return true
  }

  private async serve(first = this.next()): Promise<void> {
    this.isServing = true
    for (let work = first; work; work = this.next()) {
      const begun = performance.now()
      // What waits for an engine ends later, and holds nobody up.
      let holds = true
      try {
        void work.run()?.then(() => holds && this.noteTime(work.asker, performance.now() - begun))
      } catch (error) {
        // Everybody else still waits.
        console.error(error)
      }
      await othersRead()
      holds = false
      if (work.isLong) this.noteLong(work.asker.address, begun)
    }
    this.isServing = false
    if (this.long.size > 0) this.rest()
  }

  private noteLong(address: string, begun: number): void {
    const now = performance.now()
    this.longSince = now
    this.longFrom = Math.max(this.longFrom, now + restsFor * (now - begun))
    if (now - begun >= slow.took) {
      this.lastLong.delete(address)
      this.lastLong.set(address, now)
    }
    for (const [other, at] of this.lastLong) {
      if (now - at < restedAfter) break
      this.lastLong.delete(other)
    }
  }

  private rest(): void {
    if (this.isResting) return
    this.isResting = true
    systemClock.after(Math.ceil(this.longFrom - performance.now()), () => {
      this.isResting = false
      if (!this.isServing) void this.serve()
    })
  }

  private noteTime(asker: Peer, took: number): void {
    if (took < slow.took) return
    if (this.slowOnes.size >= mostSlow) this.slowOnes.clear()
    const now = performance.now()
    const before = Math.min(now + slow.for, Math.max(now, this.slowOnes.get(nameOf(asker)) ?? 0))
    this.slowOnes.set(nameOf(asker), before + slow.for)
  }

  private next(): Waiting | undefined {
    const now = performance.now()
    if (now < this.longFrom) return this.short.take() ?? this.long.take(({ address }) => !this.lastLong.has(address))
    return (now - this.longSince > longWaits ? this.long.take() : undefined) ?? this.short.take() ?? this.long.take()
  }
}

/** Beside what waits for the same asker. */
function hasRoom(waiting: readonly Work[], work: Work): boolean {
  const kept = [...waiting, work].reduce((sum, { size }) => sum + (size > visitorsLongest ? 0 : size), 0)
  return waiting.length < mostWaiting && kept <= mostKept && waiting.filter(({ size }) => size > visitorsLongest).length < mostLong
}

/** The first of these comes before the process reads on, the second one after it. */
function othersRead(): Promise<void> {
  return new Promise((resolve) => setImmediate(() => setImmediate(resolve)))
}
