import { errnoAlreadyOwned, errnoNotFound, errnoReceiptFalse, errnoReceiptOther, errnoReceiptUsed } from '@/core/protocol/errno'
import type { OrderType, PayCompany } from '@/core/protocol/shop'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { randomToken } from '../core/random'
import { refuse, type Refusal } from '../core/refusal'
import type { Table } from '../core/store'
import type { Purse } from '../purse/purse'
import type { Cashier, CashierPayment, Notice, Paid } from './cashier'
import { readReceipt } from './store-receipt'

export interface Order {
  id: string
  uid: number
  type: OrderType
  /** What it is for, in the words of its type: the number of a plan, an amount of balance. */
  item: string
  /** In fen. */
  price: number
  at: number
  paid_at?: number
  title: string
  /** Where in the app the user met what he buys. */
  source: string
  /** Its name in the store that sells it. */
  productId?: string
  /** Of a course: for how long it is bought, -1 for ever. */
  days?: number
  /** What the price is less by. */
  coupon?: number
  /** In fen: what the buyer had paid for the same thing before, and the price is less by. */
  credited?: number
}

export interface MoneyIn {
  /** The transaction. */
  id: string
  uid: number
  orderid: string
  amount: number
  at: number
}

interface Delivery {
  /** Brings what was ordered to its buyer. Answers why it can't, null when it has: what was paid is then his again. */
  deliver(order: Order): Refusal | null
  /** What he reads when it is his. */
  thanks?(order: Order): string
}

interface Parts {
  cashier: Cashier
  purse: Purse
}

/** Seconds that an order can be paid, and is given again to whoever orders the same. */
const openFor = 1800

/** Orders and what is paid for them: each is delivered once, and money that finds nothing to buy goes to the balance. */
export class Purchases {
  private readonly core: Core
  private readonly parts: Parts
  private readonly orders: Table<Order>
  private readonly incoming: Table<MoneyIn>
  private readonly deliveries = new Map<OrderType, Delivery>()
  private readonly listeners: ((money: MoneyIn) => void)[] = []
  private readonly deliveryListeners: ((order: Order) => void)[] = []

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.orders = core.store.table('purchase')
    this.incoming = core.store.table('money_in')
    parts.cashier.listen((notice) => this.hear(notice))
    this.sell('credit2', {
      deliver({ uid, item, id }) {
        parts.purse.add(uid, 'balance', Number(item), '余额充值', { orderid: id })
        return null
      },
    })
  }

  sell(type: OrderType, delivery: Delivery): void {
    this.deliveries.set(type, delivery)
  }

  /** In fen; 0 for an order that he hasn't paid himself. */
  paidBy(uid: number, id: string): number {
    const order = this.orders.get({ id, uid })
    return order?.paid_at ? order.price : 0
  }

  /** What the buyer of a paid order reads; "" leaves the words to the app. */
  thanks(uid: number, type: OrderType, id: string): string {
    return this.deliveries.get(type)?.thanks?.(this.own(uid, type, id)) ?? ''
  }

  /** Whether he has ever bought anything; balance isn't anything yet. */
  hasBought(uid: number): boolean {
    return this.core.store.row("select 1 from purchase where uid = ? and type != 'credit2' and paid_at is not null and price > 0 limit 1", uid) !== undefined
  }

  /** Hears of all real money that users pay, in the transaction that credits it; purchases from the balance bring none. */
  onMoney(hear: (money: MoneyIn) => void): void {
    this.listeners.push(hear)
  }

  /** Hears of all that is delivered, however it was paid, in the same transaction. */
  onDelivery(hear: (order: Order) => void): void {
    this.deliveryListeners.push(hear)
  }

  /** The same unpaid order again for whoever orders the same. Null: it turned out to be paid, and is delivered now. */
  place(uid: number, wanted: Omit<Order, 'id' | 'uid' | 'at' | 'paid_at'>): Order | null {
    const { type, item, price, productId, days, coupon } = wanted
    const now = seconds(this.core.clock)
    const open = this.orders.find({ uid, type, item }, { order: 'at desc' }).filter((order) => !order.paid_at && order.at > now - openFor)
    for (const order of open) if (this.ask(order).paid_at) return null
    // A store may have sold it already, though its receipt is still on the way.
    const same = productId ? undefined : open.find((order) => order.price === price && order.days === days && order.coupon === coupon && !order.productId)
    if (same) return same
    const order: Order = { ...wanted, id: randomToken(this.core.random), uid, at: now }
    this.orders.put(order)
    return order
  }

  /** Nothing is taken for an order that is paid already. */
  payFromBalance(uid: number, type: OrderType, id: string): void {
    const order = this.ask(this.own(uid, type, id))
    if (order.paid_at) return
    if (type === 'credit2') throw refuse('余额不能用来充值')
    this.requireOpen(order)
    if (order.price > 0) this.parts.purse.spend(uid, 'balance', order.price, order.title, { orderid: id })
    const hindrance = this.deliver(order)
    if (hindrance) throw hindrance
  }

  /** Where the order can be paid by that company. */
  openPayment(uid: number, type: OrderType, id: string, method: PayCompany): CashierPayment {
    const order = this.own(uid, type, id)
    this.requireOpen(order)
    const { price, title, at } = order
    return this.parts.cashier.open({ orderid: id, method, amount: price, title, until: at + openFor })
  }

  /** Why it isn't paid, "" when it is. No refusal, which would take back what is credited on the way. */
  missing(uid: number, type: OrderType, id: string): string {
    if (this.ask(this.own(uid, type, id)).paid_at) return ''
    return this.incoming.get({ orderid: id }) ? '订单已失效，款项已转入余额' : '未查询到支付结果'
  }

  /** By the receipt of a store, which may come late and more than once. */
  payByReceipt(uid: number, id: string, receipt: string): void {
    const order = this.own(uid, 'credit2', id)
    const purchase = readReceipt(receipt, this.core.settings.storeKey)
    if (!purchase) throw refuse('购买凭证无效', errnoReceiptFalse)
    if (purchase.productId !== order.productId) throw refuse('购买凭证与订单不符', errnoReceiptOther)
    const transaction = `store ${purchase.transactionId}`
    const known = this.incoming.get({ id: transaction })
    if (known && known.orderid !== id) throw refuse('该凭证已用于其他订单', errnoReceiptUsed)
    // The store has no time limit: what it has sold is delivered whenever its receipt comes.
    this.credit({ transaction, orderid: id, amount: order.price, at: order.at })
  }

  /** Word from the cashier. */
  hear(notice: Notice): void {
    this.credit(this.parts.cashier.read(notice))
  }

  /** Once for each transaction. */
  private credit({ transaction, orderid, amount, at }: Paid): void {
    if (this.incoming.get({ id: transaction })) return
    const order = this.orders.get({ id: orderid })
    if (!order) throw refuse('没有这个订单', errnoNotFound)
    const { uid, price, title } = order
    const money: MoneyIn = { id: transaction, uid, orderid, amount, at }
    this.incoming.put(money)
    const fits = !order.paid_at && amount === price && at < order.at + openFor
    if (!fits || this.deliver(order)) this.parts.purse.add(uid, 'balance', amount, '支付款转入余额', { remark: title, orderid })
    for (const hear of this.listeners) hear(money)
  }

  /** The order, after a look at the cashier's: its notice may still be on the way. */
  private ask(order: Order): Order {
    if (order.paid_at) return order
    for (const paid of this.parts.cashier.paidFor(order.id)) this.credit(paid)
    return this.orders.get({ id: order.id }) ?? order
  }

  private own(uid: number, type: OrderType, id: string): Order {
    const order = this.orders.get({ id, uid, type })
    if (!order) throw refuse('没有这个订单', errnoNotFound)
    return order
  }

  private requireOpen({ at, paid_at }: Order): void {
    if (paid_at) throw refuse('订单已支付', errnoAlreadyOwned)
    if (seconds(this.core.clock) >= at + openFor) throw refuse('订单已过期，请重新下单')
  }

  private deliver(order: Order): Refusal | null {
    const delivery = this.deliveries.get(order.type)
    if (!delivery) return refuse('该商品已下架', errnoNotFound)
    const hindrance = delivery.deliver(order)
    if (hindrance) return hindrance
    this.orders.put({ ...order, paid_at: seconds(this.core.clock) })
    for (const hear of this.deliveryListeners) hear(order)
    return null
  }
}
