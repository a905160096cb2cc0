import type { Clock } from '@/core/clock'
import { isPlainObject, numberOf, record, textOf } from '@/core/json'
import { joined } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import type { MembershipTerm } from '@/core/protocol/rows'
import type { AiMembershipOffer } from '@/core/protocol/shop'
import type { ComputerApi } from '@/network/computer-api'
import type { MemberService } from '@/network/member-service'
import type { Membership } from './vip-state'

export type AiMembership = ReturnType<typeof createAiMembership>

interface Options {
  clock: Clock
  members: Pick<MemberService, 'getMyQvxVip'>
  computerApi: Pick<ComputerApi, 'loadQvxVipInit'>
  ensureConnected(): Promise<void>
  getUid(): number | null
}

const patienceMs = 4000

export interface AiMembershipTerm extends Membership {
  /** Days that it has run. */
  useTime: number
}

const none: AiMembershipTerm = { opened: false, validity: '', remainTime: '', useTime: 0 }

/** Whether the user has the AI membership. null: nobody could tell, and nobody who has paid should be asked to pay again. */
export function createAiMembership({ clock, members, computerApi, ensureConnected, getUid }: Options) {
  async function loadTerm(): Promise<AiMembershipTerm | null> {
    if (getUid() === null) return none
    const reply = await computerApi.loadQvxVipInit().catch(() => null)
    if (!reply || !succeeded(reply)) return null
    const { membervip } = record<AiMembershipOffer['level']>(record<AiMembershipOffer>(reply.data).level)
    if (!isPlainObject(membervip)) return none
    const { validity, use_time, remain_time } = record<MembershipTerm>(membervip)
    const until = textOf(validity).trim()
    return { opened: until !== '', validity: until, remainTime: textOf(remain_time), useTime: numberOf(use_time) }
  }

  async function hasMemberVipLevel(): Promise<boolean | null> {
    return (await loadTerm())?.opened ?? null
  }

  return {
    loadTerm,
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
