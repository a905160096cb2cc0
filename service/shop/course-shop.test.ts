/*
 * Plays purchases through from the offer to the order, the payment and what the buyer then owns.
 * Each test opens a service of its own, with a clock that moves only when told to, three courses,
 * a series of them and a buyer with money. Requests go straight to the registry. An order names
 * the price that the buyer has seen, and both ordering and paying can still refuse it, so many
 * tests place orders first and pay them afterwards.
 */
import { expect, it, onTestFinished } from 'vitest'
import { ManualClock } from '@/core/clock'
import { record } from '@/core/json'
import type { ApiName } from '@/core/protocol/api-ops'
import { lessonLink } from '@/core/protocol/app-link'
import { errnoAlreadyOwned, errnoBindMobileFirst, errnoOfferChanged } from '@/core/protocol/errno'
import type { LessonPurchase, SeriesPurchase } from '@/core/protocol/shop'
import type { Lesson, Plan } from '../lessons/course'
import { orderOperations } from '../orders/ops'
import { paymentOperations } from '../orders/payment-ops'
import type { Service } from '../service'
import { openInside } from '../testing/inside'
import { couponOperations } from '../wallet/coupon-ops'
import { courseOrderOperations } from './ops'

/**
 * A plan's id is its course's with one more digit: 9011 and 9012 belong to 901. `whole` is the
 * series of all three.
 */
const [course, free, other, whole] = [901, 902, 903, 950]
/**
 * The guest is an account that must bind a mobile number before it can order what costs money.
 */
const [buyer, friend, guest] = [1004, 1002, 1009]
/**
 * In seconds; the clock is advanced in milliseconds, hence the factor 1000 further down.
 */
const year = 365 * 86_400

function open() {
  const clock = new ManualClock(Date.UTC(2027, 0, 5))
  // Merges the `api` parts of the four lists into one, as a purchase passes through orders,
  // payments and coupons.
  const operations = (service: Service) => ({
    api: Object.assign({}, ...[orderOperations, paymentOperations, courseOrderOperations, couponOperations].map((list) => list(service).api)),
  })
  const { service, registry, close } = openInside(operations, { clock })
  // Closes the service also when an expectation fails in the middle of a test.
  onTestFinished(close)
  const { lessons, purse } = service
  // `more` comes last and so replaces the plain values, such as the levels.
  const add = (id: number, plans: readonly Plan[], more: Partial<Lesson> = {}) =>
    lessons.add({
      id, teacher: 1, at: 0, bookname: `第${id}课`, images: '', plans, marketprice: 0, categories: [], difficulty: 1, strength: '', descript: '', notice: '',
      levels: [], integral: 10, chapters: [], ...more,
    }, [], [])
  // Plans run for ever with -1 days. Those whose id ends in 1 are the default, which the offer
  // marks with `ischoose`.
  const plan = (id: number, price: number, days = -1): Plan => ({ id, price, days, isDefault: id % 10 === 1 })
  add(course, [plan(9011, 99, 365), plan(9012, 199)], { levels: [2] })
  // A price below 1 counts as free: the offer shows 0 for it.
  add(free, [plan(9021, 0.99)])
  // Just above 100, from where the newcomers' coupon is good.
  add(other, [plan(9031, 101)])
  lessons.addSeries({ id: whole, kind: 1, teacher: 1, name: '合集', short: '', cover: '', descript: '', bundle: { price: 150, days: -1 } }, [course, free, other])
  // The purse counts in hundredths, so this is 1000, and `balance` divides by 100 again.
  purse.add(buyer, 'balance', 100_000, '')

  // The address given here turns up again in the links to payment pages and pictures.
  const ask = (name: ApiName, body: object, uid = buyer) => registry.answer(name, { uid, login: null, address: 'http://here' }, { ...body })
  const balance = () => purse.balance(buyer, 'balance') / 100
  // Without fields this orders the year's plan for 99 with no coupon.
  const order = (fields: object = {}, uid = buyer) => ask('confirm/addOrder', { id: course, spec_id: 9011, coupon_id: 0, expected_price: 99, ...fields }, uid)
  const pay = (reply: { data: unknown }, ordertype = 'lesson') => ask('pay/credit2', { ordertype, orderid: record(reply.data).orderid })
  return { service, clock, ask, balance, order, pay }
}

it('sells a course once, for the time and the price that the buyer has seen', async () => {
  const { service, clock, ask, balance, order, pay } = open()
  expect((await ask('confirm/init', { id: course })).data).toMatchObject({
    spec_list: [{ spec_id: 9011, spec_price: 99, spec_day: 365, ischoose: 1 }, { spec_id: 9012, ischoose: 0 }], credit2: 1000,
  })
  // In turn: a wrong price, the price of another plan, a plan of another course, and a coupon that
  // the buyer hasn't got.
  const refused = [{ expected_price: 1 }, { spec_id: 9012 }, { spec_id: 9031, expected_price: 101 }, { coupon_id: 1, expected_price: 79 }]
  expect(await Promise.all(refused.map(async (fields) => (await order(fields)).errno))).toEqual(refused.map(() => errnoOfferChanged))
  expect(await order({}, guest)).toMatchObject({ errno: errnoBindMobileFirst })

  // Two open orders for one course may stand side by side; paying decides between them.
  const [long, short] = [await order({ spec_id: 9012, expected_price: 199 }), await order()]
  expect(record(short.data).orderid).not.toBe(record(long.data).orderid)
  // Paying an order twice succeeds twice but costs once: 1000 − 99 = 901, with the course's 10
  // points credited once. The longer plan is refused because its price has changed with the
  // purchase.
  expect((await Promise.all([pay(short), pay(short), pay(long)])).map(({ errno }) => errno)).toEqual([0, 0, errnoOfferChanged])
  expect([balance(), service.purse.balance(buyer, 'points')]).toEqual([901, 10])
  // With the year's plan in hand, the same plan is no longer on offer.
  expect(await order()).toMatchObject({ errno: errnoOfferChanged })

  await clock.advance(year * 1000)
  expect(service.possessions.isOwned(buyer, course)).toBe(false)
  expect(await order()).toMatchObject({ errno: 0 })
})

it('lets whoever has a course for a year have it for ever, for the difference', async () => {
  const { service, clock, ask, balance, order, pay } = open()
  await pay(await order())
  const { spec_list } = (await ask('confirm/init', { id: course })).data as LessonPurchase
  // 199 less the 99 already paid leaves 100, and the shorter plan is gone from the list.
  expect(spec_list).toEqual([{ spec_id: 9012, spec_price: 199, quote_price: 100, quote_reason: '已付金额抵扣', spec_day: -1, ischoose: 0 }])
  expect(await pay(await order({ spec_id: 9012, expected_price: 100 }))).toMatchObject({ errno: 0 })
  // 1000 − 99 − 100 = 801. With the unlimited plan there is nothing left to sell.
  expect([balance(), await ask('confirm/init', { id: course })]).toMatchObject([801, { errno: errnoAlreadyOwned }])
  // Goes well past the end of the first year, so that only the second purchase can still hold the
  // course.
  await clock.advance(2 * year * 1000)
  expect(service.possessions.isOwned(buyer, course)).toBe(true)
})

it('takes a coupon off one order, and gives back what was paid for another', async () => {
  const { service, ask, balance, order, pay } = open()
  expect(await ask('getcoupon/regGive', {})).toMatchObject({ errno: 0 })
  expect(await ask('getcoupon/regGive', {})).toMatchObject({ message: '您已领取过新人礼券' })
  const [coupon] = ((await ask('confirm/init', { id: course })).data as LessonPurchase).coupon_list
  const coupon_id = coupon!.id
  // The coupon takes off 20, but 99 is below the 100 that it asks for.
  expect(await order({ coupon_id, expected_price: 79 }), 'good from 100').toMatchObject({ errno: errnoOfferChanged })
  // Both orders name the same coupon, 101 − 20 = 81 and 199 − 20 = 179: ordering doesn't use it
  // up, paying does.
  const first = await order({ id: other, spec_id: 9031, coupon_id, expected_price: 81 })
  const second = await order({ spec_id: 9012, coupon_id, expected_price: 179 })
  // This payment is begun before the first order is paid, while the coupon is still unused.
  const page = await ask('pay/wx_app', { ordertype: 'lesson', orderid: record(second.data).orderid, isScan: 0 })
  expect(await pay(first)).toMatchObject({ errno: 0 })
  expect(await pay(second)).toMatchObject({ errno: errnoOfferChanged, message: expect.stringContaining('代金券') })
  expect(balance()).toBe(919)
  // Cuts the address off to get what the cashier knows the payment by, then reports it as paid.
  // The coupon is gone by now, so the 179 go to the balance, 919 + 179 = 1098, and the course
  // isn't handed over.
  service.cashier.answer(String(page.data).slice('http://here/pay/'.length), true)
  expect(await ask('pay/wx_query', { ordertype: 'lesson', orderid: record(second.data).orderid })).toMatchObject({ message: '订单已失效，款项已转入余额' })
  expect([balance(), service.possessions.isOwned(buyer, course)]).toEqual([1098, false])

  // A coupon worth more than the course leaves nothing to pay.
  service.coupons.give(buyer, { amount: 20_000, least: 0, name: '', description: '' }, 2e9)
  const [best] = service.coupons.usable(buyer)
  // 200 off a price of 99 stops at 0. The order itself completes the purchase, and its answer uses
  // the number for a course already owned.
  expect(await order({ coupon_id: best!.id, expected_price: 0 })).toMatchObject({ errno: errnoAlreadyOwned, message: '购买成功' })
  expect([service.possessions.isOwned(buyer, course), service.coupons.usable(buyer)]).toEqual([true, []])
})

// The order still carries the plan and the price of the other course, and both are ignored for a
// free one.
it('hands a free course over at once, to a guest too', async () => {
  const { service, ask, order } = open()
  expect((await ask('confirm/init', { id: free }, guest)).data).toMatchObject({ spec_list: [{ spec_price: 0 }] })
  expect(await order({ id: free }, guest)).toMatchObject({ errno: errnoAlreadyOwned })
  expect(service.possessions.isOwned(guest, free)).toBe(true)
})

it('gives a course to a friend, who hears of it and from whom', async () => {
  const { service, ask, balance, order, pay } = open()
  expect((await ask('confirm/init', { id: course, giftUid: friend })).data).toMatchObject({ giftMember: { uid: friend, nickname: expect.any(String) } })
  // A gift and a purchase of the same course don't get in each other's way: both are paid, 1000 −
  // 2 × 99 = 802.
  const [gift, own] = [await order({ giftUid: friend }), await order()]
  expect(await pay(gift)).toMatchObject({ errno: 0 })
  expect(await pay(own)).toMatchObject({ errno: 0 })
  expect([service.possessions.isOwned(friend, course), balance()]).toEqual([true, 802])
  const giver = service.accounts.get(buyer).nickname
  expect(service.notices.page(friend, 'system', { limit: 1, offset: 0 })[0]).toMatchObject({ content: expect.stringContaining(giver), link: lessonLink(course) })

  // Refused in turn: a course that the friend has, a free course, a receiver who doesn't exist,
  // and at last a giver whom the friend has blocked.
  expect(await order({ giftUid: friend }), 'he has it').toMatchObject({ errno: 40000 })
  expect(await order({ giftUid: friend, id: free })).toMatchObject({ errno: 40000 })
  expect(await order({ giftUid: 77 })).toMatchObject({ errno: 40400 })
  service.blacklist.toggle(friend, buyer)
  expect(await order({ giftUid: friend, id: other, spec_id: 9031, expected_price: 101 })).toMatchObject({ message: '对方暂不接受您的礼物' })
})

it('sells the last one to one of two', async () => {
  const { service, ask, order, pay } = open()
  // Adding a course under an id that exists replaces it, here with a single one in stock.
  service.lessons.add({ ...service.lessons.need(course), stock: 1 }, [], [])
  const [own, gift] = [await order(), await order({ giftUid: friend })]
  // Orders reserve nothing, so both could be placed; the first payment takes the last one and the
  // second is refused.
  expect((await Promise.all([pay(own), pay(gift)])).map(({ errno }) => errno)).toEqual([0, 40000])
  expect(await ask('confirm/init', { id: course }, friend)).toMatchObject({ message: '该课程已售罄' })
})

it('sells a series for what its buyer hasn’t got of it yet, with its later courses', async () => {
  const { service, ask, balance, pay } = open()
  const offer = async () => ((await ask('series/orderInit', { id: whole })).data as SeriesPurchase).bundle
  // The single prices add up to 99 + 101 = 200, as the free course adds nothing.
  expect(await offer()).toMatchObject({ price: 150, marketprice: 200, deduction: 0, owned_count: 0 })
  // The bundle falls by the same share as its worth: 150 × 99 / 200 = 74.25, which leaves 75.75.
  service.possessions.give(buyer, 'lesson', course, { until: 0, orderid: '' })
  // 99 of 200 are paid for.
  expect(await offer()).toMatchObject({ price: 75.75, remain_sum: 101, deduction: 74.25, owned_count: 1 })
  const order = (expected_price: number) => ask('series/addOrder', { id: whole, expected_price })
  expect(await order(150)).toMatchObject({ errno: errnoOfferChanged })
  expect(await pay(await order(75.75), 'series')).toMatchObject({ errno: 0 })
  // The list is evaluated in order, so the balance, 1000 − 75.75, is read before the last order is
  // tried.
  expect([balance(), service.possessions.isOwned(buyer, other), await order(75.75)]).toMatchObject([924.25, true, { errno: errnoAlreadyOwned }])
})

it('offers newcomers their coupon once a day, and learners the memberships that open their course', async () => {
  const { service, clock, ask, order, pay } = open()
  const { courseLevels, welcomeCoupon } = service
  // The second call comes on the same day, and uid 0 is nobody who could take a coupon.
  expect([welcomeCoupon.offer(buyer), welcomeCoupon.offer(buyer), welcomeCoupon.offer(0)]).toEqual([true, false, false])
  await clock.advance(86_400_000)
  expect(welcomeCoupon.offer(buyer)).toBe(true)
  await pay(await order())
  // Another day passes so that the daily limit can't be the reason: it is the purchase that ends
  // the offers.
  await clock.advance(86_400_000)
  expect(welcomeCoupon.offer(buyer)).toBe(false)

  const facts = { level_name: '', images: '', buyimages: '', headimg: '/face.png', teachername: '', description: { xue: '', xi: '', lian: '', chai: '' } }
  const [first] = [courseLevels.add(facts), courseLevels.add(facts)]
  // Replaces the level set in `open` by the first of the two memberships; the second must not
  // appear for this course.
  service.lessons.add({ ...service.lessons.need(course), levels: [first] }, [], [])
  const levels = async (lesson_id: number) => record<{ level_list: { id: number }[] }>((await ask('vip/init', { lesson_id })).data).level_list
  expect(await levels(course)).toMatchObject([{ id: first, headimg: 'http://here/face.png' }])
  // This course names no levels, so no membership opens it.
  expect(await levels(other)).toEqual([])
})
