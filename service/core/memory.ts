import type { Store } from './store'

const most = 20_000

/** What the database says, for what is read far more often than it changes. Whoever writes it there writes it here too. */
export class Memory<Key, Value> {
  private readonly known = new Map<Key, { value: Value }>()

  constructor(store: Pick<Store, 'onTakenBack'>) {
    store.onTakenBack(() => this.known.clear())
  }

  /** Nobody changes what he gets: others get the same. */
  get(key: Key, read: () => Value): Value {
    const known = this.known.get(key)
    if (known) return known.value
    const value = read()
    this.set(key, value)
    return value
  }

  set(key: Key, value: Value): void {
    if (this.known.size >= most) this.known.clear()
    this.known.set(key, { value })
  }

  forget(key: Key): void {
    this.known.delete(key)
  }

  clear(): void {
    this.known.clear()
  }
}
