/*
 * Checks how an order's price follows from the plan and the coupon, and how the replies are read
 * into offers. `choose` reads a reply, hands the offer to `useOrderChoice` and settles it;
 * `reload` does the same with a later reply on the same choice, which shows what the user's picks
 * survive.
 */
import { expect, it } from 'vitest'
import { shallowRef } from 'vue'
import type { LessonPurchase } from '@/core/protocol/shop'
import { readLessonOffer, readSeriesOffer, type CourseOffer } from './course-offer'
import { useOrderChoice } from './order-choice'

const coupon = (id: number, amount: number, conditions: number) => ({ id, amount, conditions })
/**
 * Day -1 makes each plan one without end; `ischoose` 1 marks the plan that the service preselects.
 */
const spec = (spec_id: number, spec_price: number, ischoose = 0) => ({ spec_id, spec_price, spec_day: -1, ischoose })

function choose(sent: object) {
  const offer = shallowRef<CourseOffer | null>(readLessonOffer(sent))
  const choice = useOrderChoice(offer)
  choice.settle()
  return {
    choice,
    reload(next: object) {
      offer.value = readLessonOffer(next)
      // Settled again after each new offer, as on the first one.
      choice.settle()
    },
  }
}

it('takes the coupon that fits until the user has a will of his own', () => {
  const sent = { spec_list: [spec(1, 99), spec(2, 199, 1)], coupon_list: [coupon(7, 20, 100)] } satisfies Partial<Record<keyof LessonPurchase, object>>
  const { choice, reload } = choose(sent)
  // Plan 2 is preselected: 199 meets the coupon's 100, so 199 - 20 = 179.
  expect([choice.price, choice.couponText, choice.isRecommended]).toEqual([179, '-¥20', true])
  // Read anew, so these are equal to the plans in the offer but not the same objects.
  const [cheap, dear] = readLessonOffer(sent).specs
  choice.pickSpec(cheap!)
  // 99 is below the 100 the coupon asks for, so it moves to the disabled ones.
  expect([choice.price, choice.couponText, choice.disabledCoupons.length]).toEqual([99, '暂无可用', 1])
  choice.pickCoupon(choice.disabledCoupons[0]!)
  expect(choice.price).toBe(99)
  choice.pickSpec(dear!)
  // Null is a choice too: neither the reload nor a change of plan may bring the coupon back.
  choice.pickCoupon(null)
  reload(sent)
  choice.pickSpec(cheap!)
  choice.pickSpec(dear!)
  expect([choice.price, choice.couponText]).toEqual([199, '不使用'])
  // After a top-up the page asks anew, and forgets nothing.
  choice.pickSpec(cheap!)
  // The reply preselects plan 2 again, yet the user's plan 1 has to stay.
  reload(sent)
  expect(choice.price).toBe(99)
})

// The figures are price, usable coupons, disabled coupons and discount. In the first case coupon 1
// is taken, giving 30 - 5 = 25, and the 9 off needs 50. In the third the discount is 99 - 79 = 20,
// and the empty quoted list shuts out the general coupon.
it.each([
  ['in the order they were sent', { spec_list: [spec(1, 30)], coupon_list: [coupon(1, 5, 20), coupon(2, 9, 50), coupon(3, 2, 0)] }, [25, 2, 1, 0]],
  ['never below nothing', { spec_list: [spec(1, 30)], coupon_list: [coupon(1, 50, 0)] }, [0, 1, 0, 0]],
  ['with a price of this user’s own', { spec_list: [{ ...spec(1, 99), quote_price: '79' }], quote_coupon_list: [], coupon_list: [coupon(1, 5, 0)] }, [79, 0, 0, 20]],
  ['without a plan', { coupon_list: [coupon(1, 5, 0)] }, [0, 0, 1, 0]],
])('counts %s', (_what, sent, figures) => {
  const { choice } = choose(sent)
  expect([choice.price, choice.coupons.length, choice.disabledCoupons.length, choice.discount]).toEqual(figures)
})

it('reads a series as one plan, and compares it with what the buyer lacks', () => {
  // The deduction of 21 is the full price of 120 less the price of 99.
  const bundle = { price: 99, marketprice: 150, owned_count: 2, remain_sum: 30, full_price: 120 }
  const offer = readSeriesOffer({ series: { id: 5, name: '入门' }, bundle })
  expect(offer).toMatchObject({ title: '入门（合集）', marketPrice: 30, specs: [{ price: 99, day: -1 }], series: { deduction: 21, validityText: '永久有效' } })
  expect(readSeriesOffer({ series: { id: 5 }, bundle: { ...bundle, owned_count: 0, validity_days: 30 } })).toMatchObject({ marketPrice: 150, series: { validityText: '有效期：30天' } })
  expect(readSeriesOffer({ series: {} })).toBeNull()
})
