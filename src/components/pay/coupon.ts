/*
 * Turns a raw coupon row into trimmed texts and numbers, with fallbacks for absent fields.
 */
import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { CouponRow } from '@/core/protocol/wallet'

export type Coupon = ReturnType<typeof readCoupon>

export function readCoupon(row: FieldsOf<CouponRow>) {
  const text = (name: keyof CouponRow) => textOf(row[name]).trim()
  // `valueDesc` steps in only when `amount` is null or undefined, so an `amount` of 0 is kept.
  const amount = numberOf(row.amount ?? row.valueDesc)
  return {
    id: text('id'),
    amount,
    /** The least price that it is taken off. */
    conditions: numberOf(row.conditions),
    condition: text('condition'),
    /** 0 for none. */
    endAt: numberOf(row.endAt ?? row.validity),
    categoryName: text('category_name'),
    name: text('name') || `${amount}元代金券`,
  }
}
