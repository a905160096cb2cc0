import { isPlainObject, record, type FieldsOf } from '@/core/json'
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

/** For what a page can't do without: a refusal is thrown, for the user to read. */
export function neededDataOf<T>(reply: ResultRecord<T>): FieldsOf<T> {
  if (!succeeded(reply)) throw refusalError(reply)
  return dataOf(reply)
}

/** null when there is no such thing; a service that can't tell now throws, for the user to read. */
export function foundData<T>(reply: ResultRecord<T>): FieldsOf<T> | null {
  if (isUndecided(reply)) throw refusalError(reply)
  return succeeded(reply) && isPlainObject(reply.data) ? dataOf(reply) : null
}

export function refusalError({ message }: ResultRecord, failure = '加载失败，请重试'): Error {
  return new Error(message || failure)
}

const undecidedErrnos: readonly number[] = [localFailureErrno, sessionLostErrno, errnoLoginGone, switchServerErrno, errnoBusy, errnoFailed]

/** The service has not decided: the same request may succeed later. */
export function isUndecided({ errno }: Pick<ResultRecord, 'errno'>): boolean {
  return undecidedErrnos.includes(errno)
}
