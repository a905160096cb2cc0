import { statfsSync } from 'node:fs'
import type { Clock } from '@/core/clock'
import { refuse } from './refusal'
import type { Peer } from './rota'
import { Tally } from './tally'

/** So much stays free for what has to be kept: games, orders, settings. */
const reserve = 1e9
/** Of what is free beyond that, for each day. */
const shares = { address: 1 / 10, account: 1 / 100 }
/** When others behind his address have taken all, this is left for the first who came that day, half of it for the second, and so on. */
const ownShare = 1 / 50
const day = 86_400_000
const looksEvery = 1000

function freeIn(folder: string): number {
  const { bavail, blocks, bsize } = statfsSync(folder)
  // One without bounds has no blocks.
  return blocks > 0 ? bavail * bsize : Infinity
}

/** The room for what people would like to keep: nobody takes it all. */
export class Disk {
  private readonly clock: Clock
  private readonly free: () => number
  private readonly today: Tally
  private spare = 0
  private seen = -Infinity

  constructor(clock: Clock, folder: string, free = () => freeIn(folder)) {
    this.clock = clock
    this.free = free
    this.today = new Tally(clock, day)
  }

  /** Only what has to be kept may be written. */
  get isLow(): boolean {
    return this.look() <= 0
  }

  /** Counts what somebody wants to keep, or refuses it. */
  claim({ address, account }: Peer, size: number): void {
    if (this.isLow) throw refuse('服务器存储空间不足，请稍后再试')
    const [everybody, own] = [`address ${address}`, `account ${String(account)}`]
    const [all, mine] = [this.today.of(everybody) + size, this.today.of(own) + size]
    const mostOwn = (ownShare * this.spare) / this.placeOf(address, own)
    if ((all > shares.address * this.spare && mine > mostOwn) || mine > shares.account * this.spare) throw refuse('今天保存的内容过多，请明天再试')
    for (const name of [everybody, own]) this.today.add(name, size)
  }

  /** 1 for the first who came that day, 2 for the second. */
  private placeOf(address: string, own: string): number {
    const [place, people] = [`place of ${own} at ${address}`, `people at ${address}`]
    if (this.today.of(place) === 0) {
      this.today.add(people)
      this.today.add(place, this.today.of(people))
    }
    return this.today.of(place)
  }

  private look(): number {
    const now = this.clock.now()
    if (now - this.seen >= looksEvery) {
      this.seen = now
      this.spare = this.free() - reserve
    }
    return this.spare
  }
}
