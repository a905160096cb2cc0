/*
 * Buys memberships and balance through a running service, from the balance, on the cashier's pages
 * and by store receipts, and checks that money and days come out right when payments repeat,
 * overlap, arrive late or are forged. Buyer wraps a signed-in client; which user it signs in
 * matters, since they start with different balances and memberships. The last test calls the
 * operations directly, from many workers at once, and compares sums over the tables.
 */
import { expect, it, onTestFinished } from 'vitest'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { ManualClock } from '@/core/clock'
import type { ApiName } from '@/core/protocol/api-ops'
import { errnoAlreadyOwned, errnoBalanceShort, errnoBindMobileFirst, errnoOfferChanged } from '@/core/protocol/errno'
import type { AiMembershipOffer, BalanceOffer } from '@/core/protocol/shop'
import { record } from '@/core/json'
import type { Service } from '../service'
import type { Settings } from '../settings'
import type { Client } from '../testing/client'
import { openInside } from '../testing/inside'
import { startService, type TestService } from '../testing/start'
import { commissionOperations } from '../wallet/commission-ops'
import { copperOperations } from '../wallet/copper-ops'
import { orderOperations } from './ops'
import { paymentOperations } from './payment-ops'
import { writeReceipt } from './store-receipt'

const day = 86_400_000
const [monthPlan, yearPlan] = [101, 103]

/** Somebody who pays. */
class Buyer {
  private readonly client: Client

  constructor(client: Client) {
    this.client = client
  }

  static async enter(service: TestService, uid = 1004): Promise<Buyer> {
    const client = service.client()
    await client.signInAs(uid)
    return new Buyer(client)
  }

  /**
   * Fields go out as text, as in a form, and the operations turn them back into numbers.
   * Osystem=ios makes the service offer iap, which topUp needs for receipts.
   */
  ask<T = unknown>(controller: string, op: string, fields: Record<string, string | number> = {}) {
    const texts = Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, String(value)]))
    return this.client.api<T>(`Osystem=ios&do=${controller}&op=${op}`, texts)
  }

  buyPlan(spec_id = monthPlan, expected_price = 30) {
    return this.ask<{ orderid: string }>('vip', 'buyVip', { spec_id, expected_price })
  }

  async topUp(num: number, method = 'wechat', good_id: number | '' = ''): Promise<string> {
    const { data } = await this.ask<{ orderid: string }>('balance', 'addOrder', { good_id, num, price: num, method })
    return data.orderid
  }

  /** Opens the company's page, and answers what it asks. */
  async payOutside(ordertype: string, orderid: string, answer = 'pay', company = 'wx'): Promise<string> {
    const { data: page } = await this.ask<string>('pay', `${company}_app`, { ordertype, orderid, isScan: 0 })
    const reply = await fetch(page, { method: 'POST', body: new URLSearchParams({ answer }) })
    return reply.text()
  }

  async balance(): Promise<number> {
    return (await this.ask<BalanceOffer>('balance', 'init')).data.credit2
  }

  async daysLeft(): Promise<number> {
    const { level } = (await this.ask<AiMembershipOffer>('vip', 'qvx_init')).data
    // Takes the 2 out of 剩余 2 天. No membership gives 0, and so does one for ever, whose text has
    // no digits.
    return Number(level.membervip?.remain_time.match(/\d+/)?.[0] ?? 0)
  }
}

async function open(settings: Partial<Settings> = {}, clock?: ManualClock) {
  const service = await startService(settings, { clock })
  onTestFinished(() => service.close())
  return service
}

it('takes a membership from the balance once, however often its order is paid, and adds its days to those that are left', async () => {
  const service = await open()
  const buyer = await Buyer.enter(service)
  const { data: { orderid } } = await buyer.buyPlan()
  const pay = () => buyer.ask('pay', 'credit2', { ordertype: 'vip', orderid })
  expect(await pay()).toMatchObject({ errno: errnoBalanceShort })

  // The gift is in fen: 100 yuan, of which the plan takes 30.
  await service.client().fetch('/dev/give', { uid: 1004, balance: 10_000 })
  expect(await buyer.buyPlan(), 'the same order again').toMatchObject({ data: { orderid } })
  // All three are answered with success, yet 100 - 30 = 70 shows that the price was taken once.
  expect((await Promise.all([pay(), pay(), pay()])).map(({ errno }) => errno)).toEqual([0, 0, 0])
  expect([await buyer.balance(), await buyer.daysLeft()]).toEqual([70, 30])

  const next = await buyer.buyPlan()
  expect(next.data.orderid).not.toBe(orderid)
  await buyer.ask('pay', 'credit2', { ordertype: 'vip', orderid: next.data.orderid })
  expect([await buyer.balance(), await buyer.daysLeft()]).toEqual([40, 60])
})

it('orders nothing at another price, for a guest, for somebody else or for whoever has it for ever', async () => {
  const service = await open()
  const buyer = await Buyer.enter(service)
  expect(await buyer.buyPlan(yearPlan, 1)).toMatchObject({ errno: errnoOfferChanged })
  expect(await buyer.ask('balance', 'addOrder', { good_id: 5, num: 328, price: 1, method: 'wechat' })).toMatchObject({ errno: errnoOfferChanged })
  // Half a coin isn't a whole number, and the balance in the next line is no way to top itself up.
  expect(await buyer.ask('balance', 'addOrder', { good_id: '', num: 0.5, price: 0.5, method: 'wechat' })).toMatchObject({ errno: 40001 })
  expect(await buyer.ask('balance', 'addOrder', { good_id: '', num: 50, price: 50, method: 'credit' })).toMatchObject({ errno: 40000 })
  expect(await (await Buyer.enter(service, 1009)).buyPlan()).toMatchObject({ errno: errnoBindMobileFirst })

  const owner = await Buyer.enter(service, 1001)
  expect(await owner.buyPlan()).toMatchObject({ errno: errnoAlreadyOwned })
  const { data: { orderid } } = await buyer.buyPlan()
  // Another's order is answered as not found, whether he tries to pay it or asks about it, and
  // neither balance moves.
  expect(await owner.ask('pay', 'credit2', { ordertype: 'vip', orderid })).toMatchObject({ errno: 40400 })
  expect(await owner.ask('pay', 'wx_query', { ordertype: 'vip', orderid })).toMatchObject({ errno: 40400 })
  expect([await owner.balance(), await buyer.balance()]).toEqual([50, 0])
})

it('credits what the cashier was paid also after a restart, and once', async () => {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'paying-'))
  // Vitest runs these hooks in reverse, so the service that is opened later closes before its
  // directory goes.
  onTestFinished(() => rmSync(dataDir, { recursive: true, force: true }))
  const start = Date.UTC(2027, 0, 5)
  const before = await startService({ dataDir }, { clock: new ManualClock(start) })
  const early = await Buyer.enter(before)
  const [vip, topup] = [(await early.buyPlan()).data.orderid, await early.topUp(30)]
  // A refusal on the page doesn't end the order: a query finds it unpaid, and the same order is
  // paid right after.
  expect(await early.payOutside('vip', vip, 'refuse')).toContain('已取消')
  expect(await early.ask('pay', 'wx_query', { ordertype: 'vip', orderid: vip })).toMatchObject({ errno: 40000 })
  expect(await early.payOutside('vip', vip)).toContain('支付成功')
  await early.payOutside('credit2', topup, 'pay', 'ali')
  await before.close()

  // Nobody has asked for them meanwhile, and the orders have lapsed since.
  const clock = new ManualClock(start + day)
  const after = await open({ dataDir }, clock)
  await clock.advance(0)
  const buyer = await Buyer.enter(after)
  // The balance holds the top-up of 30. All 30 days are left, since they count from the delivery
  // after the restart and not from the payment a day before.
  expect([await buyer.balance(), await buyer.daysLeft()]).toEqual([30, 30])
  expect(await buyer.ask('pay', 'wx_query', { ordertype: 'vip', orderid: vip })).toMatchObject({ errno: 0 })
  // A minute more of running must not credit anything twice; remain_time rounds up, so it still
  // reads 30.
  await clock.advance(60_000)
  expect([await buyer.balance(), await buyer.daysLeft()]).toEqual([30, 30])
})

it('turns money that has nothing left to buy into balance, and never lets an order be paid that is paid already', async () => {
  const service = await open()
  const buyer = await Buyer.enter(service)
  const { data: { orderid } } = await buyer.buyPlan()
  // Both pages are opened before either is paid, so one order of 30 can be paid for twice.
  const pages = await Promise.all(['wx', 'ali'].map((company) => buyer.ask<string>('pay', `${company}_app`, { ordertype: 'vip', orderid, isScan: 0 })))
  for (const { data } of pages) await fetch(data, { method: 'POST', body: new URLSearchParams({ answer: 'pay' }) })
  // Ordering again brings the earlier payments to light, so the answer is that they have arrived,
  // and no new order is placed.
  expect(await buyer.buyPlan()).toMatchObject({ errno: errnoAlreadyOwned, message: '上一笔支付已到账' })
  // One payment became 30 days, the other 30 of balance.
  expect([await buyer.balance(), await buyer.daysLeft()]).toEqual([30, 30])
  expect(await buyer.ask('pay', 'wx_app', { ordertype: 'vip', orderid, isScan: 0 })).toMatchObject({ errno: errnoAlreadyOwned })
})

it('believes only signed notices and receipts, and a receipt for one order', async () => {
  const storeKey = 'a key of the store'
  const service = await open({ storeKey })
  const buyer = await Buyer.enter(service)
  const [first, second] = [await buyer.topUp(6, 'iap', 1), await buyer.topUp(6, 'iap', 1)]
  const forged = { text: JSON.stringify({ transaction: 'x', orderid: first, amount: 600, at: 0 }), sign: 'f'.repeat(64) }
  expect(await service.client().fetch('/pay/notice', forged)).toMatchObject({ errno: 40300 })

  const receiptOf = (transactionId: string, productId = 'balance.6', key = storeKey) => writeReceipt({ transactionId, productId }, key)
  const verify = async (orderid: string, receipt: string) => (await buyer.ask('pay', 'iap', { ordertype: 'credit2', orderid, receipt })).errno
  // In order: signed with another key, 3; for another product, 9; accepted, 0; the same receipt
  // for the same order again, 0 without a second credit; that transaction for the second order, 8;
  // a new transaction, 0. The balance of 12 is thus two top-ups of 6.
  expect([
    await verify(first, receiptOf('a', 'balance.6', 'another key')),
    await verify(first, receiptOf('a', 'balance.328')),
    await verify(first, receiptOf('a')),
    await verify(first, receiptOf('a')),
    await verify(second, receiptOf('a')),
    await verify(second, receiptOf('b')),
  ]).toEqual([3, 9, 0, 0, 8, 0])
  expect(await buyer.balance()).toBe(12)
})

it('loses and makes no fen in a thousand movements at once', async () => {
  const operations = (service: Service) => ({
    api: Object.assign({}, ...[orderOperations, paymentOperations, copperOperations, commissionOperations].map((list) => list(service).api)),
  })
  const { registry, service, close } = openInside(operations, { clock: new ManualClock() })
  onTestFinished(close)
  const { accounts, cashier, purse, store } = service
  const people = [1002, 1003, 1004, 1005]
  const wealth = ['balance', 'commission', 'copper'] as const
  // The argument closes the bracket itself and carries on with the query. In SQLite total gives 0,
  // where sum gives null, when no row matches.
  const total = (what: string) => Number(store.row(`select total(${what}`)?.sum)
  const figures = () => ({
    // A fen is worth one coin of copper.
    worth: total("num) as sum from flow where purse in ('balance', 'commission', 'copper')"),
    days: total('until - since) / 86400 as sum from member where uid in (1002, 1003, 1004, 1005)'),
    shared: total("num) as sum from flow where purse = 'commission' and json_extract(doc, '$.friend') is not null"),
    withdrawn: total("json_extract(doc, '$.num')) as sum from withdrawal"),
    paidIn: total('amount) as sum from money_in'),
    sold: total("price) as sum from purchase where type = 'vip' and paid_at is not null"),
  })
  for (const uid of people) {
    accounts.addIdentity('weixin', `wechat ${uid}`, uid)
    for (const name of wealth) purse.add(uid, name, 20_000, '')
  }
  const before = figures()
  const ask = (uid: number, name: ApiName, body: object) => registry.answer(name, { uid, login: null, address: '' }, { ...body })

  async function buy(uid: number, chance: number): Promise<void> {
    // chance decides what is ordered: 8 takes the plan, 7 takes 1 + 7 = 8 coins.
    const isPlan = chance % 2 === 0
    const num = 1 + (chance % 9)
    const { data } = isPlan
      ? await ask(uid, 'vip/buyVip', { spec_id: monthPlan, expected_price: 30 })
      : await ask(uid, 'balance/addOrder', { num, price: num, method: 'wechat' })
    const order = { ordertype: isPlan ? 'vip' : 'credit2', orderid: record(data).orderid }
    const { data: page } = await ask(uid, 'pay/wx_app', { ...order, isScan: 0 })
    // With an empty address the page is /pay/ and the payment's number, which is what the cashier
    // takes. Multiples of 3 are paid outside first, so that the calls below meet an order with
    // money already on its way.
    if (chance % 3 === 0 && page) cashier.answer(String(page).slice('/pay/'.length), true)
    await Promise.all([ask(uid, 'pay/credit2', order), ask(uid, 'pay/wx_query', order), ask(uid, 'pay/credit2', order)])
  }

  async function move(uid: number, chance: number): Promise<void> {
    const attempt = `${chance}`
    // Both calls carry the same attempt, like one request sent twice. 15 exchanges copper, 20
    // withdraws commission.
    const once = () => (chance % 2 ? ask(uid, 'copper/exchange', { tier: 2, attempt }) : ask(uid, 'commission/cash', { cash_way: 'wechat', cash_num: 10, attempt }))
    await Promise.all([once(), once()])
  }

  // 40 workers with 25 deeds each make the thousand, and 10 workers share each person, so that
  // they contend for the same purses.
  await Promise.all(Array.from({ length: 40 }, async (_, worker) => {
    const uid = people[worker % people.length]!
    for (let deed = 0; deed < 25; deed++) {
      const chance = Math.floor(Math.random() * 1000)
      await (chance % 5 ? buy(uid, chance) : move(uid, chance))
    }
  }))
  const after = figures()
  const grown = (name: keyof typeof after): number => after[name] - before[name]
  // Unless each of these kinds of movement has happened, the equations below would prove little.
  expect(Math.min(grown('sold'), grown('paidIn'), grown('withdrawn'), grown('shared'))).toBeGreaterThan(0)
  // Moves between the purses cancel out. Money paid in and commission that names a friend add to
  // the total, memberships sold and withdrawals take from it; a lost or doubled fen breaks the
  // equality.
  expect(grown('worth')).toBe(grown('paidIn') + grown('shared') - grown('sold') - grown('withdrawn'))
  // A plan of 30 days sells for 3,000 fen, so each 100 fen sold must have lengthened a term by one
  // day.
  expect(grown('days')).toBe(grown('sold') / 100)
  for (const uid of people) for (const name of wealth) expect(purse.balance(uid, name)).toBeGreaterThanOrEqual(0)
})
