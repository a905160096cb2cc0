import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { LessonSpecRow } from '@/core/protocol/shop'

export type LessonSpec = ReturnType<typeof readLessonSpec>

/** For how long a lesson can be bought, and for how much. */
export function readLessonSpec(row: FieldsOf<LessonSpecRow & { id: unknown }>) {
  const usual = numberOf(row.spec_price)
  return {
    specId: textOf(row.spec_id ?? row.id),
    price: row.quote_price === undefined || row.quote_price === null ? usual : numberOf(row.quote_price),
    /** Before this user's discount; null without one. */
    originalPrice: row.quote_price === undefined || row.quote_price === null ? null : usual,
    day: numberOf(row.spec_day),
    isChosen: numberOf(row.ischoose) === 1,
  }
}

export function specDaysText({ day }: Pick<LessonSpec, 'day'>): string {
  return day === -1 ? '长期有效' : `有效期：${day}天`
}
