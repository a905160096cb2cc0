import { isKeyOf, memberOf, type FieldsOf } from '@/core/json'
import type { PageQuery } from '@/core/protocol/page-query'
import { badRequest } from '../core/refusal'
import type { Page } from '../core/store'

/**
 * What a request carried: the fields that the protocol gives it, none of them checked. Each is there, if only as undefined:
 * what reads a field takes no request without one.
 */
export type Asked<Req> = Required<FieldsOf<Req>>

/** Reads a whole number written as number or digits. */
export function whole(value: unknown, { min = 0, max = Number.MAX_SAFE_INTEGER, or }: { min?: number; max?: number; or?: number } = {}): number {
  const missing = value === undefined || value === null || value === ''
  if (missing && or !== undefined) return or
  const number = typeof value === 'number' ? value : typeof value === 'string' && /^\s*-?\d{1,16}\s*$/.test(value) ? Number(value) : NaN
  if (!Number.isSafeInteger(number) || number < min || number > max) throw badRequest()
  return number
}

export function uid(value: unknown): number {
  return whole(value, { min: 1 })
}

/** Trims; a missing text is "". */
export function text(value: unknown, longest: number): string {
  if (value === undefined || value === null) return ''
  if (typeof value !== 'string' && typeof value !== 'number') throw badRequest()
  const read = String(value).trim()
  if (read.length > longest) throw badRequest('内容过长')
  return read
}

export function needed(value: unknown, longest: number): string {
  const read = text(value, longest)
  if (!read) throw badRequest()
  return read
}

export function flag(value: unknown): 0 | 1 {
  return whole(value, { max: 1 }) === 1 ? 1 : 0
}

/** It may come as a text. */
export function truth(value: unknown): boolean {
  return value === true || value === 'true' || value === 1
}

export function oneOf<T extends string | number>(value: unknown, known: readonly T[]): T {
  const found = memberOf(known, value)
  if (found === undefined) throw badRequest()
  return found
}

/** What a table over a closed set has for the member that was sent. */
export function entryOf<Table extends object>(table: Table, key: unknown): Table[keyof Table & string] {
  if (!isKeyOf(table, key)) throw badRequest()
  return table[key]
}

/** The same for a set of numbers, which may come as texts. */
export function codeOf<T extends number>(value: unknown, codes: Readonly<Record<string, T>>, or?: T): T {
  return oneOf(whole(value, { min: Number.MIN_SAFE_INTEGER, or }), Object.values(codes))
}

const mostAtOnce = 1000

/** One value, or a list of them. */
export function list(value: unknown): readonly unknown[] {
  const values: readonly unknown[] = Array.isArray(value) ? value : [value]
  if (values.length > mostAtOnce) throw badRequest('一次选择过多')
  return values
}

export function ids(value: unknown): number[] {
  return list(value).map(uid)
}

/** The rows of a page. */
export function page(body: Asked<PageQuery>, size: number): Page {
  const limit = whole(body.psize, { min: 1, max: 100, or: size })
  return { limit, offset: (whole(body.page, { min: 1, max: 1_000_000, or: 1 }) - 1) * limit }
}
