import type { Operations, Service } from '../service'
import { apiOps } from '../wire/registry'

/** Nothing can be paid in or earned yet, so every purse is empty. */
const empty = { num: 0, numShow: 1 } as const

export function walletOperations({ members, orders }: Service): Operations {
  return {
    api: apiOps({
      'self/init': {
        who: 'user',
        run: ({ uid }) => ({
          centerList: [{ content: [empty, empty] }],
          topTab: [{}, {}, { num: 0 }],
          memberinfo: { ...members.row(uid, uid), credit3: 0 },
          vip: 0,
          qvx_vip: orders.membership(uid).ai ? 1 : 0,
        }),
      },
    }),
  }
}
