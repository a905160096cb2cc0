import { proxyRefs, ref, shallowRef } from 'vue'
import type { AiMembershipTerm } from '@/services/membership/ai-membership'
import { aiRenewTarget, remindVipExpiry } from '@/services/membership/expiry-reminder'
import { keepTerm, readKeptTerm } from '@/services/membership/kept-term'
import { qvxProductKey, trackVipExpiry, type VipState } from '@/services/membership/vip-state'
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
    term.value = readKeptTerm()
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
    keepTerm(fresh)
  }

  return proxyRefs({ term, state, loading, restore, load })
}
