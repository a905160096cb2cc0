import { errnoNoRight } from '@/core/protocol/errno'
import type { JudgedTree } from '@/core/protocol/trees'
import { words as agreed } from '@/core/protocol/words'
import { badRequest, refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { libraryPlayer, userPlayer } from '../trees/game-trees'
import { oneOf, page, text, whole } from '../wire/input'
import { socketOps } from '../wire/registry'

const types: readonly JudgedTree[] = ['user_s', 'user_AI', 'player']
/** Statistics of fewer than this share of the last games, in percent, say little. */
const lastGames = 20
const enough = 50

interface Judged {
  player: string
  /** How strong the engine finds his moves; -1 while it can't tell. */
  engine: number
}

export function tutorOperations({ aiPlayers, bots, gameBase, judgements, orders, players, ratings }: Service): Operations {
  function judged(uid: number, body: { type: unknown; infoUid: unknown }): Judged {
    const found = asked(uid, body)
    judgements.judgeScored(found.player)
    return found
  }

  /** Nobody but himself learns what a user does wrong. */
  function asked(uid: number, body: { type: unknown; infoUid: unknown }): Judged {
    const type = oneOf(body.type, types)
    const id = whole(body.infoUid, { or: 0 }) || uid
    if (type === 'user_s') {
      if (id !== uid) throw refuse('只能查看自己的私教', errnoNoRight)
      return { player: userPlayer(uid), engine: ratings.standing(uid).engine }
    }
    gameBase.open()
    if (type === 'user_AI' && !bots.levelOf(id)) throw badRequest()
    return type === 'player'
      ? { player: libraryPlayer(id), engine: players.need(id, uid).engine ?? -1 }
      : { player: userPlayer(id), engine: aiPlayers.row(id).engineinte ?? -1 }
  }

  return {
    socket: socketOps({
      'tree.treeHandler.getUserStatistics': {
        who: 'user',
        run({ uid }, body) {
          const { player, engine } = judged(uid, body)
          if (oneOf(body.op, ['init', 'getFens']) === 'init') return judgements.statistics(player, engine)
          if (body.type === 'user_s' && !orders.membership(uid).ai) throw refuse(`${agreed.paywall}查看失误局面`)
          return judgements.mistakes(player, oneOf(body.l_type, ['m', 'j_s', 'c']), text(body.c_type, 20), page(body, 20))
        },
      },
      'tree.treeHandler.getProgress': {
        who: 'user',
        run({ uid }, body) {
          const { player } = judged(uid, { ...body, type: 'user_s' })
          return { ...judgements.progress(player, lastGames), yuzhi: enough }
        },
      },
    }),
  }
}
