import { proxyRefs, ref } from 'vue'
import { hideLoading, showLoading, toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { showAiVipPaywall } from '@/services/membership/ai-vip-paywall'
import { aiMembership } from '@/wiring'

export type AiMember = ReturnType<typeof useAiMember>

/** Whether the user may choose what is kept for members; `onRefused` makes room for the offer that tells him. */
export function useAiMember(onRefused = () => {}) {
  /** Stays true once it is known. */
  const isMember = ref(false)
  let wasHidden = false

  async function learn(ask: () => Promise<boolean | null>): Promise<boolean | null> {
    const known = isMember.value || (await ask())
    if (known) isMember.value = true
    return known
  }

  onPage({
    onHide: () => void (wasHidden = true),
    // He may come from the page that sells it.
    onShow: () => void (wasHidden && learn(aiMembership.hasMemberVipLevel)),
  })

  return proxyRefs({
    isMember,
    load: () => learn(aiMembership.probe),
    /** `offer` says what the membership would open. */
    async allows(gate: string, offer = ''): Promise<boolean> {
      if (isMember.value) return true
      showLoading('核对会员中…', true)
      const known = await learn(aiMembership.probe).finally(hideLoading)
      if (known) return true
      onRefused()
      if (known === null) toast('网络异常，请稍后重试')
      else void showAiVipPaywall(offer, gate)
      return false
    },
  })
}
