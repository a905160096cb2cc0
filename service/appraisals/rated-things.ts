import { errnoNotFound } from '@/core/protocol/errno'
import { refuse } from '../core/refusal'
import { plansOf } from '../orders/plans'
import type { Service } from '../service'
import type { Call } from '../wire/registry'
import type { RatedKind } from './appraisals'

interface RatedThing {
  name: string
  /** The path or address of a picture, "" without one. */
  cover: string
  /** In yuan, 0 for what isn't for sale. */
  price: number
  /** Of a player. */
  level: string
}

interface RatedRules {
  /** Refuses what isn't there. */
  need(id: number, asker: Call): RatedThing
  /** Whether he has used it, and so may have an opinion. */
  isKnownTo(uid: number, id: number): boolean
  /** What others read. */
  first: string
}

export function ratedThings({ courseLevels, lessons, lessonView, orders, players, possessions }: Service): Readonly<Record<RatedKind, RatedRules>> {
  return {
    lesson: {
      first: '购买课程后才能评价',
      need(id, asker) {
        const { bookname: name, images: cover, price } = lessonView.offer(lessons.need(id), asker)
        return { name, cover, price, level: '' }
      },
      // Its teacher has it, too.
      isKnownTo: (uid, id) => possessions.isOwned(uid, id) && lessons.teacher(lessons.need(id).teacher)?.uid !== uid,
    },
    vip: {
      first: '开通会员后才能评价',
      need(id) {
        const level = courseLevels.get(id)
        if (!level) throw refuse('会员不存在', errnoNotFound)
        return { name: level.level_name, cover: '', price: plansOf(id)[0]?.spec_price ?? 0, level: '' }
      },
      isKnownTo: (uid, id) => orders.hasHeld(uid, id),
    },
    player: {
      first: '登录后才能评价',
      need(id) {
        const { playername, photo, playerlevel } = players.need(id, 0)
        return { name: playername, cover: photo, price: 0, level: playerlevel }
      },
      isKnownTo: (uid) => uid > 0,
    },
  }
}
