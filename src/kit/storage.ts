import { phone } from './phone'

const jsonMark = '@json:'

type Store = Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'key' | 'length'>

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

/** What a full or blocked device refused, for as long as the app runs. */
const unkept = new MemoryStore()

/** Lasts until the tab is closed, reloads included. */
export const session: Storage | null = inBrowser ? allowed(() => sessionStorage) : null

/** `undefined` when missing or unreadable. */
export function readItem(key: string): unknown {
  try {
    const text = unkept.getItem(key) ?? store?.getItem(key) ?? undefined
    return text?.startsWith(jsonMark) ? (JSON.parse(text.slice(jsonMark.length)) as unknown) : text
  } catch {
    return undefined
  }
}

/** Texts are stored as they are, so that a switch can be set by hand. False: it can't be written. */
export function writeItem(key: string, value: unknown): boolean {
  const text = toText(value)
  if (text === null) return false
  if (keep(key, text)) unkept.removeItem(key)
  else unkept.setItem(key, text)
  return true
}

function keep(key: string, text: string): boolean {
  try {
    store?.setItem(key, text)
    phone?.keepItem(key, text)
    return store !== null
  } catch {
    return false
  }
}

function toText(value: unknown): string | null {
  if (typeof value === 'string' && !value.startsWith(jsonMark)) return value
  const json = allowed(() => JSON.stringify(value))
  return json ? jsonMark + json : null
}

/** Whether it is still there when the app starts again. */
export function isKept(key: string): boolean {
  return unkept.getItem(key) === null
}

export function removeItem(key: string): void {
  unkept.removeItem(key)
  allowed(() => store?.removeItem(key))
  phone?.keepItem(key, null)
}

export function itemKeys(): string[] {
  return [...new Set([...keysOf(store), ...keysOf(unkept)])]
}

function keysOf(place: Store | null): string[] {
  return Array.from({ length: place?.length ?? 0 }, (_, index) => place?.key(index) ?? '')
}

/** In KB; a browser keeps two bytes for each character. */
export function storageSize(): number {
  const characters = keysOf(store).reduce((sum, key) => sum + key.length + (store?.getItem(key)?.length ?? 0), 0)
  return (characters * 2) / 1024
}
