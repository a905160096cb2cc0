import type { Clock } from '@/core/clock'
import { record, textOf } from '@/core/json'
import { joined } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import type { ComputerApi } from '@/network/computer-api'
import type { MemberService } from '@/network/member-service'

export type AiMembership = ReturnType<typeof createAiMembership>

interface Options {
  clock: Clock
  members: Pick<MemberService, 'getMyQvxVip'>
  computerApi: Pick<ComputerApi, 'loadQvxVipInit'>
  ensureConnected(): Promise<void>
  getUid(): number | null
}

const patienceMs = 4000

/** Whether the user has the AI membership. null: nobody could tell, and nobody who has paid should be asked to pay again. */
export function createAiMembership({ clock, members, computerApi, ensureConnected, getUid }: Options) {
  async function hasMemberVipLevel(): Promise<boolean | null> {
    const reply = await computerApi.loadQvxVipInit().catch(() => null)
    if (!reply || !succeeded(reply)) return null
    return textOf(record(record(record(reply.data).level).membervip).validity).trim() !== ''
  }

  return {
    hasMemberVipLevel,
    /** Asks both servers that know; the first yes counts. */
    probe: joined(async (): Promise<boolean | null> => {
      const uid = getUid()
      if (uid === null) return false
      const member = ensureConnected().then(() => members.getMyQvxVip(uid)).catch(() => null)
      const checks = [member, hasMemberVipLevel()]
      const answers: boolean[] = []
      return new Promise((resolve) => {
        const settle = () => {
          stopWaiting()
          resolve(answers.length ? answers.includes(true) : null)
        }
        const stopWaiting = clock.after(patienceMs, settle)
        const heard = checks.map(async (check) => {
          const answer = await check
          if (answer !== null) answers.push(answer)
          if (answer) settle()
        })
        void Promise.all(heard).then(settle)
      })
    }),
  }
}
