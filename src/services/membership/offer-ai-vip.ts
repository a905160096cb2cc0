import { toast } from '@/kit/dialogs'
import { showAiVipPaywall } from './ai-vip-paywall'

/** What follows a tap that needs the AI membership: true for a member. Nobody is asked to pay as long as nobody could tell (null). */
export function offerAiVip(isMember: boolean | null, text: string, gate: string): boolean {
  if (isMember === null) toast('网络异常，请稍后重试')
  else if (!isMember) void showAiVipPaywall(text, gate)
  return isMember === true
}
