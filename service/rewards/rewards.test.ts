/*
 * Runs the sign-in and study rewards through the service's own API, as a client would see them.
 * Days pass by moving the clock, either through the `/dev/clock` route or with a `ManualClock`
 * handed to the service. The first test follows one person through a month of sign-ins and
 * compares the answers, the wallet, the coupons and the rankings with each other. The second moves
 * the calendar back and forth, and the third turns studied minutes into points. Each test starts a
 * service of its own and closes it when it ends.
 */
import { expect, it, onTestFinished } from 'vitest'
import { ManualClock } from '@/core/clock'
import { errnoAlreadySigned, errnoSignInListEnd } from '@/core/protocol/errno'
import type { SignInInfo, SignInRankRow, SignInRewardRow, SignInTotals, StudyTimeInfo } from '@/core/protocol/rewards'
import type { CouponRow, FlowRow } from '@/core/protocol/wallet'
import type { Client } from '../testing/client'
import { startService } from '../testing/start'

const day = 86_400_000

/** From then on he can study. */
async function openTrial(client: Client): Promise<void> {
  const { data: [course] } = await client.api<{ id: number }[]>('do=search&op=getLesson', { sort: 'all' })
  const { data: chapters } = await client.api<{ section: { id: number; is_free: number }[] }[]>('do=lesson&op=getCatalogList', { id: String(course?.id) })
  // The catalogue groups its sections by chapter, so they are flattened before the first free one
  // is picked.
  const trial = chapters.flatMap(({ section }) => section).find(({ is_free }) => is_free === 1)
  await client.api('do=lesson&op=getSection', { id: String(course?.id), sectionid: String(trial?.id) })
}

it('counts one sign-in a day, and rewards days in a row until one is missed', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const [client, other] = [service.client(), service.client()]
  await client.signInAs(1004)
  await other.signInAs(1002)
  const sign = () => client.api('do=qiandao&op=qiandao')
  const info = async () => (await client.api<SignInInfo>('do=qiandao&op=qdinfo')).data
  const ranks = async (type: string) => (await client.api<SignInRankRow[]>('do=qiandao&op=getPaihangList', { type })).data.map(({ uid, qd_num }) => [uid, qd_num])
  const next = (days = 1) => client.fetch('/dev/clock', { ms: days * day })

  expect(await info()).toMatchObject({ todayinfo: {}, qd_num: 0 })
  // He signs first and gains the same 5 points, so that the tie between the two is settled by who
  // came earlier.
  await other.api('do=qiandao&op=qiandao')
  const taps = await Promise.all([sign(), sign()])
  // Both requests are under way together, and whichever comes second is refused. The codes are
  // sorted because it doesn't matter which one that is.
  expect(taps.map(({ errno }) => errno).sort()).toEqual([0, errnoAlreadySigned])
  const today = await ranks('today')
  // Five points is the least that a sign-in brings, and these two were the last to sign, so they
  // end the list. That makes the place of 1004 equal to the length of the list.
  expect([today.slice(-2), (await info()).todayinfo]).toEqual([[[1002, 1], [1004, 1]], { paiming: today.length, qd_jifen: 5, qd_num: 1, qd_count_num: 1 }])

  const gains = ['5']
  for (let days = 2; days <= 30; days++) {
    await next()
    // Keeps the digits and the separators of the message: points, then the coupon in yuan, then
    // the days of membership. Day 30 leaves `10、5、3`.
    gains.push((await sign()).message.replace(/[^\d、]/g, ''))
  }
  // 10 a day at most, 20 more each 7th day, a coupon on the 15th, a membership on the 30th.
  expect([gains.slice(0, 8), gains[14], gains[29]]).toEqual([['5', '6', '7', '8', '9', '10', '30', '10'], '10、5', '10、5、3'])
  // Days 1 to 5 bring 5 to 9 points, the other 25 days bring 10 each, and days 7, 14, 21 and 28
  // add 20 each: 35 + 250 + 80 = 365.
  const total = 5 + 6 + 7 + 8 + 9 + 25 * 10 + 4 * 20
  expect((await client.api<SignInTotals>('do=qiandao&op=jlinfo')).data.zong).toEqual({ jifentotal: total, quannum: 2, vipdays: 3 })
  expect((await client.api<FlowRow[]>('do=mycoin&op=getList', { credittype: 'credit1', psize: '100' })).data.reduce((sum, { num }) => sum + num, 0)).toBe(total)
  // The coupon of day 15 is valid for 30 days, so on day 30 it still counts beside the new one.
  expect((await client.api<CouponRow[]>('do=coupon&op=getCoupons', { type: 'able' })).data.filter(({ amount }) => amount === 5)).toHaveLength(2)
  expect((await client.api<SignInRewardRow[]>('do=qiandao&op=getRewardList')).data[0]).toMatchObject({ qd_jifen: 10, quan: { amount: 5 }, vip: { days: 3 } })
  expect(await client.api('do=qiandao&op=getRewardList', { page: '3' })).toMatchObject({ errno: errnoSignInListEnd })

  // `zong` leaves out whoever last signed before yesterday, which by now is everybody else.
  // `jifen` has no such limit, so just its first row is compared.
  expect([await ranks('today'), await ranks('zong'), (await ranks('jifen'))[0]]).toEqual([[[1004, 30]], [[1004, 30]], [1004, 30]])
  // Two days on, one whole day has no sign-in. The streak falls to 0 while the count of all days
  // stays at 30, and the next sign-in brings 5 points again.
  await next(2)
  expect(await info()).toMatchObject({ todayinfo: {}, qd_num: 0, qd_count_num: 30 })
  expect((await sign()).message).toBe('签到成功，获得 5 积分')
})

it('rewards a day once, and takes no time back, when the calendar is set back and put right', async () => {
  const clock = new ManualClock()
  const service = await startService({}, { clock })
  onTestFinished(() => service.close())
  const client = service.client()
  await client.signInAs(1004)
  const sign = async () => (await client.api('do=qiandao&op=qiandao')).errno
  const study = async () => {
    await clock.advance(600_000)
    await client.api('do=record&op=realPlay', { realPlayTime: '600' })
    return (await client.api<StudyTimeInfo>('do=studytime&op=init')).data.total_duration
  }
  await openTrial(client)
  const before = await study()
  const signed = [await sign()]
  const studied = [await study()]
  for (const jump of [-day, 0]) {
    clock.jump = jump
    signed.push(await sign())
    studied.push(await study())
  }
  // With the calendar a day back, the last sign-in lies on the day after "today", which `sign`
  // refuses as well. Once it is put right, the row of that day is found.
  expect(signed).toEqual([0, errnoAlreadySigned, errnoAlreadySigned])
  // The ten minutes reported while the calendar was back add nothing, but they don't lower the
  // total either. The next ten count again.
  expect(studied.map((minutes) => minutes - before)).toEqual([10, 10, 20])
  await clock.advance(day)
  expect(await sign()).toBe(0)
})

it('gives a point for each minute of study, 100 a day, and keeps what nobody has asked for', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  await client.signInAs(1004)
  const info = async () => (await client.api<StudyTimeInfo>('do=studytime&op=init')).data
  const study = async (minutes: number) => {
    await client.fetch('/dev/clock', { ms: minutes * 60_000 })
    await client.api('do=record&op=realPlay', { realPlayTime: String(minutes * 60) })
  }
  expect(await client.api('do=studytime&op=exchange')).toMatchObject({ errno: 40000 })
  await openTrial(client)

  // The first minutes after midnight, so that both reports fall on one day.
  await client.nextDay()
  await client.api('do=record&op=realPlay', { realPlayTime: '0' })
  await study(30)
  // With a precision of -1, `closeTo` accepts whatever is less than 5 away from 98.
  expect(await info()).toMatchObject({ today_duration: 30, canexchange: 30, remain_duration: 70, today_exchange: 0, ranking: expect.closeTo(98, -1) })
  expect(await client.api('do=studytime&op=exchange')).toMatchObject({ errno: 0, message: '兑换成功，获得 30 积分' })
  expect(await client.api('do=studytime&op=exchange')).toMatchObject({ errno: 40000 })
  await study(200)
  // Of the 230 minutes 100 count, and 30 of those are already exchanged, which leaves 70.
  expect(await info()).toMatchObject({ today_duration: 230, canexchange: 70, remain_duration: 0, today_exchange: 30, total_exchange: 30 })
  await client.fetch('/dev/clock', { ms: day })
  // The new day resets what belongs to a day, but the 70 points can still be exchanged.
  expect(await info()).toMatchObject({ today_duration: 0, canexchange: 70, remain_duration: 100, today_exchange: 0, ranking: 0, total_ranking_available: true })
})
