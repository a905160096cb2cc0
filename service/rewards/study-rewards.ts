/*
 * Turns studied time into points, which are credited when somebody asks for them. No balance of
 * its own is stored: what is open is worked out each time from the minutes that `Learning` counts,
 * less the points that the purse has already paid from this source. Paying out therefore lowers
 * the open amount by itself.
 */
import type { StudyTimeInfo } from '@/core/protocol/rewards'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Learning } from '../lessons/learning'
import type { Purse } from '../purse/purse'

interface Parts {
  learning: Learning
  purse: Purse
}

/** Minutes of a day that bring a point each. */
const dayMinutes = 100
/**
 * Marks the purse entries that come from studying. Writing and summing must use the same mark, or
 * points already paid would be open again.
 */
const source = 'study'

const rule = [
  `观看课程每满 1 分钟可得 1 积分，每天最多 ${dayMinutes} 分钟计入奖励，次日零点（北京时间）重新计算。`,
  '未兑换的积分会一直保留，可随时兑换。积分可在兑换中心换取课程代金券。',
].map((line) => `<p>${line}</p>`).join('')

/** Points for the time that somebody studies, when he asks for them. */
export class StudyRewards {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  info(uid: number): StudyTimeInfo {
    const { learning, purse } = this.parts
    // Begun minutes are dropped: 119 seconds show as 1.
    const today = Math.floor(learning.studiedToday(uid) / 60)
    const ever = learning.studiedEver(uid)
    return {
      today_exchange: purse.gainedBy(uid, 'points', source, dayStart(seconds(this.core.clock))), today_duration: today, canexchange: this.open(uid),
      remain_duration: Math.max(0, dayMinutes - today), ranking: learning.aheadOf(uid, true), total_ranking: learning.aheadOf(uid, false),
      total_ranking_available: ever > 0, total_exchange: purse.gainedBy(uid, 'points', source), total_duration: Math.floor(ever / 60), rule,
    }
  }

  /** Answers how many points it brought. */
  exchange(uid: number): number {
    const points = this.open(uid)
    // A second request straight after the first ends here, since the first has brought the open
    // amount down to 0.
    if (points <= 0) throw refuse('暂无可兑换积分')
    this.parts.purse.add(uid, 'points', points, '学习时长兑换', { source })
    return points
  }

  /**
   * The limit of 100 goes into the count, while the points paid are summed over all days. So what
   * was left on earlier days stays open.
   */
  private open(uid: number): number {
    const { learning, purse } = this.parts
    return learning.countedMinutes(uid, dayMinutes) - purse.gainedBy(uid, 'points', source)
  }
}
