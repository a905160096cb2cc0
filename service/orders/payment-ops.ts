/*
 * Lets buyers pay from their balance, on a cashier page opened for one payment, or by a store
 * receipt, and sells balance itself as orders of the type 'credit2'. place makes the order, a
 * paying operation or a signed notice settles it, and the query tells whether it is paid;
 * purchases handles the orders, and the cashier the payments on its pages. The buyer's number
 * comes from the call, not from the form. Answers on a page and notices are handled within
 * atomically.
 */
import { toString as drawCode } from 'qrcode'
import { record } from '@/core/json'
import { errnoAlreadyOwned, errnoBindMobileFirst, errnoOfferChanged, errnoRefused } from '@/core/protocol/errno'
import { orderTypes, type NewTopup, type OrderCall, type OrderType, type Payable, type PayCompany, type PayWay } from '@/core/protocol/shop'
import { isLocal } from '../core/addresses'
import { seconds } from '../core/clock'
import { atomically } from '../core/core'
import { badRequest, refuse } from '../core/refusal'
import { fen, yuan } from '../purse/money'
import type { Operations, Service } from '../service'
import { flag, needed, oneOf, text, whole, type Asked } from '../wire/input'
import { apiOps, raw, say, type ApiHandlers, type Call } from '../wire/registry'
import { json, notFound, readJson, type WebRequest } from '../wire/web'
import { cashierPage } from './cashier-page'
import { ownTopup, topups } from './plans'
import type { Order } from './purchases'

const longestForm = 4096
const mostOrders = 200

/** The companies that a user can pay with: the service's own cashier stands in for them, where it may. */
function companies({ settings }: Service): PayWay[] {
  // On a host that isn't local and without the cashier setting no company is offered; the
  // operations that open a page check the same list, so they refuse then too.
  if (!settings.cashier && !isLocal(settings.host)) return []
  return [{ method: 'wechat', name: '微信支付', status: 1 }, { method: 'ali', name: '支付宝', status: 1 }]
}

/** How somebody can pay for what isn't balance. */
export function payable(service: Service, uid: number): Payable {
  return {
    payment: { method: [{ method: 'credit', name: '余额支付', status: 1 }, ...companies(service)], remind: '' },
    credit2: yuan(service.purse.balance(uid, 'balance')),
  }
}

/** Answers the order that is to be paid. */
export function place(service: Service, uid: number, wanted: Parameters<Service['purchases']['place']>[1]) {
  // What a guest buys would be lost with his device.
  if (service.accounts.get(uid).kind === 'yk') throw refuse('请先绑定手机号', errnoBindMobileFirst)
  const order = service.purchases.place(uid, wanted)
  // It is no refusal: the earlier payment is credited in this very call.
  return order ? { orderid: order.id } : raw({ errno: errnoAlreadyOwned, message: '上一笔支付已到账' })
}

export function paymentOperations(service: Service): Operations {
  const { cashier, clock, purchases, purse } = service

  function orderOf(body: Asked<OrderCall>): [type: OrderType, id: string] {
    return [oneOf(body.ordertype, orderTypes), needed(body.orderid, 64)]
  }

  function topup(body: Asked<NewTopup>, method: PayWay['method']): Omit<Order, 'id' | 'uid' | 'at'> {
    const good = body.good_id ? topups.find(({ id }) => id === whole(body.good_id)) : undefined
    if (body.good_id && !good) throw refuse('该充值档位已下架', errnoOfferChanged)
    // A receipt is for a product, and a sum of one's own has none.
    if (!good && method === 'iap') throw badRequest()
    const num = good?.num ?? whole(body.num, ownTopup)
    const price = good?.price ?? num
    // The amounts charged come from the good or from num; the price sent is just compared. Good 5
    // gives 328 coins, and ordering it with a price of 1 is refused.
    if (Number(body.price) !== price || Number(body.num) !== num) throw refuse('价格已更新', errnoOfferChanged)
    // Both sums are in fen: 30 coins of one's own choice become item 3000 and price 3000.
    return {
      type: 'credit2', item: String(fen(num)), price: fen(price), title: `余额充值 ${num} 币`, source: '',
      ...(method === 'iap' && { productId: good?.productId }),
    }
  }

  function company(method: PayCompany): Pick<ApiHandlers, 'pay/wx_app'>['pay/wx_app'] {
    return {
      who: 'user',
      mostAnHour: mostOrders,
      run({ uid, address }, body) {
        if (!companies(service).some((way) => way.method === method)) throw refuse('该支付方式暂不支持')
        const page = `${address}/pay/${purchases.openPayment(uid, ...orderOf(body), method).id}`
        // A scan gets the address of a picture, which leads another device to the same page.
        return flag(body.isScan) ? { qrcode: `${page}.svg` } : page
      },
    }
  }

  // One handler serves both companies, because it asks about the order and not about the way it
  // was paid.
  const query: ApiHandlers['pay/wx_query'] = {
    who: 'user',
    run({ uid }, body) {
      const order = orderOf(body)
      const message = purchases.missing(uid, ...order)
      return message ? raw({ errno: errnoRefused, message }) : say(purchases.thanks(uid, ...order), null)
    },
  }

  function waysToTopUp({ system }: Call): PayWay[] {
    return [...(system === 'ios' ? [{ method: 'iap', name: 'Apple 支付', status: 1 } as const] : []), ...companies(service)]
  }

  async function page({ method, path, address, read }: WebRequest) {
    // A path that doesn't fit, such as one with a number of 31 characters, leaves id empty and is
    // not found.
    const [, id = '', picture] = /^\/pay\/([\w-]{32})(\.svg)?$/.exec(path) ?? []
    if (!id) return notFound()
    if (picture) {
      const code = await drawCode(`${address}/pay/${cashier.get(id).id}`, { type: 'svg', margin: 2 })
      return { headers: { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'no-store' }, body: code }
    }
    if (method !== 'POST') return cashierPage(cashier.get(id), seconds(clock))
    // The form is read before atomically, whose callback runs without awaiting anything.
    const answer = new URLSearchParams((await read(longestForm)).toString()).get('answer')
    return cashierPage(atomically(service, () => cashier.answer(id, oneOf(answer, ['pay', 'refuse']) === 'pay')), seconds(clock))
  }

  return {
    api: apiOps({
      'balance/init': {
        who: 'user',
        run: (call) => ({
          goods: [...topups], credit2: yuan(purse.balance(call.uid, 'balance')), payment: { method: waysToTopUp(call), remind: '' },
        }),
      },
      'balance/addOrder': {
        who: 'user',
        mostAnHour: mostOrders,
        run(call, body) {
          // The way must be one that this caller is offered: credit isn't listed here, and iap
          // just for ios.
          const way = waysToTopUp(call).find(({ method }) => method === body.method)
          if (!way) throw refuse('该支付方式暂不支持')
          return place(service, call.uid, topup(body, way.method))
        },
      },
      'pay/credit2': {
        who: 'user',
        run({ uid }, body) {
          const order = orderOf(body)
          // A refusal, such as for a balance that is too short, has to leave by a throw here,
          // since the result isn't looked at and thanks follows.
          purchases.payFromBalance(uid, ...order)
          return say(purchases.thanks(uid, ...order), null)
        },
      },
      'pay/wx_app': company('wechat'),
      'pay/ali_app': company('ali'),
      'pay/wx_query': query,
      'pay/ali_query': query,
      'pay/iap': {
        who: 'user',
        run({ uid }, body) {
          purchases.payByReceipt(uid, needed(body.orderid, 64), text(body.receipt, 100_000))
          return null
        },
      },
    }),
    web: {
      '/pay/': page,
      async '/pay/notice'(request) {
        if (request.method !== 'POST') return notFound()
        const { text: told, sign } = record(await readJson(request, longestForm))
        // The text goes on as it was sent, because the sign belongs to exactly that text; parsing
        // it and writing it anew could change it.
        atomically(service, () => purchases.hear({ text: needed(told, longestForm), sign: needed(sign, 100) }))
        return json({ errno: 0, message: '', data: null })
      },
    },
    gifts: {
      /** In fen. */
      balance: (uid, value) => purse.add(uid, 'balance', whole(value), '余额充值'),
    },
  }
}

