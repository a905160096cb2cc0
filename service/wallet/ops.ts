import { yuan } from '../purse/money'
import type { Operations, Service } from '../service'
import { atomically } from '../core/core'
import { needed } from '../wire/input'
import { apiOps } from '../wire/registry'
import { json } from '../wire/web'

/** Not counted yet. */
const empty = { num: 0, numShow: 0 } as const

export function walletOperations(service: Service): Operations {
  const { adRewards, copper, courseLevels, members, orders, purse } = service
  return {
    api: apiOps({
      'self/init': {
        who: 'user',
        run: ({ uid }) => ({
          centerList: [{ content: [{ num: yuan(purse.balance(uid, 'balance')), numShow: 1 }, empty] }],
          topTab: [{}, {}, { num: 0 }],
          memberinfo: { ...members.row(uid, uid), credit3: purse.balance(uid, 'copper') },
          vip: courseLevels.isHeld(uid) ? 1 : 0,
          vip_sale: courseLevels.onSale ? 1 : 0,
          qvx_vip: orders.membership(uid).ai ? 1 : 0,
        }),
      },
      'copper/init': { who: 'user', run: ({ uid }) => copper.info(uid) },
    }),
    web: {
      '/ad/callback'({ query }) {
        const field = (name: string): string => needed(query.get(name), 100)
        const report = { userId: field('userId'), extra: field('extra'), transId: field('trans_id'), sign: field('sign') }
        atomically(service, () => adRewards.credit(report))
        return json({ errno: 0, message: '', data: null })
      },
    },
  }
}
