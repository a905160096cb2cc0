/*
 * Binds socket and API names to the computer and the referee. The handlers here check the fields
 * of a body and refuse what doesn't fit, while `computer.ask` reads its body itself.
 */
import { refereeActions } from '@/core/protocol/engine'
import { errnoNotFound } from '@/core/protocol/errno'
import { formatPosition, parsePosition } from '@/rules/position'
import { refuse } from '../core/refusal'
import { readGameMoves } from '../engine/game-moves'
import { levelRows } from '../engine/levels'
import { readPosition } from '../engine/position'
import type { Operations, Service } from '../service'
import { needed, oneOf, whole } from '../wire/input'
import { apiOps, socketOps } from '../wire/registry'
import { thresholds } from './referee'

export function computerOperations({ computer, referee, settings }: Service): Operations {
  return {
    socket: socketOps({
      'analyse.analyseHandler.getBestMove': { who: 'user', run: (call, body) => computer.ask(call, body) },
      'analyse.analyseHandler.mmStart': {
        who: 'user',
        mostAnHour: 300,
        run({ uid }, { level, computer: side, fen }) {
          // Only the start looks at this setting: a game begun earlier can still be played on and
          // ended.
          if (!settings.referee) throw refuse('未启用裁判')
          // The position is read and written out again, as `start` compares its text with
          // `startFen` to decide whether the game counts.
          return referee.start(uid, {
            level: whole(level, { max: levelRows.length - 1 }),
            computer: oneOf(side, ['red', 'black']),
            fen: formatPosition(readPosition(fen)),
          })
        },
      },
      'analyse.analyseHandler.mmEnd': {
        who: 'user',
        async wait({ uid }, { gid, action, mmMoves }) {
          const game = referee.find(uid, needed(gid, 64))
          if (!game) throw refuse('没有这局棋', errnoNotFound)
          // Moves that can't be read arrive as null, which `end` accepts only for leaving or for a
          // game that is over already.
          return referee.end(game, oneOf(action, refereeActions), readGameMoves(parsePosition(game.fen), mmMoves))
        },
      },
    }),
    api: apiOps({
      'chess/rebot_set': {
        who: 'any',
        // The same thresholds that `start` hands out and `end` applies.
        run: () => ({ ...thresholds, draw_score: -300, retry_time: 60, mm_referee: settings.referee }),
      },
    }),
  }
}
