import { numberOf, record, textOf } from '@/core/json'
import { swrRead, swrWrite, userScopedKey } from '@/utils/kept/swr'
import type { AiMembershipTerm } from './ai-membership'

/** The AI membership of the signed-in user as it was last known; null: it isn't, or was too long ago. */
export function readKeptTerm(): AiMembershipTerm | null {
  const { opened, validity, remainTime, useTime } = record<AiMembershipTerm>(swrRead(userScopedKey('qvxVipState')))
  if (typeof opened !== 'boolean') return null
  return { opened, validity: textOf(validity), remainTime: textOf(remainTime), useTime: numberOf(useTime) }
}

export function keepTerm(term: AiMembershipTerm): void {
  swrWrite(userScopedKey('qvxVipState'), term, { persist: true })
}
