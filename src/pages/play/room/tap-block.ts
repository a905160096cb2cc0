import { systemClock, type Clock } from '@/core/clock'

export type TapBlock = 'game_over' | 'pending' | 'timeout_lock' | 'not_my_turn'

const patienceMs = 6000
const tapsOfImpatience = 3
const reportsAtOnce = 3
const reportEveryMs = 10_000

/**
 * Which refused taps are worth a report: somebody who taps on and on while it isn't his turn may see another game than
 * the service. Answers the number of the report and the seconds since the page was opened.
 */
export function createTapBlockGate(clock: Clock = systemClock) {
  const start = clock.now()
  let reports = 0
  let reportedAt = 0
  let impatient: number[] = []

  return {
    hit(why: TapBlock): { n: number; t: number } | null {
      const now = clock.now()
      if (why === 'not_my_turn') {
        impatient = [...impatient.filter((at) => now - at < patienceMs), now]
        if (impatient.length < tapsOfImpatience) return null
        impatient = []
      }
      if (reports >= reportsAtOnce && now - reportedAt < reportEveryMs) return null
      reportedAt = now
      return { n: ++reports, t: Math.max(0, Math.round((now - start) / 1000)) }
    },
  }
}
