import { errnoNotBuilt } from '@/core/protocol/errno'
import { refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { uid } from '../wire/input'
import { socketOps } from '../wire/registry'

export function memberOperations({ members }: Service): Operations {
  return {
    socket: socketOps({
      'game.gameHandler.getMemberInfo': { who: 'user', run: (call, body) => members.card(uid(body.uid), call.uid) },
      'game.gameHandler.getMemberAllInfo': {
        who: 'user',
        run(call, { infoUid, op }) {
          if (op !== 'init') throw refuse('该功能暂未开放', errnoNotBuilt)
          return members.card(uid(infoUid), call.uid)
        },
      },
    }),
  }
}
