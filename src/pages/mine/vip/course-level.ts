/*
 * Reads a teacher's membership offer into the form the pages use, and says whether its lessons can
 * be kept offline. The term is read first, because the picture, the expiry state and permanence
 * all depend on it. The download text then builds on that permanence and on the chosen plan.
 */
import { record, records, textOf, type FieldsOf } from '@/core/json'
import type { CourseLevelOffer, PlanOffer } from '@/core/protocol/shop'
import { readPlan, type Plan } from '@/network/wallet/shop-api'
import { readTerm } from '@/services/membership/ai-membership'
import { lessonProductKey, trackVipExpiry, type VipState } from '@/services/membership/vip-state'

/**
 * Follows the function's result, so a field added there is part of the type at once.
 */
export type CourseLevel = ReturnType<typeof readCourseLevel>

/** The membership of a teacher's courses, as the user sees it. */
export function readCourseLevel(row: FieldsOf<CourseLevelOffer>, uid: string) {
  const text = (name: keyof CourseLevelOffer) => textOf(row[name]).trim()
  const id = text('id')
  const term = readTerm(row.membervip)
  const { xue, lian, chai } = record<CourseLevelOffer['description']>(row.description)
  // Expiry is tracked per user and product, so without a uid there is no state.
  const state: VipState | null = uid ? trackVipExpiry(uid, lessonProductKey(id), term) : null
  return {
    id,
    name: text('level_name'),
    picture: (term.opened && text('buyimages')) || text('images'),
    headimg: text('headimg'),
    teacher: text('teachername'),
    term,
    state,
    isPermanent: term.opened && term.remainTime.includes('永久'),
    rights: { xue: textOf(xue), lian: textOf(lian), chai: textOf(chai) },
    plans: records<PlanOffer>(row.spec_list).map(readPlan),
  }
}

export const noDownloads = '此套餐不含离线缓存'

/** Whether lessons can be kept on the phone. */
export function downloadText({ isPermanent }: Pick<CourseLevel, 'isPermanent'>, plan: Plan | undefined): string {
  // What the user already owns comes before the plan being looked at.
  if (isPermanent) return '永久VIP可缓存'
  if (!plan) return '永久权益可离线缓存'
  // The name counts only when the days are null: a plan of 365 days is limited even if its name
  // says "长期", while -1 is for ever whatever the name.
  const isForEver = plan.days === -1 || (plan.days === null && /永久|长期/.test(plan.specName))
  return isForEver ? '永久VIP可缓存' : noDownloads
}
