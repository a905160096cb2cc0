import { native } from './native'

/** A video that rewards whoever has watched it; its platform tells the service by itself. */
export interface RewardedAd {
  adpid: string
  userId: string
  /** What the reward is for. */
  extra: string
}

declare module './native' {
  interface Plugins {
    Ads: {
      /** Resolves when it can be shown. */
      loadRewarded(ad: RewardedAd): Promise<void>
      /** Resolves when it is closed; `ended`: watched to its end. */
      showRewarded(): Promise<{ ended: boolean }>
    }
  }
}

/** Null where the platform has no ads. */
export const rewardedAds = () => native('Ads')
