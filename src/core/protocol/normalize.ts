/*
 * Peels JSON texts, acknowledgement pairs and gates off an answer, layer by layer, until a record
 * with an errno is found. normalizeResult and fromGate call each other with a depth that grows by
 * one per layer. What can't be read becomes a failure record with localFailureErrno and a message
 * that names the reason.
 */
import { isPlainObject, parseJsonText, type PlainObject } from '../json'
import { localFailureErrno } from './errno'
import type { ResultRecord } from './result'

declare const console: { warn(text: string): void }

const deepest = 8

/** Makes a result record of whatever the server or a lower layer hands back; never throws. */
export function normalizeResult(value: unknown, depth = 0): ResultRecord {
  if (depth > deepest) return failure('normalize depth exceeded', value)
  if (value === null || value === undefined) return failure('empty response', null)
  if (typeof value === 'number' || typeof value === 'boolean') return failure(`unexpected ack type: ${typeof value}`, value)
  if (typeof value === 'string') {
    const parsed = parseJsonText(value)
    // Getting the same value back means that the text wasn't JSON.
    return parsed === value ? failure('non-json string ack', value) : normalizeResult(parsed, depth + 1)
  }
  if (Array.isArray(value)) {
    return value.length >= 2 ? normalizeResult(parseJsonText(value[1]), depth + 1) : unrecognized(value)
  }
  if (!isPlainObject(value)) return unrecognized(value)
  if (Object.keys(value).length === 0) return { errno: 0, message: '', data: null }
  // Must stand before the check for code: a record may carry both, and would otherwise be opened
  // as a gate.
  if (isResult(value)) return value
  if ('code' in value) return fromGate(value, depth)
  const inner = value.data
  if (isPlainObject(inner) && 'errno' in inner) {
    // Without data of its own the inner record is handed on whole: { data: { errno: '5' } } gives
    // errno 5 and data { errno: '5' }.
    return { errno: Number(inner.errno), message: String(inner.message ?? ''), data: 'data' in inner ? inner.data : inner }
  }
  return unrecognized(value)
}

function isResult(value: PlainObject): value is PlainObject & ResultRecord {
  return 'errno' in value
}

function fromGate(value: PlainObject, depth: number): ResultRecord {
  // Only null and undefined pass to the next field; 0 or false counts as content and ends as an
  // unexpected type.
  const content = value.body ?? value.data ?? value.msg ?? value.result
  if (content !== null && content !== undefined) return normalizeResult(parseJsonText(content), depth + 1)
  const code = Number(value.code)
  return failure(code === 200 || code === 0 ? 'ack ok but missing body' : `gate code ${String(value.code)}`, value)
}

function unrecognized(value: unknown): ResultRecord {
  try {
    console.warn(`[normalizeResult] invalid response - unrecognized ack: ${JSON.stringify(value)}`)
  } catch {
    // A value that can't be written as JSON still gets its answer.
  }
  return failure('invalid response', value)
}

function failure(message: string, data: unknown): ResultRecord {
  return { errno: localFailureErrno, message, data }
}
