import type { Operations, Service } from '../service'
import { whole } from '../wire/input'
import { apiOps } from '../wire/registry'

export function orderOperations({ orders }: Service): Operations {
  return {
    api: apiOps({
      'vip/qvx_init': {
        who: 'user',
        run({ uid }) {
          const membervip = orders.aiTerm(uid)
          return { level: { ...(membervip && { membervip }) } }
        },
      },
    }),
    gifts: {
      /** Days, 0 for ever; -1 takes it away. */
      aiMembership(uid, value) {
        const days = whole(value, { min: -1, max: 100_000 })
        if (days < 0) orders.endAiMembership(uid)
        else orders.giveAiMembership(uid, days)
      },
    },
  }
}
