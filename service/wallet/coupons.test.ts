/*
 * Exchanges points for seeded coupons through the API, then moves the clock past their end to see
 * them change lists.
 */
import { expect, it, onTestFinished } from 'vitest'
import { errnoBalanceShort } from '@/core/protocol/errno'
import type { CouponRow } from '@/core/protocol/wallet'
import { startService } from '../testing/start'

it('exchanges points for a coupon once for each attempt, and refuses what is gone or too dear', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  await client.signInAs(1004)
  await client.fetch('/dev/give', { uid: 1004, points: 500 })
  const exchange = (id: number, attempt: string) => client.api('do=getcoupon&op=exchange', { id: String(id), attempt })
  expect(await Promise.all([exchange(1, 'a'), exchange(1, 'a')])).toMatchObject([{ errno: 0 }, { errno: 0 }])
  // After the first coupon 300 of 500 points are left. Offer 4 is sold out, which is checked
  // before its price; offer 3 costs 800; offer 9 isn't on the shelf.
  expect([await exchange(4, 'b'), await exchange(3, 'c'), await exchange(9, 'd')]).toMatchObject([
    { message: '已抢完' }, { errno: errnoBalanceShort }, { errno: 40400 },
  ])
  expect((await client.api('do=coupon&op=init')).data).toEqual({ total: 1, disable_total: 0 })
  expect((await client.api<CouponRow[]>('do=coupon&op=getCoupons', { type: 'able' })).data).toMatchObject([{ amount: 5, conditions: 50 }])

  // Coupon 1 is good for 30 days, so 31 days later it counts as disabled though it was never
  // spent.
  await client.fetch('/dev/clock', { ms: 31 * 86_400_000 })
  expect((await client.api('do=coupon&op=init')).data).toEqual({ total: 0, disable_total: 1 })
})
