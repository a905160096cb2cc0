/*
 * Shows a dialog that offers the AI membership, worded for a new or a lapsed member, and opens the
 * purchase page if the user agrees. The gate is recorded first and travels on in the page's
 * address.
 */
import { featureFlags } from '@/utils/feature-flags'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { aiMemberProductName } from '@/utils/product'
import { currentUid } from '@/utils/stored'
import { recordPurchaseGate, withFromParam } from './purchase-gate'
import { qvxProductKey, trackVipExpiry, vipStateTexts } from './vip-state'

const name = aiMemberProductName

/** Offers the AI membership where something needs it; `text` says what, `gate` where the user was. */
export async function showAiVipPaywall(text: string, gate: string): Promise<void> {
  if (!featureFlags.practice) return
  recordPurchaseGate(gate, qvxProductKey)
  // Passes a term that isn't opened, so an end date tracked earlier decides whether this is a
  // renewal.
  const membership = trackVipExpiry(currentUid(), qvxProductKey, { opened: false, validity: '', remainTime: '' })
  const { modalTitle, modalContent } = vipStateTexts(name, membership)
  const wanted = await queueModal({
    title: modalTitle || `${name}付费功能`,
    content: text || modalContent || `开通${name}后可继续使用`,
    confirmText: membership.state === 'expired' ? '去续费' : '去开通',
  })
  if (wanted) await navigatePage(withFromParam('/pages/practice/ai-vip', gate))
}
