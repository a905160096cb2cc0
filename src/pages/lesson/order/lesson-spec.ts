import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { LessonSpecRow } from '@/core/protocol/shop'

export type LessonSpec = ReturnType<typeof readLessonSpec>

/** For how long a lesson can be bought, and for how much. */
export function readLessonSpec(row: FieldsOf<LessonSpecRow & { id: unknown }>) {
  const usual = numberOf(row.spec_price)
  const isQuoted = row.quote_price !== undefined && row.quote_price !== null
  return {
    specId: textOf(row.spec_id ?? row.id),
    price: isQuoted ? numberOf(row.quote_price) : usual,
    /** Before this user's discount; null without one. */
    originalPrice: isQuoted ? usual : null,
    discountName: textOf(row.quote_reason) || '会员优惠',
    day: numberOf(row.spec_day),
    isChosen: numberOf(row.ischoose) === 1,
  }
}

export function specDaysText({ day }: Pick<LessonSpec, 'day'>): string {
  return day === -1 ? '长期有效' : `有效期：${day}天`
}

/** Only what is the buyer's for ever can be taken along. */
export function specDownloadText({ day }: Pick<LessonSpec, 'day'>): string {
  return day === -1 ? '可离线缓存' : '不含离线缓存'
}
