import { computed, proxyRefs, ref } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { offerAiVip } from '@/services/membership/offer-ai-vip'
import { gateAiRoomAnalyse, gateAiRoomRegret, gateAiRoomTips } from '@/services/membership/purchase-gate'
import { aiMemberProductName } from '@/utils/product'
import { aiMembership } from '@/wiring'

const limitedUses = {
  analyse: { name: '分析', gate: gateAiRoomAnalyse },
  tips: { name: '提示', gate: gateAiRoomTips },
  regret: { name: '悔棋', gate: gateAiRoomRegret },
}

type LimitedUse = keyof typeof limitedUses

const inEachGame: Record<LimitedUse, number> = { analyse: 3, tips: 3, regret: 3 }

export type FreeUses = ReturnType<typeof useFreeUses>

/** What users without the AI membership get a few times in each game. */
export function useFreeUses(game: AiGame) {
  const left = ref({ ...inEachGame })
  const isMember = computed(() => aiMembership.isMember === true)

  async function offer(use: LimitedUse): Promise<void> {
    const { name, gate } = limitedUses[use]
    const text = `免费${name}次数已用完，开通${aiMemberProductName}后无限使用`
    if (offerAiVip(await aiMembership.know(), text, gate)) toast(`已确认会员，${name}不限次数`)
  }

  // A membership that was bought from here counts at once.
  onPage({ onShow: () => void (!isMember.value && aiMembership.hasMemberVipLevel()) })
  game.ctrl.onBoardReset(({ reason }) => {
    if (reason !== 'undo') left.value = { ...inEachGame }
  })

  return proxyRefs({
    /** For the badges of the dock; 0 shows none. */
    left,
    isMember,
    /** False, with an offer of the membership, when nothing is left. */
    allows(use: LimitedUse): boolean {
      if (isMember.value || left.value[use] > 0) return true
      void offer(use)
      return false
    },
    count(use: LimitedUse): void {
      if (!isMember.value) left.value[use]--
    },
  })
}
