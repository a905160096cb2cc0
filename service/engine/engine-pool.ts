import { systemClock } from '@/core/clock'
import { Refusal, refuse } from '../core/refusal'
import { Rota, type Peer } from '../core/rota'
import type { Engine, Lines, Search } from './search'

/** The most urgent first. */
export const urgencies = { move: 0, analysis: 1, review: 2, deepening: 3, room: 4 } as const
export type Urgency = keyof typeof urgencies

/** Who wants a search, and how much. */
export interface Claim {
  urgency: Urgency
  /** The user who waits for it. */
  owner: number
  /** Ends it early. */
  signal?: AbortSignal
  /** Goes on later when it has to make way, in place of handing over what it has. */
  persists?: boolean
}

interface Job {
  search: Search
  persists: boolean
  /** What it had when it made way. */
  found: Lines[]
  urgency: number
  owner: Peer
  signal?: AbortSignal
  engine?: Engine
  /** Stopped in favour of a more urgent one. */
  yields: boolean
  crashes: number
  resolve(lines: Lines[] | null): void
  reject(error: unknown): void
}

/** For searches whose answer was to be a push: nobody hears of the failure, and the app asks again. */
export function noteFailure(error: unknown): void {
  if (!(error instanceof Refusal)) console.error('[engine]', error)
}

/** Not worth another search, nor is less than half of a short one. */
const aMoment = 500

/** Takes the time that it had off what is left to a search that goes on later. */
function hasTimeLeft(job: Job, spent: number): boolean {
  const { movetime } = job.search
  if (!job.persists || movetime === undefined || movetime - spent < Math.min(aMoment, movetime / 2)) return false
  job.search = { ...job.search, movetime: movetime - spent }
  return true
}

function deeper(one: Lines[], other: Lines[]): Lines[] {
  const depth = (lists: Lines[]): number => lists.at(-1)?.[0]?.depth ?? 0
  return depth(one) > depth(other) ? one : other
}

const mostCrashes = 2
const mostWaiting = 50

/** How often an engine may fail before the spare one takes over. */
const mostFailures = 3

interface PoolOptions {
  /** Opens another kind when the first has failed too often. */
  spare?: () => Engine
  /** Where an owner is: addresses have their turns, however many want something behind one. */
  addressOf?(owner: number): string
}

/** Shares a few engines among everybody. They are opened when they are needed, and stay. */
export class EnginePool {
  private open: () => Engine
  private spare?: () => Engine
  private readonly addressOf: (owner: number) => string
  private readonly patience: number
  private failures = 0
  private readonly size: number
  private readonly engines = new Set<Engine>()
  private opening = 0
  private isOpeningMore = false
  private readonly idle: Engine[] = []
  private readonly running = new Set<Job>()
  /** By urgency. */
  private readonly waiting = Object.values(urgencies).map(() => new Rota<Job>())

  constructor(open: () => Engine, size: number, { spare, addressOf = () => '' }: PoolOptions = {}) {
    this.open = open
    this.size = size
    this.spare = spare
    this.addressOf = addressOf
    // Nobody's search is lost to the engines that are about to be replaced.
    this.patience = mostCrashes + (spare ? mostFailures : 0)
  }

  /** Null when the signal ended it. An urgent search takes the place of a less urgent one, which then hands over what it has. */
  async run(search: Search, { urgency, owner, signal, persists = false }: Claim): Promise<Lines[] | null> {
    if (signal?.aborted) return null
    const peer = { address: this.addressOf(owner), account: owner }
    if (this.waiting.reduce((sum, rota) => sum + rota.of(peer).length, 0) >= mostWaiting) throw refuse('请求过于频繁，请稍后再试')
    let drop = (): void => {}
    const end = new Promise<Lines[] | null>((resolve, reject) => {
      const job: Job = { search, persists, found: [], urgency: urgencies[urgency], owner: peer, signal, yields: false, crashes: 0, resolve, reject }
      drop = () => this.drop(job)
      signal?.addEventListener('abort', drop)
      this.wait(job)
      this.assign()
    })
    return end.finally(() => signal?.removeEventListener('abort', drop))
  }

  /** Opens engines before somebody waits for them. */
  prepare(count: number): void {
    while (this.engines.size < Math.min(count, this.size)) this.openAnother()
  }

  close(): void {
    for (const engine of this.engines) engine.close()
    this.engines.clear()
    while (this.next());
  }

  private get demand(): number {
    return this.waiting.reduce((sum, { size }) => sum + size, 0)
  }

  private wait(job: Job): void {
    this.waiting[job.urgency]?.add(job.owner, job)
  }

  private assign(): void {
    while (this.idle.length > 0) {
      const job = this.next()
      const engine = job && this.idle.shift()
      if (!engine) break
      void this.work(job, engine)
    }
    void this.openMore()
    const comingFree = [...this.running].filter((job) => job.yields).length
    for (const urgency of this.waiting.flatMap(({ size }, one) => Array<number>(size).fill(one)).slice(comingFree)) {
      const [least] = [...this.running].filter((other) => !other.yields).sort((a, b) => b.urgency - a.urgency)
      if (!least || least.urgency <= urgency) break
      least.yields = true
      least.engine?.stop()
    }
  }

  /** The most urgent first; among equals those for whom no engine is at work. */
  private next(): Job | undefined {
    const busy = new Set([...this.running].map(({ owner }) => owner.account))
    for (const rota of this.waiting) {
      const job = rota.take(({ account }) => !busy.has(account)) ?? rota.take()
      if (job) return job
    }
    return undefined
  }

  /** Nobody waits for a certain one: an engine that is at work may well be free before a new one is open. */
  private async openMore(): Promise<void> {
    if (this.isOpeningMore) return
    this.isOpeningMore = true
    try {
      while (this.opening < this.demand && this.engines.size < this.size) {
        this.openAnother()
        // To start a program holds everybody up for a moment.
        await new Promise((resolve) => setImmediate(resolve))
      }
    } finally {
      this.isOpeningMore = false
    }
  }

  private openAnother(): void {
    const engine = this.open()
    this.engines.add(engine)
    this.opening += 1
    engine.ready.then(
      () => {
        this.opening -= 1
        this.idle.push(engine)
        this.assign()
      },
      (error: unknown) => {
        this.opening -= 1
        engine.close()
        if (!this.engines.delete(engine)) return
        if (this.spare) {
          this.noteFailedEngine(error)
          this.assign()
        } else if (this.engines.size === 0) for (let job = this.next(); job; job = this.next()) job.reject(error)
      },
    )
  }

  private async work(job: Job, engine: Engine): Promise<void> {
    this.running.add(job)
    job.engine = engine
    job.yields = false
    const begun = systemClock.now()
    try {
      const lines = await engine.search(job.search)
      this.idle.push(engine)
      job.found = deeper(job.found, lines)
      if (job.signal?.aborted) job.resolve(null)
      else if (job.yields && (job.found.length === 0 || hasTimeLeft(job, systemClock.now() - begun))) this.wait(job)
      else job.resolve(job.found)
    } catch (error) {
      engine.close()
      // After `close` nobody waits any more.
      if (!this.engines.delete(engine)) return
      this.noteFailedEngine(error)
      job.crashes += 1
      if (job.crashes < this.patience) this.wait(job)
      else job.reject(error)
    } finally {
      this.running.delete(job)
    }
    this.assign()
  }

  private noteFailedEngine(error: unknown): void {
    this.failures += 1
    if (!this.spare || this.failures < mostFailures) return
    console.warn('[engine] failed too often, the embedded one takes over:', error instanceof Error ? error.message : error)
    this.open = this.spare
    this.spare = undefined
    for (const engine of this.idle.splice(0)) {
      engine.close()
      this.engines.delete(engine)
    }
  }

  private drop(job: Job): void {
    if (this.running.has(job)) return job.engine?.stop()
    this.waiting[job.urgency]?.remove(job.owner, job)
    job.resolve(null)
  }
}
