import { shallowRef } from 'vue'
import type { Clock } from '@/core/clock'
import { isPlainObject, numberOf, record, textOf } from '@/core/json'
import { joined } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import type { MembershipTerm } from '@/core/protocol/shop'
import type { AiMembershipOffer } from '@/core/protocol/shop'
import type { MemberService } from '@/network/members/member-service'
import type { ComputerApi } from '@/network/play/computer-api'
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

/** How a membership runs, as the service tells it. */
export function readTerm(membervip: unknown): AiMembershipTerm {
  if (!isPlainObject(membervip)) return none
  const { validity, use_time, remain_time } = record<MembershipTerm>(membervip)
  const until = textOf(validity).trim()
  return { opened: until !== '', validity: until, remainTime: textOf(remain_time), useTime: numberOf(use_time) }
}

/** Whether the user has the AI membership. null: nobody could tell, and nobody who has paid should be asked to pay again. */
export function createAiMembership({ clock, members, computerApi, ensureConnected, getUid }: Options) {
  /** What is known of the user: every open page reads it here, so that all of them open when he has paid. */
  const known = shallowRef<{ uid: number; opened: boolean } | null>(null)

  function learn(uid: number | null, opened: boolean | null): void {
    if (uid !== null && uid === getUid() && opened !== null) known.value = { uid, opened }
  }

  /** What the service says of the user's membership and of what it costs; rejects without an answer. */
  async function loadOffer() {
    const uid = getUid()
    const reply = await computerApi.loadQvxVipInit()
    const level = record<AiMembershipOffer['level']>(record<AiMembershipOffer>(reply.data).level)
    const term = succeeded(reply) ? readTerm(level.membervip) : null
    if (term) learn(uid, term.opened)
    return { reply, level, term }
  }

  async function loadTerm(): Promise<AiMembershipTerm | null> {
    if (getUid() === null) return none
    return loadOffer().then(({ term }) => term, () => null)
  }

  async function hasMemberVipLevel(): Promise<boolean | null> {
    return (await loadTerm())?.opened ?? null
  }

  /** Asks both servers that know; the first yes counts. */
  const probe = joined(async (): Promise<boolean | null> => {
    const uid = getUid()
    if (uid === null) return false
    const member = ensureConnected().then(() => members.getMyQvxVip(uid)).catch(() => null)
    const checks = [member, hasMemberVipLevel()]
    const answers: boolean[] = []
    return new Promise((resolve) => {
      const settle = () => {
        stopWaiting()
        const opened = answers.length ? answers.includes(true) : null
        learn(uid, opened)
        resolve(opened)
      }
      const stopWaiting = clock.after(patienceMs, settle)
      const heard = checks.map(async (check) => {
        const answer = await check
        if (answer !== null) answers.push(answer)
        if (answer) settle()
      })
      void Promise.all(heard).then(settle)
    })
  })

  /** null while nobody could tell; what is known stays until the service says otherwise. */
  function isMember(): boolean | null {
    const uid = getUid()
    if (uid === null) return false
    return known.value?.uid === uid ? known.value.opened : null
  }

  return {
    get isMember() {
      return isMember()
    },
    /** For a tap that can wait for the answer. */
    know: async (): Promise<boolean | null> => isMember() ?? probe(),
    loadOffer,
    loadTerm,
    hasMemberVipLevel,
    probe,
  }
}
