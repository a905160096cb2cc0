/*
 * Lets a logged-in person switch somebody on or off his own blacklist and page through it, newest
 * first. Seeding puts three people on the list of 1001.
 */
import { errnoNoRight } from '@/core/protocol/errno'
import { refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { page, uid as readUid, whole } from '../wire/input'
import { socketOps } from '../wire/registry'

export function blacklistOperations({ accounts, blacklist, members }: Service): Operations {
  return {
    socket: socketOps({
      'game.gameHandler.black': {
        who: 'user',
        mostAnHour: 500,
        run({ uid }, body) {
          const target = readUid(body.blackUid)
          if (target === uid) throw refuse('不能拉黑自己')
          // The account is looked up before the toggle, so a number that nobody has is refused and
          // not stored.
          return { result: blacklist.toggle(uid, accounts.get(target).uid) ? 1 : 0 }
        },
      },
      'game.gameHandler.blackList': {
        who: 'user',
        run({ uid }, body) {
          // Without `infoUid` the asker's own number stands in and passes.
          if (whole(body.infoUid, { or: uid }) !== uid) throw refuse('只能查看自己的黑名单', errnoNoRight)
          return blacklist.page(uid, page(body, 20)).map((target) => members.row(target, uid))
        },
      },
    }),
  }
}

export function seedBlacklist({ blacklist }: Service): void {
  // Toggling again would take them off, so this counts on a list without them.
  for (const target of [1007, 1120, 1131]) blacklist.toggle(1001, target)
}
