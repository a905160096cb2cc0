/*
 * Checks how the membership probe combines a socket answer with an API answer, each of which may
 * be yes, no, an error or silence. Fake timers let the wait for silent servers pass at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { systemClock } from '@/core/clock'
import { createMemberService } from '@/network/members/member-service'
import { createAiMembership } from './ai-membership'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Answer = boolean | Error | 'silent'

/**
 * A silent server is a promise that never settles, so only the probe's own time limit can end the
 * wait.
 */
function settled<T>(answer: Answer, value: (yes: boolean) => T): Promise<T> {
  if (answer === 'silent') return new Promise(() => {})
  return typeof answer === 'boolean' ? Promise.resolve(value(answer)) : Promise.reject(answer)
}

function build(bySocket: Answer, byApi: Answer) {
  const getMyQvxVip = vi.fn(() => settled(bySocket, (yes) => yes))
  // A no is a successful reply without `membervip`, which reads as a term that isn't opened.
  const level = (yes: boolean) => ({ errno: 0, message: '', data: { level: { id: 1, level_name: '', spec_list: [], ...(yes && { membervip: { validity: '2030-01-01', use_time: 3, remain_time: '' } }) } } })
  const membership = createAiMembership({
    clock: systemClock, getUid: () => 7, ensureConnected: async () => {}, members: { getMyQvxVip }, computerApi: { loadQvxVipInit: () => settled(byApi, level) },
  })
  return { membership, getMyQvxVip }
}

const failure = new Error('no connection')

// One clear answer is enough, even beside a failure or silence; null is left for when neither
// server answered.
it.each<[Answer, Answer, boolean | null]>([
  [true, 'silent', true],
  [false, true, true],
  [false, false, false],
  [failure, false, false],
  [failure, failure, null],
  ['silent', false, false],
  ['silent', 'silent', null],
])('hears %s and %s and says %s', async (bySocket, byApi, expected) => {
  const { membership, getMyQvxVip } = build(bySocket, byApi)
  // Two calls at once must share one round of questions, hence the single socket call expected
  // below.
  const answers = Promise.all([membership.probe(), membership.probe()])
  await vi.advanceTimersByTimeAsync(4000)
  expect(await answers).toEqual([expected, expected])
  expect(getMyQvxVip).toHaveBeenCalledOnce()
  expect(membership.isMember).toBe(expected)
})

// An error reply arrives like any other, but must end as null, not as false.
it('takes no refusal for a no', async () => {
  const refuse = async () => ({ errno: 50_000, message: '', data: 0 as const })
  const membership = createAiMembership({
    clock: systemClock, getUid: () => 7, ensureConnected: async () => {}, members: createMemberService({ sendMessage: refuse }),
    computerApi: { loadQvxVipInit: refuse },
  })
  expect(await membership.know()).toBeNull()
})
