import { isPlainObject, record, type PlainObject } from '@/core/json'
import { numberOr } from '../value'

/** The master library answers a bare list, every other source a record. */
export type AnalysisReply = unknown[] | PlainObject

export type AnalysisSource = 'master' | 'opening' | 'ending' | 'engine'

/** Takes the payload out of its envelopes; null for an error or anything unreadable. */
export function unwrapAnalysisReply(reply: unknown): AnalysisReply | null {
  let value = reply
  for (let depth = 0; depth < 4; depth += 1) {
    if (Array.isArray(value)) return value
    if (!isPlainObject(value)) return null
    if (Number(value.errno ?? 0) !== 0) return null
    if ('result' in value || 'type' in value) return value
    value = value.data
  }
  return null
}

export function analysisReplySource(reply: AnalysisReply): AnalysisSource {
  if (Array.isArray(reply)) return 'master'
  const type = numberOr(reply.type, null)
  if (type === 0) return 'opening'
  return type === 2 ? 'ending' : 'engine'
}

/** The parameters of the request, which the server echoes. */
export function replyParams(reply: AnalysisReply | null | undefined): PlainObject {
  return record(record(reply).params)
}

function echoedRequestId(reply: AnalysisReply | null | undefined): string {
  return String(replyParams(reply).reqId ?? '')
}

export function isReplyForInstance(reply: AnalysisReply | null | undefined, instanceId: string): boolean {
  return instanceId !== '' && echoedRequestId(reply).startsWith(`${instanceId}.`)
}

export function replySeqNo(reply: AnalysisReply | null | undefined): number | null {
  const id = echoedRequestId(reply)
  const dot = id.lastIndexOf('.')
  const seq = Number(id.slice(dot + 1))
  return dot >= 0 && Number.isFinite(seq) ? seq : null
}

export function replyCurrentId(reply: AnalysisReply | null | undefined): number | null {
  return numberOr(replyParams(reply).currentId, null)
}

export function engineReplyScore(reply: AnalysisReply): number | null {
  if (Array.isArray(reply) || analysisReplySource(reply) !== 'engine' || Array.isArray(reply.score)) return null
  return numberOr(reply.score, null)
}

/** A text of four digits is a move, even where a score could stand. */
export function isMoveToken(value: unknown): value is string {
  return typeof value === 'string' && /^(?:[a-i]\d[a-i]\d|[0-8]\d{3})$/i.test(value.trim())
}

export function isScoreValue(value: unknown): boolean {
  return !Array.isArray(value) && !isMoveToken(value) && numberOr(value, null) !== null
}

/** The value as a score, null when it is none. */
export function scoreOf(value: unknown): number | null {
  return isScoreValue(value) ? Number(value) : null
}
