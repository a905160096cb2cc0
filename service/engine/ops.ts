import type { RefereeAction } from '@/core/protocol/engine'
import { errnoNotFound } from '@/core/protocol/errno'
import { legalMoves } from '@/rules/legality'
import { formatPosition, parsePosition } from '@/rules/position'
import { refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { needed, oneOf, whole } from '../wire/input'
import { apiOps, socketOps } from '../wire/registry'
import { efforts, scoreOf } from './evaluations'
import { readGameMoves } from './game-moves'
import { levelRows, suggestedLevel } from './levels'
import { readPosition } from './position'
import { thresholds } from '../computer/referee'

const actions: readonly RefereeAction[] = ['draw', 'resign', 'leave']

export function engineOperations({ analyses, computer, evaluations, referee, settings }: Service): Operations {
  return {
    socket: socketOps({
      'analyse.analyseHandler.getBestMove': { who: 'user', run: (call, body) => computer.ask(call, body) },
      /** As red sees it. */
      'analyse.analyseHandler.getScore': {
        who: 'user',
        async wait({ uid }, { board }) {
          const position = readPosition(board)
          const evaluation = legalMoves(position).length > 0 ? await evaluations.find(position, efforts.glance, { owner: uid }) : null
          const score = evaluation ? scoreOf(evaluation) : -30_000
          return { score: position.side === 'red' ? score : -score }
        },
      },
      'analyse.analyseHandler.getData': {
        who: 'user',
        run(call, body) {
          analyses.ask(call, body)
          return null
        },
      },
      'analyse.analyseHandler.stopHighData': {
        who: 'user',
        run(call) {
          analyses.stopHigh(call)
          return null
        },
      },
      'analyse.analyseHandler.mmStart': {
        who: 'user',
        mostAnHour: 300,
        run({ uid }, { level, computer: side, fen }) {
          if (!settings.referee) throw refuse('未启用裁判')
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
          return referee.end(game, oneOf(action, actions), readGameMoves(parsePosition(game.fen), mmMoves))
        },
      },
      'ws.wsHandler.getManMachine': { who: 'any', run: () => ({ manMachine: [...levelRows], level: suggestedLevel }) },
    }),
    api: apiOps({
      'chess/rebot_set': {
        who: 'any',
        run: () => ({ ...thresholds, draw_score: -300, retry_time: 60, mm_referee: settings.referee }),
      },
    }),
  }
}
