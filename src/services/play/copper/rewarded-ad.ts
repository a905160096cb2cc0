import { systemClock, type Clock } from '@/core/clock'
import { withLimit } from '@/core/late'
import { rewardedAds, type RewardedAd } from '@/kit/ads'
import { toUserErrorText } from '@/network/user-error-text'

const loadLimitMs = 20_000

export function canShowRewardedAd(adpid: string): boolean {
  return adpid !== '' && rewardedAds() !== null
}

/** Whether it was watched to its end. What it throws can be shown to the user. */
export async function showRewardedVideoAd(ad: RewardedAd, clock: Clock = systemClock): Promise<{ ended: boolean }> {
  const ads = rewardedAds()
  if (!ads || !ad.adpid) throw new Error('广告能力不可用')
  try {
    await withLimit(ads.loadRewarded(ad), loadLimitMs, clock, () => new Error('广告加载超时，请稍后再试'))
  } catch (error) {
    throw new Error(toUserErrorText(error, '广告加载失败'), { cause: error })
  }
  return ads.showRewarded()
}
