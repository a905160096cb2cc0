import { proxyRefs, ref, shallowRef } from 'vue'
import { records } from '@/core/json'
import type { CourseLevelOffer } from '@/core/protocol/shop'
import { dataOf } from '@/network/api/api-reply'
import { readCourseLevel } from '@/pages/mine/vip/course-level'
import { remindVipExpiry } from '@/services/membership/expiry-reminder'
import { lessonProductKey, type VipState } from '@/services/membership/vip-state'
import { currentUid } from '@/utils/stored'
import { shopApi } from '@/wiring'

/** How the signed-in user's membership of courses stands; of several, the first that he has or had. */
export function useCourseMembership() {
  const state = shallowRef<VipState | null>(null)
  const isOnSale = ref(false)
  let owner = ''

  return proxyRefs({
    state,
    /** Visitors see the offer, too. */
    isOnSale,
    /** What is known of somebody else goes. */
    restore(): void {
      if (owner !== currentUid()) state.value = null
      owner = currentUid()
    },
    /** Reminds of an end that is near, unless another membership's has been told of today. Rejects without a connection. */
    async load(): Promise<void> {
      const uid = currentUid()
      const { level_list } = dataOf(await shopApi.fetchCourseLevels(''))
      if (uid !== currentUid()) return
      const levels = records<CourseLevelOffer>(level_list).map((row) => readCourseLevel(row, uid))
      isOnSale.value = levels.length > 0
      const level = levels.find((one) => one.state && one.state.state !== 'none')
      state.value = level?.state ?? null
      if (level?.state) void remindVipExpiry(uid, lessonProductKey(level.id), level.state, { name: level.name || '课程VIP', url: '/pages/mine/vip' })
    },
  })
}
