import { computed, proxyRefs } from 'vue'
import { hideLoading, showLoading } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { offerAiVip } from '@/services/membership/offer-ai-vip'
import { aiMembership } from '@/wiring'

export type AiMember = ReturnType<typeof useAiMember>

/** Whether the user may choose what is kept for members; `onRefused` makes room for the offer that tells him. */
export function useAiMember(onRefused = () => {}) {
  const isMember = computed(() => aiMembership.isMember === true)
  let wasHidden = false

  onPage({
    onHide: () => void (wasHidden = true),
    // He may come from the page that sells it.
    onShow: () => void (wasHidden && aiMembership.hasMemberVipLevel()),
  })

  return proxyRefs({
    isMember,
    load: () => aiMembership.probe(),
    /** `offer` says what the membership would open. */
    async allows(gate: string, offer = ''): Promise<boolean> {
      if (isMember.value) return true
      showLoading('核对会员中…', true)
      const known = await aiMembership.probe().finally(hideLoading)
      if (!known) onRefused()
      return offerAiVip(known, offer, gate)
    },
  })
}
