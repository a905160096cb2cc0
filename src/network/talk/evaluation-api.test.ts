/*
 * Checks how scores are shown for memberships and players, and that a failed request is passed on
 * as an error.
 */
import { expect, it } from 'vitest'
import { createEvaluationApi, summarizeTargetEvaluations } from './evaluation-api'

// Shares are held between 0 and 1 before rounding, so 1.2 shows as 100%; without evaluations even
// a full score shows nothing.
it.each([
  ['vip', 3, 0.956, '96%'],
  ['vip', 3, 1.2, '100%'],
  ['vip', 3, -1, '0%'],
  ['vip', 0, 1, ''],
  ['player', 3, '4', '4.0'],
  ['player', 3, '暂无', ''],
  ['player', 3, undefined, ''],
] as const)('shows the score of a %s with %i evaluations and %s as "%s"', (kind, total, score, shown) => {
  expect(summarizeTargetEvaluations(kind, { total, score })).toMatchObject({ total, score: shown })
})

it('does not take a missing answer for an empty list', async () => {
  const api = createEvaluationApi({ callApi: () => Promise.reject(new Error('socket not connected')) })
  await expect(api.fetchTargetEvaluations('player', '1')).rejects.toThrow('socket not connected')
})
