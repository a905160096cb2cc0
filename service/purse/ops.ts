/*
 * Lets a user page through the changes of one of his scores over the socket.
 */
import type { Operations, Service } from '../service'
import { page, whole } from '../wire/input'
import { socketOps } from '../wire/registry'
import { scorePurses } from './purse'

export function purseOperations({ purse }: Service): Operations {
  return {
    socket: socketOps({
      /** The types count from 1. */
      'ws.wsHandler.getScoreRecord': {
        who: 'user',
        run({ uid }, body) {
          // Type 1 is index 0, so the order of `scorePurses` is part of the protocol.
          const name = scorePurses[whole(body.type, { min: 1, max: scorePurses.length }) - 1] ?? scorePurses[0]
          return purse.changes(uid, name, page(body, 20)).map(({ title, num, at }) => ({ reason: title, addtime: at, num }))
        },
      },
    }),
  }
}
