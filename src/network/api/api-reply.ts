import { record, type FieldsOf } from '@/core/json'
import { errnoBusy, errnoFailed, errnoLoginGone, localFailureErrno, sessionLostErrno, switchServerErrno } from '@/core/protocol/errno'
import { succeeded, type ResultRecord } from '@/core/protocol/result'

export function normalizeApiReply(reply: unknown): ResultRecord {
  const { errno, message, data } = record(reply)
  const number = Number(errno ?? Number.NaN)
  return { errno: Number.isNaN(number) ? localFailureErrno : number, message: String(message ?? ''), data }
}

/**
 * What a call answered; {} for a refusal. Its fields have the protocol's names, and nobody has checked their values:
 *
 *     const { paiming } = dataOf(await api.callApi('chess', 'ai_rank_self', { level_id: 3 }))
 *     const city = String(record<LevelRanks>(paiming).residecity ?? '')
 */
export function dataOf<T>(reply: ResultRecord<T>): FieldsOf<T> {
  return record<T>(succeeded(reply) ? reply.data : null)
}

const undecidedErrnos: readonly number[] = [localFailureErrno, sessionLostErrno, errnoLoginGone, switchServerErrno, errnoBusy, errnoFailed]

/** The service has not decided: the same request may succeed later. */
export function isUndecided({ errno }: Pick<ResultRecord, 'errno'>): boolean {
  return undecidedErrnos.includes(errno)
}

/** A list ends with any error number; its own is 1. */
export function isListFinished(reply: ResultRecord | null | undefined): boolean {
  return !reply || !succeeded(reply)
}
