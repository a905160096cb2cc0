/** Who wants something: his address, and one of the accounts behind it. */
export interface Peer {
  address: string
  /** His number; for a visitor, who has none, the request or the connection itself. */
  account: unknown
}

/** A queue in which everybody has a place: addresses take turns, and so do the accounts behind each. */
export class Rota<T> {
  private readonly addresses = new Map<string, Map<unknown, T[]>>()

  get isEmpty(): boolean {
    return this.addresses.size === 0
  }

  /** What waits for one asker. */
  of({ address, account }: Peer): readonly T[] {
    return this.addresses.get(address)?.get(account) ?? []
  }

  add({ address, account }: Peer, thing: T): void {
    const accounts = this.addresses.get(address) ?? new Map<unknown, T[]>()
    const things = accounts.get(account) ?? []
    things.push(thing)
    this.addresses.set(address, accounts.set(account, things))
  }

  take(): T | undefined {
    for (const [address, accounts] of this.addresses) {
      for (const [account, things] of accounts) {
        const thing = things.shift()
        // Whoever has had his turn goes to the end.
        accounts.delete(account)
        if (things.length > 0) accounts.set(account, things)
        this.addresses.delete(address)
        if (accounts.size > 0) this.addresses.set(address, accounts)
        return thing
      }
    }
    return undefined
  }
}
