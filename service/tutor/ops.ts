/*
 * Answers the tutor's two socket requests: one for a player's statistics or the positions he went
 * wrong in, one for how far the judging of his own games has come. Both first turn the type and id
 * of the request into a player key with an engine figure, refusing whoever may not look. Then they
 * have the player's scored games judged, and only after that read the results from `judgements`.
 */
import { errnoNoRight } from '@/core/protocol/errno'
import { mistakeKinds, type JudgedTree } from '@/core/protocol/trees'
import { words as agreed } from '@/core/protocol/words'
import { badRequest, refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { libraryPlayer, userPlayer } from '../trees/game-trees'
import { entryOf, oneOf, page, text, whole } from '../wire/input'
import { socketOps } from '../wire/registry'

/** Statistics of fewer than this share of the last games, in percent, say little. */
const lastGames = 20
/**
 * Goes out as `yuzhi` with the progress; nothing here compares against it.
 */
const enough = 50

interface Judged {
  player: string
  /** How strong the engine finds his moves; -1 while it can't tell. */
  engine: number
}

export function tutorOperations({ aiPlayers, bots, gameBase, judgements, orders, players, ratings }: Service): Operations {
  // The right to look is checked first, so a refused request sets off no judging.
  function judged(uid: number, body: { type: unknown; infoUid: unknown }): Judged {
    const found = asked(uid, body)
    judgements.judgeScored(found.player)
    return found
  }

  /** Nobody but himself learns what a user does wrong. */
  function asked(uid: number, body: { type: unknown; infoUid: unknown }): Judged {
    // An id of 0 stands for the asker himself.
    const id = whole(body.infoUid, { or: 0 }) || uid
    // The entries are functions so that only the chosen one runs: as plain values, all three
    // lookups would run and throw for each other's ids.
    const found: Readonly<Record<JudgedTree, () => Judged>> = {
      user_s() {
        if (id !== uid) throw refuse('只能查看自己的私教', errnoNoRight)
        return { player: userPlayer(uid), engine: ratings.standing(uid).engine }
      },
      user_AI() {
        gameBase.open()
        // A bot's key is built by `userPlayer` just like a person's. Without this check, anybody
        // could read a person's mistakes by asking for him as `user_AI`.
        if (!bots.levelOf(id)) throw badRequest()
        return { player: userPlayer(id), engine: aiPlayers.row(id).engineinte ?? -1 }
      },
      player() {
        gameBase.open()
        return { player: libraryPlayer(id), engine: players.need(id, uid).engine ?? -1 }
      },
    }
    return entryOf(found, body.type)()
  }

  return {
    socket: socketOps({
      'tree.treeHandler.getUserStatistics': {
        who: 'user',
        run({ uid }, body) {
          const { player, engine } = judged(uid, body)
          if (oneOf(body.op, ['init', 'getFens']) === 'init') return judgements.statistics(player, engine)
          // Statistics are free. Membership matters only for one's own positions; those of bots
          // and library players are open without it.
          if (body.type === 'user_s' && !orders.membership(uid).ai) throw refuse(`${agreed.paywall}查看失误局面`)
          return judgements.mistakes(player, oneOf(body.l_type, mistakeKinds), text(body.c_type, 20), page(body, 20))
        },
      },
      'tree.treeHandler.getProgress': {
        who: 'user',
        run({ uid }, body) {
          // The type is overwritten, so progress is only ever one's own: somebody else's `infoUid`
          // is refused.
          const { player } = judged(uid, { ...body, type: 'user_s' })
          return { ...judgements.progress(player, lastGames), yuzhi: enough }
        },
      },
    }),
  }
}
