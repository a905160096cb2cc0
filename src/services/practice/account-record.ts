import { isPlainObject, parseJsonText, type PlainObject } from '@/core/json'
import { currentUid, stored } from '@/utils/stored'

type Name = '__velk_endgameProgress__' | '__velk_endingCatalogProgress__'

export interface AccountRecord<T> {
  /** What the current user has, or of nobody signed in the last one; the default when it is another account's. */
  read(): T
  write(value: T): void
}

interface Kept<T> {
  value: T
  /** "" when nobody was signed in. */
  uid: string
  exists: boolean
}

/**
 * What an account has reached here, also what the service doesn't know yet: it stays when another account uses the phone.
 * The plain key holds the record of whoever wrote last, others move to keys of their own.
 */
export function accountRecord<T extends object>(name: Name, read: (fields: PlainObject) => T): AccountRecord<T> {
  const form = {
    read(text: unknown): Kept<T> {
      const fields = parseJsonText(text)
      return isPlainObject(fields)
        ? { value: read(fields), uid: String(fields.uid ?? ''), exists: true }
        : { value: read({}), uid: '', exists: false }
    },
    write: ({ value, uid }: Kept<T>) => JSON.stringify({ ...value, uid: uid || null, ts: Date.now() }),
  }
  const last = stored(name, form)
  const own = (uid: string) => stored(`${name}:${uid}`, form)
  return {
    read() {
      const kept = last.read()
      const uid = currentUid()
      if (!uid || uid === kept.uid) return kept.value
      const moved = own(uid).read()
      return moved.exists || kept.uid ? moved.value : kept.value
    },
    write(value) {
      const kept = last.read()
      const uid = currentUid()
      if (kept.uid && kept.uid !== uid) own(kept.uid).write(kept)
      last.write({ value, uid, exists: true })
      if (uid) own(uid).remove()
    },
  }
}
