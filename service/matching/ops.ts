/*
 * Turns the socket requests for finding a game into calls on the searches, challenges, stages and
 * pairing. Input is read and checked here, and whoever already has a game in progress is kept from
 * being seated in another. Handlers that return null leave the news to messages pushed over the
 * connection.
 */
import { errnoAlreadyInRoom, errnoInviteState } from '@/core/protocol/errno'
import { words } from '@/core/protocol/words'
import { refuse } from '../core/refusal'
import { engineLevelOf } from '../rooms/stages'
import { computerRule } from '../rooms/time-rule'
import type { Operations, Service } from '../service'
import { oneOf, truth, uid as readUid, whole } from '../wire/input'
import { socketOps } from '../wire/registry'

export function matchingOperations({ bots, challenges, pairing, ratings, rooms, searches, stages, tables, visits }: Service): Operations {
  return {
    socket: socketOps({
      'game.gameHandler.matchTable': {
        who: 'user',
        run({ uid }, body) {
          const type = oneOf(body.type, ['qlcp', 'AI'])
          // A room counts as long as its game is being played, so a finished one doesn't stand in
          // the way of a new match.
          const current = visits.isPlaying(uid) ? rooms.of(uid) : undefined
          if (current) {
            // A game with a level belongs to the stages, so it isn't handed back as the answer to
            // a request for a plain computer match.
            const isMatched = type === 'AI' ? current.type === 'AI' && current.level === undefined : current.type === 'QLCP'
            if (!isMatched) throw refuse('您有未结束的对局，请先处理', errnoAlreadyInRoom)
            // The news of it was lost with the line.
            if (type === 'qlcp') pairing.tell(current, uid)
            return pairing.reply(current, uid)
          }
          const bot = bots.nearest(ratings.value(uid, 'strength'))
          const room = type === 'AI' ? pairing.seat(uid, bot, { type, rule: computerRule }) : searches.start(uid)
          // A search that finds nobody yet has no room, and that empty result is the answer; the
          // match is announced later.
          return room && pairing.reply(room, uid)
        },
      },
      'game.gameHandler.cancelGame': {
        who: 'user',
        run({ uid }) {
          // The search ends first, so no match can come out of it after this; the check then tells
          // whether one was already made.
          searches.stop(uid)
          if (visits.isPlaying(uid)) throw refuse('对局已开始')
          return null
        },
      },
      'game.gameHandler.getTableList': {
        who: 'any',
        run: (_call, { type }) => tables.list(whole(type, { or: 1 }) === 2 ? 'AI' : 'QLCP'),
      },
      'game.gameHandler.inGuanka': {
        who: 'user',
        run({ uid }, { num }) {
          const level = whole(num, { min: 1 })
          // Asked before the check for a running game, so a locked level is refused with its own
          // message. The chair it gives decides the player's colour.
          const chair = stages.chairFor(uid, level)
          if (visits.isPlaying(uid)) throw refuse(`您正在${words.playing}，请先结束当前对局`, errnoInviteState)
          pairing.seat(uid, bots.ofLevel(engineLevelOf(level)), { type: 'AI', rule: computerRule, level }, chair)
          return null
        },
      },
      'game.gameHandler.invitePlay': {
        who: 'user',
        run({ uid, asker }, { inviteUid }) {
          // The asker goes along because the hourly limit on challenges to strangers is also
          // counted by it.
          challenges.send(uid, readUid(inviteUid), asker)
          return null
        },
      },
      'game.gameHandler.invitePlayApply': {
        who: 'user',
        run({ uid }, { inviteUid, agree }) {
          challenges.answer(uid, readUid(inviteUid), truth(agree))
          return null
        },
      },
      'ws.wsHandler.getGuankaList': { who: 'any', run: ({ uid }) => stages.progress(uid) },
      'ws.wsHandler.getCreditScoreSetting': { who: 'user', run: ({ uid }) => ({ isAiTest: stages.isNewcomer(uid) ? '1' : '0' }) },
    }),
  }
}
