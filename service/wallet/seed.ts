/*
 * Fills a service with sample data: purse changes, a team of invited friends, and coupons both on
 * the shelf and in hand. Times are counted back from or ahead of the service's clock, so the data
 * looks recent whenever it is seeded.
 */
import { seconds } from '../core/clock'
import type { Service } from '../service'

const day = 86_400

/** Something in every purse of the person who has everything. */
export function seedWallet({ clock, purse }: Service): void {
  // Counts from yesterday, so a back of 2 lies three days ago and nothing uses up today's copper
  // limit.
  const at = seconds(clock) - day
  for (const [num, back] of [[180, 6], [200, 5], [200, 3], [20, 2]] as const) purse.add(1001, 'copper', num, '评测对局', { at: at - back * day })
  for (const [num, back] of [[500, 9], [500, 5], [200, 1]] as const) purse.add(1001, 'points', num, '学习奖励', { at: at - back * day })
}

/** Friends on three levels, who have paid for something already. */
export function seedTeam({ accounts, commission, invitations }: Service): void {
  // The chain 1001, 1002, 1004, 1008 puts 1008 on the third level of 1001. An inviter's uid must
  // be the lower one, or accept ignores the pair.
  for (const [friend, inviter] of [[1002, 1001], [1003, 1001], [1004, 1002], [1008, 1004]] as const) invitations.accept(friend, inviter)
  for (const [uid, amount] of [[1002, 26_800], [1003, 8000], [1004, 3000]] as const) commission.share({ uid, amount, orderid: '' })
  accounts.addIdentity('weixin', 'seeded-wechat-1001', 1001)
}

const offers = [
  { id: 1, amount: 500, least: 5000, points: 200, days: 30, remaining: 1000 },
  { id: 2, amount: 1000, least: 10_000, points: 350, days: 30, remaining: 500 },
  { id: 3, amount: 2000, least: 10_000, points: 800, days: 15, remaining: 100 },
  { id: 4, amount: 5000, least: 20_000, points: 1500, days: 15, remaining: 0 },
] as const
const name = '课程代金券'
const description = '购买单门课程时可用'

export function seedCoupons({ clock, coupons }: Service): void {
  const now = seconds(clock)
  for (const offer of offers) coupons.offer({ ...offer, name, description })
  coupons.give(1001, { amount: 2000, least: 10_000, name: '新人礼券', description }, now + 20 * day)
  coupons.give(1001, { amount: 500, least: 5000, name, description }, now + 5 * day)
  // Ended three days ago, so the list of disabled coupons isn't empty.
  coupons.give(1001, { amount: 1000, least: 10_000, name, description }, now - 3 * day)
}
