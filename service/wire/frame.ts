import { isPlainObject, type PlainObject } from '@/core/json'
import { isTangled } from './tangle'

/** What a request carried, before it is known which one it is. */
export type Body = Readonly<PlainObject>

export interface Frame {
  id: number
  route: string
  /** JSON. */
  text: string
}

/** Undoes the app's request frame: four characters of id, one of the route's length, the route, the body as JSON. */
export function readFrame(text: unknown): Frame | null {
  if (typeof text !== 'string' || text.length < 5) return null
  const [a, b, c, d, length] = [text.charCodeAt(0), text.charCodeAt(1), text.charCodeAt(2), text.charCodeAt(3), text.charCodeAt(4)]
  const start = 5 + length
  if (Math.max(a, b, c, d, length) > 255 || text.length < start) return null
  return { id: a * 2 ** 24 + b * 2 ** 16 + c * 2 ** 8 + d, route: text.slice(5, start), text: text.slice(start) }
}

/** null when it can't be read. */
export function readBody(text: string): Body | null {
  if (isTangled(text, '[{,')) return null
  try {
    const value: unknown = JSON.parse(text || '{}')
    return isPlainObject(value) ? value : null
  } catch {
    return null
  }
}
