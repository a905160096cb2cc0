/*
 * Answers the calls with which a user looks at a course or a whole series and then orders it, the
 * course also as a gift. The init calls show prices, and the addOrder calls work them out again
 * through CourseShop and compare them with `expected_price`, so an order never rests on what was
 * shown. A course order ends in one of three ways: taken at once when free, paid from the balance
 * at once when its price came to 0, or placed and handed back.
 */
import { errnoAlreadyOwned } from '@/core/protocol/errno'
import { wholeAddress } from '../core/addresses'
import { isFree } from '../lessons/course'
import { payable, place } from '../orders/payment-ops'
import { fen, yuan } from '../purse/money'
import type { Operations, Service } from '../service'
import { couponRow } from '../wallet/coupon-ops'
import { text, uid as idOf, whole } from '../wire/input'
import { apiOps, raw } from '../wire/registry'

const mostOrders = 200

export function courseOrderOperations(service: Service): Operations {
  const { accounts, coupons, courseShop, possessions, purchases } = service

  // Without a `giftUid` the buyer is the receiver, which CourseShop reads as a purchase for
  // himself.
  const receiverOf = (uid: number, { giftUid }: { giftUid: unknown }): number => whole(giftUid, { min: 1, or: uid })
  /** No refusal, which would take it back. */
  const delivered = (message: string) => raw({ errno: errnoAlreadyOwned, message })

  return {
    api: apiOps({
      'confirm/init': {
        who: 'user',
        run({ uid, address }, body) {
          const receiver = receiverOf(uid, body)
          // The same test that order() makes later, so what can't be bought is refused before any
          // page is put together.
          const lesson = courseShop.lessonFor(uid, idOf(body.id), receiver)
          const { bookname, images, marketprice } = lesson
          const { nickname, avatar } = accounts.get(receiver)
          return {
            lesson: { bookname, images: wholeAddress(images, address), marketprice },
            spec_list: courseShop.plansFor(uid, lesson, receiver).map(({ plan: { id, price, days, isDefault }, credited }) => ({
              spec_id: id, spec_price: isFree(lesson) ? 0 : price, spec_day: days, ischoose: isDefault ? 1 : 0,
              ...(credited > 0 && { quote_price: yuan(fen(price) - credited), quote_reason: '已付金额抵扣' }),
            })),
            coupon_list: coupons.usable(uid).map(couponRow),
            discoupon_list: [],
            ...payable(service, uid),
            ...(receiver !== uid && { giftMember: { uid: receiver, nickname, avatar: wholeAddress(avatar, address) } }),
          }
        },
      },
      'confirm/addOrder': {
        who: 'user',
        mostAnHour: mostOrders,
        run({ uid }, body) {
          const id = idOf(body.id)
          const wanted = courseShop.order(uid, {
            id, receiver: receiverOf(uid, body), plan: whole(body.spec_id, { or: 0 }), coupon: whole(body.coupon_id, { or: 0 }),
            expected: Number(body.expected_price),
          })
          // Null comes only for a free course, after order() has checked the receiver and the
          // ownership that take() doesn't look at.
          if (!wanted) {
            courseShop.take(uid, id)
            return delivered('已加入我的课程')
          }
          const placed = place(service, uid, { ...wanted, source: text(body.source, 64) })
          // Nobody can pay nothing.
          if (wanted.price > 0 || !('orderid' in placed)) return placed
          // Reached only with an order placed at price 0, such as 2000 fen less a coupon of 2000.
          purchases.payFromBalance(uid, 'lesson', placed.orderid)
          return delivered('购买成功')
        },
      },
      'series/orderInit': {
        who: 'user',
        run({ uid, address }, body) {
          const { series: { id, name, cover }, all, bundle } = courseShop.bundle(uid, idOf(body.id))
          return {
            series: {
              id, name, cover: wholeAddress(cover, address), total: all.length,
              lessons: all.map((lesson) => ({ id: lesson.id, bookname: lesson.bookname, isbuy: possessions.isOwned(uid, lesson.id) ? 1 : 0 })),
            },
            bundle: { ...bundle, validity_text: bundle.validity_days > 0 ? `有效期：${bundle.validity_days}天` : '永久有效' },
            ...payable(service, uid),
          }
        },
      },
      'series/addOrder': {
        who: 'user',
        mostAnHour: mostOrders,
        // orderSeries() throws on a changed price before anything is placed. A price of 0 needs no
        // branch of its own here, since bundle() has refused it.
        run: ({ uid }, body) =>
          place(service, uid, { ...courseShop.orderSeries(uid, idOf(body.id), Number(body.expected_price)), source: text(body.source, 64) }),
      },
    }),
  }
}
