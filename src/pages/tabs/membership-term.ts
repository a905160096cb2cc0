import { proxyRefs, ref, shallowRef } from 'vue'
import { numberOf, record, textOf } from '@/core/json'
import type { AiMembershipTerm } from '@/services/membership/ai-membership'
import { aiRenewTarget, remindVipExpiry } from '@/services/membership/expiry-reminder'
import { qvxProductKey, trackVipExpiry, type VipState } from '@/services/membership/vip-state'
import { swrRead, swrWrite, userScopedKey } from '@/utils/kept/swr'
import { currentUid } from '@/utils/stored'
import { aiMembership } from '@/wiring'

/** The signed-in user's AI membership: from the cache at once, then as the server knows it. */
export function useMembershipTerm() {
  /** null: not known. */
  const term = shallowRef<AiMembershipTerm | null>(null)
  const state = shallowRef<VipState | null>(null)
  const loading = ref(true)
  let owner: string | null = null

  function restore(): void {
    if (owner === currentUid()) return
    owner = currentUid()
    term.value = readCached(swrRead(userScopedKey('qvxVipState')))
    loading.value = term.value === null
    state.value = term.value && trackVipExpiry(owner, qvxProductKey, term.value, { persist: false })
  }

  /** Reminds of an end that is near. Without an answer everything stays as it was. */
  async function load(): Promise<void> {
    const uid = currentUid()
    const fresh = await aiMembership.loadTerm()
    if (uid !== currentUid() || uid !== owner) return
    loading.value = false
    if (!fresh) return
    term.value = fresh
    state.value = trackVipExpiry(uid, qvxProductKey, fresh)
    if (!uid) return
    void remindVipExpiry(uid, qvxProductKey, state.value, aiRenewTarget)
    swrWrite(userScopedKey('qvxVipState'), fresh, { persist: true })
  }

  return proxyRefs({ term, state, loading, restore, load })
}

function readCached(entry: unknown): AiMembershipTerm | null {
  const { opened, validity, remainTime, useTime } = record<AiMembershipTerm>(entry)
  if (typeof opened !== 'boolean') return null
  return { opened, validity: textOf(validity), remainTime: textOf(remainTime), useTime: numberOf(useTime) }
}
