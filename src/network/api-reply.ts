import { record, type PlainObject } from '@/core/json'
import { localFailureErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'

export function normalizeApiReply(reply: unknown): ResultRecord {
  const { errno, message, data } = record(reply)
  const number = Number(errno ?? Number.NaN)
  return { errno: Number.isNaN(number) ? localFailureErrno : number, message: String(message ?? ''), data }
}

/** What a call answered; {} for a refusal. */
export function dataOf(reply: ResultRecord): PlainObject {
  return succeeded(reply) ? record(reply.data) : {}
}

/** A list ends with any error number; its own is 1. */
export function isListFinished(reply: ResultRecord | null | undefined): boolean {
  return !reply || !succeeded(reply)
}
