/*
 * Answers what a user sees of his purses, the summary and the list of changes, and lets gifts add
 * points or commission. Balance and commission are held in fen and shown in yuan; points and
 * copper go out as they are.
 */
import type { PurseCell } from '@/core/protocol/wallet'
import { yuan } from '../purse/money'
import type { Operations, Service } from '../service'
import { entryOf, page, whole } from '../wire/input'
import { apiOps } from '../wire/registry'
import { flowRow } from './flow-row'

/**
 * The client's names for the purses whose changes it may list; commission and copper aren't among
 * them.
 */
const purses = { credit1: 'points', credit2: 'balance' } as const

export function walletOperations({ courseLevels, members, orders, purse }: Service): Operations {
  const money = (uid: number, name: 'balance' | 'commission'): PurseCell => ({ num: yuan(purse.balance(uid, name)), numShow: 1 })

  return {
    api: apiOps({
      'self/init': {
        who: 'user',
        // credit3 comes after the spread, so the copper balance wins over a field of that name in
        // the member row.
        run: ({ uid }) => ({
          centerList: [{ content: [money(uid, 'balance'), money(uid, 'commission')] }],
          topTab: [{}, {}, { num: purse.balance(uid, 'points') }],
          memberinfo: { ...members.row(uid, uid), credit3: purse.balance(uid, 'copper') },
          vip: courseLevels.isHeld(uid) ? 1 : 0,
          vip_sale: courseLevels.onSale ? 1 : 0,
          qvx_vip: orders.membership(uid).ai ? 1 : 0,
        }),
      },
      'mycoin/getList': {
        who: 'user',
        run: ({ uid }, body) => purse.changes(uid, entryOf(purses, body.credittype), page(body, 20)).map(flowRow),
      },
    }),
    gifts: {
      points: (uid, value) => purse.add(uid, 'points', whole(value), '活动奖励'),
      /** In fen. */
      commission: (uid, value) => purse.add(uid, 'commission', whole(value), '活动奖励'),
    },
  }
}
