/*
 * Connects the coupon requests of the API to the coupon store and the welcome coupon, and shapes
 * what they return for the client. Amounts are kept in fen and turned into yuan only here, on the
 * way out. Requests about a user's own coupons need a login, while the shelf and its rule are open
 * to anyone.
 */
import type { CouponRow } from '@/core/protocol/wallet'
import { yuan } from '../purse/money'
import type { Operations, Service } from '../service'
import { oneOf, page, uid as idOf } from '../wire/input'
import { apiOps, say } from '../wire/registry'
import type { Coupon } from './coupons'

const category = '课程代金券'
const exchangeRule =
  '<p>用积分兑换代金券，兑换后可在「我的代金券」中查看，购买课程时抵扣。</p><p>每次购买可用一张，不找零、不兑现，过期自动失效。积分兑换后不退还。</p>'

export function couponOperations({ attempts, coupons, welcomeCoupon }: Service): Operations {
  return {
    api: apiOps({
      'coupon/init': { who: 'user', run: ({ uid }) => ({ total: coupons.count(uid, true), disable_total: coupons.count(uid, false) }) },
      'coupon/getCoupons': {
        who: 'user',
        run: ({ uid }, body) => coupons.page(uid, oneOf(body.type, ['able', 'disable']) === 'able', page(body, 20)).map(couponRow),
      },
      'getcoupon/init': { who: 'any', run: () => ({ rule: exchangeRule }) },
      'getcoupon/getCoupons': {
        who: 'any',
        // Sold-out offers stay in the list, marked by is_end, so a client can show them as gone.
        run: (_call, body) =>
          coupons.offers(page(body, 20)).map(({ id, amount, least, name, days, points, remaining }) => ({
            id, amount: yuan(amount), conditions: condition(least), name, days2: days, integral: points, is_end: remaining > 0 ? 0 : 1,
          })),
      },
      'getcoupon/regGive': {
        who: 'user',
        run({ uid }) {
          welcomeCoupon.claim(uid)
          return say('领取成功，已放入我的代金券', null)
        },
      },
      'getcoupon/exchange': {
        who: 'user',
        run({ uid }, body) {
          const id = idOf(body.id)
          // The exchange runs inside the attempt, so a repeated tap with the same attempt doesn't
          // pay points twice.
          return say(attempts.once(uid, body.attempt, () => `已领取 ${yuan(coupons.exchange(uid, id).amount)} 元代金券`), null)
        },
      },
    }),
  }
}

/**
 * A stored 500 with least 5000 goes out as amount 5, conditions 50 and the sentence 满 50 元可用.
 */
export function couponRow({ id = 0, amount, least, name, description, until }: Coupon): CouponRow {
  return {
    id, amount: yuan(amount), valueDesc: String(yuan(amount)), conditions: yuan(least), condition: condition(least), name, category_name: category,
    endAt: until, validity: until, description,
  }
}

function condition(least: number): string {
  return `满 ${yuan(least)} 元可用`
}
