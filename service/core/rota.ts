/** Who wants something: his address, and one of the accounts behind it. */
export interface Peer {
  address: string
  /** His number; for a visitor, who has none, the request or the connection itself. */
  account: unknown
}

/** Older accounts have smaller numbers. Visitors have none, and what a room wants for itself counts below zero. */
export function ageRank(account: unknown): number {
  return typeof account === 'number' && account > 0 ? account : Infinity
}

/** All who share an address. */
interface Household<T> {
  /** By account, in the order in which they came. */
  members: Map<unknown, T[]>
  turns: number
}

/** So many turns of an address go to its oldest account before one goes to whoever has waited longest. */
const turnsByAge = 3

/**
 * A queue in which everybody has a place: addresses take turns, and so do the accounts behind each. The oldest ones have more
 * of them: a flood comes from new accounts, and those who were there before hardly wait for it.
 */
export class Rota<T> {
  private households = new Map<string, Household<T>>()
  private count = 0

  /** Of all that waits. */
  get size(): number {
    return this.count
  }

  /** What waits for one asker. */
  of({ address, account }: Peer): readonly T[] {
    return this.households.get(address)?.members.get(account) ?? []
  }

  add({ address, account }: Peer, thing: T): void {
    const household = this.households.get(address) ?? { members: new Map<unknown, T[]>(), turns: 0 }
    const things = household.members.get(account) ?? []
    things.push(thing)
    household.members.set(account, things)
    this.households.set(address, household)
    this.count++
  }

  /** From one who may have a turn now. */
  take(isReady: (peer: Peer) => boolean = () => true): T | undefined {
    for (const [address, household] of this.households) {
      const next = nextOf(household, (account) => isReady({ address, account }))
      if (next !== nobody) return this.takeFrom(address, household, next)
    }
    return undefined
  }

  remove({ address, account }: Peer, thing: T): void {
    const household = this.households.get(address)
    const things = household?.members.get(account)
    if (!household || !things?.includes(thing)) return
    things.splice(things.indexOf(thing), 1)
    this.count--
    if (things.length === 0) household.members.delete(account)
    if (household.members.size === 0) this.households.delete(address)
  }

  private takeFrom(address: string, household: Household<T>, account: unknown): T | undefined {
    const { members } = household
    const things = members.get(account) ?? []
    const thing = things.shift()
    household.turns++
    this.count--
    if (this.count === 0) {
      // Emptied piece by piece it would hold on to all that it ever held, until all of the memory is looked through.
      this.households = new Map()
      return thing
    }
    // Whoever has had his turn goes to the end.
    members.delete(account)
    if (things.length > 0) members.set(account, things)
    this.households.delete(address)
    if (members.size > 0) this.households.set(address, household)
    return thing
  }
}

const nobody = Symbol('nobody')

function nextOf<T>({ members, turns }: Household<T>, isReady: (account: unknown) => boolean): unknown {
  const isByAge = turns % (turnsByAge + 1) < turnsByAge
  let next: unknown = nobody
  for (const account of members.keys()) {
    if ((next !== nobody && ageRank(account) >= ageRank(next)) || !isReady(account)) continue
    next = account
    if (!isByAge) break
  }
  return next
}
