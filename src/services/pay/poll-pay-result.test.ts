/*
 * Hands pollPayResult prepared answers, where null stands for a query that rejects, and checks the
 * outcome together with the number of queries it took.
 */
import { expect, it, vi } from 'vitest'
import type { Clock } from '@/core/clock'
import { pollPayResult } from './poll-pay-result'

/** Nobody waits. */
const clock: Clock = { now: () => 0, after: (_ms, fn) => (fn(), () => {}) }

it.each([
  [[null, null, null], { ok: false, message: '', networkOnly: true }, 3],
  [[5, null, null], { ok: false, message: '5', networkOnly: false }, 3],
  [[null, 0, 7], { ok: true, message: '0', networkOnly: false }, 2],
])('hears %j and says %j', async (errnos, outcome, queries) => {
  const answers = errnos.map((errno) => (errno === null ? Promise.reject(new Error('timeout')) : Promise.resolve({ errno, message: String(errno), data: null })))
  // The answers exist before the first query, so a rejection still waiting its turn would
  // otherwise count as unhandled.
  for (const answer of answers) answer.catch(() => {})
  const query = vi.fn(() => answers.shift()!)
  expect(await pollPayResult(clock, query)).toEqual(outcome)
  expect(query).toHaveBeenCalledTimes(queries)
})
