export type PlainObject = Record<string, unknown>

export function isPlainObject(value: unknown): value is PlainObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The fields that `T` names, none of them checked: each may be missing or hold whatever was sent. Without a type every name will do. */
export type FieldsOf<T> = unknown extends T ? PlainObject : { readonly [K in KeyOf<T>]?: unknown }
type KeyOf<T> = T extends object ? keyof T : never

/** For reading fields of what came from outside: whatever is no object has none. */
export function record<T = unknown>(value: unknown): FieldsOf<T> {
  return isPlainObject(value) ? value : {}
}

/** The same for the rows of a list: whatever is no list has none. */
export function records<Row = unknown>(value: unknown): FieldsOf<Row>[] {
  return Array.isArray(value) ? value.map((row) => record<Row>(row)) : []
}

/** The member of a closed set that a value from outside names. */
export function memberOf<Member extends string | number>(set: readonly Member[], value: unknown): Member | undefined {
  return set.find((member) => member === value)
}

/** Whether a text from outside names an entry of the table. */
export function isKeyOf<Table extends object>(table: Table, key: unknown): key is keyof Table & string {
  return typeof key === 'string' && Object.hasOwn(table, key)
}

/** "" for what is missing. */
export function textOf(value: unknown): string {
  return String(value ?? '')
}

/** 0 for whatever is no number. */
export function numberOf(value: unknown): number {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

/** 0 for whatever is no positive number. */
export function positive(value: unknown): number {
  return Math.max(0, numberOf(value))
}

/** Parses texts that look like a JSON object or list; everything else comes back as it is. */
export function parseJsonText(value: unknown): unknown {
  if (typeof value !== 'string') return value
  const text = value.trim()
  const looksLikeJson = (text.startsWith('{') && text.endsWith('}')) || (text.startsWith('[') && text.endsWith(']'))
  if (!looksLikeJson) return value
  try {
    return JSON.parse(text) as unknown
  } catch {
    return value
  }
}

/** Turns a value that is written exactly as a number would be into that number. */
function coerceNumeric(value: unknown): unknown {
  if (value === null || value === undefined || (typeof value === 'number' && Number.isFinite(value))) return value
  if (typeof value === 'symbol' || typeof value === 'bigint') return value
  const number = Number(value)
  return Number.isFinite(number) && String(number) === String(value).trim() ? number : value
}

/** The key of the pending-request table that a reply's id stands for, or null. */
export function matchPendingId(table: ReadonlyMap<number, unknown>, id: unknown): number | null {
  const candidates = [coerceNumeric(id), typeof id === 'string' ? coerceNumeric(id.trim()) : id]
  for (const candidate of candidates) {
    if (typeof candidate === 'number' && table.has(candidate)) return candidate
  }
  return null
}
