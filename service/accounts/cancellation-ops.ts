/*
 * Lets signed-in users see, request and withdraw the closing of their account, acting on the
 * caller's own uid and not one from the body.
 */
import { badRequest } from '../core/refusal'
import type { Operations, Service } from '../service'
import { flag } from '../wire/input'
import { apiOps } from '../wire/registry'

export function cancellationOperations({ cancellations }: Service): Operations {
  return {
    api: apiOps({
      'self/cancel_status': { who: 'user', run: ({ uid }) => cancellations.status(uid) },
      'self/cancel_apply': {
        who: 'user',
        run({ uid }, { confirm }) {
          // Without a set `confirm` the request ends here, before a date is stored.
          if (!flag(confirm)) throw badRequest()
          cancellations.apply(uid)
          return null
        },
      },
      'self/cancel_revoke': {
        who: 'user',
        run({ uid }) {
          cancellations.revoke(uid)
          return null
        },
      },
    }),
  }
}
