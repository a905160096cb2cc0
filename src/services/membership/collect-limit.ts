/*
 * Recognises the reply that a collection is full and tells the user, with the paywall where
 * practice is enabled and a toast elsewhere.
 */
import { errnoCollectLimit } from '@/core/protocol/errno'
import type { ResultRecord } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { featureFlags } from '@/utils/feature-flags'
import { aiMemberProductName } from '@/utils/product'
import { showAiVipPaywall } from './ai-vip-paywall'
import { gateCollectLimit } from './purchase-gate'

/** True when the collection was full, which the user is told here. */
export function handleCollectLimitError({ errno, message }: ResultRecord): boolean {
  if (Number(errno) !== errnoCollectLimit) return false
  // "开通VIP可无限收藏" gets the AI product's name in place of VIP; an empty message falls back to the
  // whole sentence.
  const offer = message.replace('开通VIP可', `开通${aiMemberProductName}后可`) || `收藏已达上限，开通${aiMemberProductName}后可无限收藏`
  if (featureFlags.practice) void showAiVipPaywall(offer, gateCollectLimit)
  else toast(message || '收藏已达上限')
  return true
}
