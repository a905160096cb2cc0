import { userAtRest } from '@/kit/pages'
import { formatDateTime } from '@/utils/dates'
import { expiryRemindEnabled } from '@/utils/kept/device-switches'
import { queueModal } from '@/utils/modal-queue'
import { navigatePage } from '@/utils/navigation'
import { vipProductName } from '@/utils/product'
import { currentUid, stored } from '@/utils/stored'
import { trackEvent } from '@/utils/usage/track'
import { usageEventVipExpiryRemindClick, usageEventVipExpiryRemindShow } from '@/utils/usage/usage-events'
import { gateExpiryRemind, withFromParam } from './purchase-gate'
import { vipStateTexts, type VipState } from './vip-state'

/** What is to be renewed, and where. */
export interface RenewTarget {
  name: string
  url: string
}

export const aiRenewTarget: RenewTarget = { name: vipProductName, url: '/pages/practice/ai-vip' }

const longestExpired = 30
const text = { read: (value: unknown) => String(value ?? '') }

/** Each of these moments is told of once; "" is none. */
function momentOf({ state, days }: VipState): string {
  if (state === 'expiring') return days <= 1 ? 'd1' : days <= 3 ? 'd3' : 'd7'
  if (state !== 'expired' || days > longestExpired) return ''
  return days <= 2 ? 'e0' : days <= 6 ? 'e3' : 'e7'
}

/** By product, what was told of it last: while the user is busy he may renew it. */
const newest = new Map<string, VipState>()

/** At most one reminder a day, whatever runs out, and not while the user is busy. True: this is it. */
export async function remindVipExpiry(uid: string, product: string, state: VipState, { name, url }: RenewTarget, now = Date.now()): Promise<boolean> {
  newest.set(product, state)
  const bucket = momentOf(state)
  if (!bucket || !uid || !expiryRemindEnabled()) return false
  await userAtRest()
  if (uid !== currentUid() || newest.get(product) !== state) return false
  const today = formatDateTime(now, 'YYYY-MM-DD')
  const [day, told] = [stored(`vip:remindDay:${uid}`, text), stored(`vip:remind:${uid}:${product}:${bucket}`, text)]
  if (day.read() === today || told.read() === '1') return false
  told.write('1')
  day.write(today)
  const facts = { product, bucket, days: state.days, state: state.state }
  trackEvent(usageEventVipExpiryRemindShow, facts)
  const { modalTitle, modalContent } = vipStateTexts(name, state)
  void queueModal({ title: modalTitle, content: modalContent, confirmText: '去续费', cancelText: '知道了' }).then((renews) => {
    trackEvent(usageEventVipExpiryRemindClick, { ...facts, action: renews ? 'renew' : 'dismiss' })
    if (renews) void navigatePage(withFromParam(url, gateExpiryRemind))
  })
  return true
}
