import type { ResultRecord } from '@/core/protocol/result'
import { randomText } from '@/utils/random-text'
import { isUndecided } from './api-reply'

/**
 * For what must not happen twice. Until the service has answered it is asked with the same random text, and repeats what it
 * did then: it doesn't matter on which way an answer was lost.
 */
export function createAttempt() {
  let attempt = ''
  return async function ask<T extends ResultRecord>(send: (attempt: string) => Promise<T>): Promise<T> {
    attempt ||= randomText(20)
    const reply = await send(attempt)
    if (!isUndecided(reply)) attempt = ''
    return reply
  }
}
