const jsonMark = '@json:'

type Store = Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'key' | 'length'>

/** Stands in where there is no browser. */
class MemoryStore implements Store {
  private readonly items = new Map<string, string>()

  get length(): number {
    return this.items.size
  }

  key(index: number): string | null {
    return [...this.items.keys()][index] ?? null
  }

  getItem(key: string): string | null {
    return this.items.get(key) ?? null
  }

  setItem(key: string, text: string): void {
    this.items.set(key, text)
  }

  removeItem(key: string): void {
    this.items.delete(key)
  }
}

/** A browser that blocks storage throws at the first touch. */
function allowed<T>(find: () => T): T | null {
  try {
    return find()
  } catch {
    return null
  }
}

const inBrowser = typeof document !== 'undefined'
const store: Store | null = inBrowser ? allowed(() => localStorage) : new MemoryStore()

/** Lasts until the tab is closed, reloads included. */
export const session: Storage | null = inBrowser ? allowed(() => sessionStorage) : null

/** `undefined` when missing or unreadable. */
export function readItem(key: string): unknown {
  try {
    const text = store?.getItem(key) ?? undefined
    return text?.startsWith(jsonMark) ? (JSON.parse(text.slice(jsonMark.length)) as unknown) : text
  } catch {
    return undefined
  }
}

/** Texts are stored as they are, so that a switch can be set by hand. False: not stored. */
export function writeItem(key: string, value: unknown): boolean {
  try {
    const json = typeof value === 'string' && !value.startsWith(jsonMark) ? null : JSON.stringify(value)
    if (!store || json === undefined) return false
    store.setItem(key, json === null ? String(value) : jsonMark + json)
    return true
  } catch {
    return false
  }
}

export function removeItem(key: string): boolean {
  try {
    store?.removeItem(key)
    return store !== null
  } catch {
    return false
  }
}

export function itemKeys(): string[] {
  return Array.from({ length: store?.length ?? 0 }, (_, index) => store?.key(index) ?? '')
}

/** In KB; a browser keeps two bytes for each character. */
export function storageSize(): number {
  const characters = itemKeys().reduce((sum, key) => sum + key.length + (store?.getItem(key)?.length ?? 0), 0)
  return (characters * 2) / 1024
}
