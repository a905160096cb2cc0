import type { Operations, Service } from '../service'
import { whole } from '../wire/input'

export function orderOperations({ orders }: Service): Operations {
  return {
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
