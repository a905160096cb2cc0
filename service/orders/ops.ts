/*
 * Sells memberships, the AI one and those of teachers' courses, as orders of the type 'vip'. An
 * order is placed with the plan's number as its item; purchases gets deliver to add the days and
 * thanks to word the result. Both look the plan up anew with planOf, so a stored order depends on
 * its plan still being on offer. The other operations describe the offers, the app's start data
 * and the support contact, and the gifts change what is held or sold without a payment.
 */
import { errnoAlreadyOwned, errnoNotFound, errnoOfferChanged } from '@/core/protocol/errno'
import type { PlanOffer } from '@/core/protocol/shop'
import { wholeAddress } from '../core/addresses'
import { refuse } from '../core/refusal'
import { agreement, tutorHelp } from '../common/agreements'
import { fen } from '../purse/money'
import type { Operations, Service } from '../service'
import { needed, text, whole } from '../wire/input'
import { apiOps, type Call } from '../wire/registry'
import { aiBenefits } from './benefits'
import { payable, place } from './payment-ops'
import { aiLevel, levelOfPlan, plansOf } from './plans'

const aiName = 'AI会员'
const mostOrders = 200

/** What everybody should know before he buys a membership of courses. */
const courseNotice = '<p>课程VIP有效期内可以观看该讲师的全部会员课程，新增的课程也包含在内。</p><p>续费的天数从原来的到期日起计算。离线缓存只向永久会员开放。</p>'

export function orderOperations(service: Service): Operations {
  const { courseLevels, lessons, orders, purchases, settings } = service

  function planOf(id: unknown): { level: number; plan: PlanOffer; name: string; images: string } {
    const spec = whole(id, { min: 1 })
    const level = levelOfPlan(spec)
    const course = courseLevels.get(level)
    // plansOf is asked just for the AI level and for a level that is in the table, so a number
    // that leads to an unknown level ends as not on offer.
    const plan = level === aiLevel || course ? plansOf(level).find(({ spec_id }) => spec_id === spec) : undefined
    if (!plan) throw refuse('该套餐已下架', errnoNotFound)
    return { level, plan, name: course?.level_name ?? aiName, images: course?.images ?? '' }
  }

  /** Those that open the lesson; all of them without one. */
  function levelsFor({ uid, address }: Pick<Call, 'uid' | 'address'>, lesson: number) {
    // Lesson 0, an unknown lesson or one without levels leaves this undefined, and then nothing is
    // filtered out; an empty list would filter out all.
    const opening = lesson ? lessons.get(lesson)?.levels : undefined
    const levels = courseLevels.offers(uid).filter(({ id }) => !opening || opening.includes(id))
    return levels.map((level) => ({ ...level, headimg: wholeAddress(level.headimg, address) }))
  }

  const owned = () => refuse('您已是永久会员，无需购买', errnoAlreadyOwned)

  purchases.sell('vip', {
    deliver({ uid, item }) {
      const { level, plan } = planOf(item)
      // Checked again on delivery, because the buyer may have got it for ever after he ordered.
      // The refusal is returned, not thrown; null stands for delivered.
      if (orders.isForEver(uid, level)) return owned()
      orders.extend(uid, level, plan.spec_day)
      return null
    },
    thanks({ uid, item }) {
      const { level, plan, name } = planOf(item)
      // The term includes the new days once the order is delivered. A membership for ever reads
      // 永久有效 by itself, without the words that precede a date.
      return `${name} ${plan.spec_name}，${orders.isForEver(uid, level) ? '' : '有效期至 '}${orders.term(uid, level)?.validity ?? ''}`
    },
  })

  return {
    api: apiOps({
      'vip/qvx_init': {
        who: 'user',
        run({ uid }) {
          const membervip = orders.aiTerm(uid)
          // membervip is left out, not null, for whoever has no AI membership.
          return { level: { id: aiLevel, level_name: aiName, ...(membervip && { membervip }), spec_list: plansOf(aiLevel) } }
        },
      },
      'vip/init': {
        who: 'any',
        run: (asker, body) => ({ level_list: levelsFor(asker, whole(body.lesson_id, { or: 0 })), vip_know: courseNotice, vip_agreement: agreement('vipAgreement') }),
      },
      'vip/buy_init': {
        who: 'user',
        run({ uid }, body) {
          const { plan, name, images } = planOf(body.spec_id)
          return { vip_level: name, spec: plan, price: plan.spec_price, images, ...payable(service, uid) }
        },
      },
      'vip/buyVip': {
        who: 'user',
        mostAnHour: mostOrders,
        run({ uid }, body) {
          const { level, plan, name } = planOf(body.spec_id)
          // The price the buyer saw must still be the plan's; otherwise he is refused before there
          // is an order.
          if (whole(body.expected_price) !== plan.spec_price) throw refuse('价格已更新', errnoOfferChanged)
          if (orders.isForEver(uid, level)) throw owned()
          return place(service, uid, {
            type: 'vip', item: String(plan.spec_id), price: fen(plan.spec_price), title: `${name} ${plan.spec_name}`, source: text(body.source, 64),
          })
        },
      },
      'data/init': {
        who: 'any',
        run: ({ uid }) => ({
          qvxVip: orders.membership(uid).ai ? 1 : 0,
          vsko_level: [...aiBenefits],
          info_user: tutorHelp('user'), info_player: tutorHelp('player'), info_ai: tutorHelp('ai'),
        }),
      },
      'common/payed_init': {
        who: 'any',
        run: () => (settings.supportCode ? { kefu: { nickname: settings.supportName, avatar: '', qrcode: settings.supportCode } } : {}),
      },
    }),
    gifts: {
      /** Days more, 0 for ever; -1 takes it away. */
      aiMembership(uid, value) {
        const days = whole(value, { min: -1, max: 100_000 })
        // -1 ends it, 30 adds 30 days, and 0 becomes -1, which extend takes as for ever. Days
        // added to a membership for ever leave it so.
        if (days < 0) orders.end(uid, aiLevel)
        else orders.extend(uid, aiLevel, days || -1)
      },
      /** The membership of this teacher's courses goes on sale under that name. */
      courseLevel(uid, value) {
        // Name and portrait are stored with the level; offers reads them from there and not from
        // the account.
        const { nickname: teachername, avatar: headimg } = service.accounts.get(uid)
        const description = { xue: '全部会员课程', xi: '配套习题', lian: '课程棋谱', chai: '课后练习' }
        courseLevels.add({ level_name: needed(value, 20), images: '', buyimages: '', headimg, teachername, description })
      },
    },
  }
}
