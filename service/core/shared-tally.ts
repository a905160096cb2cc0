import { Lately } from './lately'

/** How often all who share an address may do something; `older` counts only accounts that aren't younger than the one that asks. */
export interface SharedLimit {
  older: number
  all: number
}

/** Counts what many do together lately: a flood comes from new accounts, and those who were there before don't notice it. */
export class SharedTally extends Lately<ReadonlyMap<number, number>> {
  /** Counts one more, unless it has been often enough. */
  take(deed: string, account: number, { older, all }: SharedLimit): boolean {
    const counts = [...(this.get(deed) ?? [])]
    const sum = (some: typeof counts): number => some.reduce((total, [, count]) => total + count, 0)
    if (sum(counts) >= all || sum(counts.filter(([other]) => other <= account)) >= older) return false
    const own = counts.find(([other]) => other === account)?.[1] ?? 0
    this.set(deed, new Map([...counts, [account, own + 1]]))
    return true
  }
}
