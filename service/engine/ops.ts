/*
 * Answers the app's request for the score of a position and its request for the list of levels.
 * The score is found for the side to move and then turned to red's view.
 */
import { legalMoves } from '@/rules/legality'
import type { Operations, Service } from '../service'
import { socketOps } from '../wire/registry'
import { efforts, scoreOf } from './evaluations'
import { levelRows, suggestedLevel } from './levels'
import { readPosition } from './position'

export function engineOperations({ evaluations }: Service): Operations {
  return {
    socket: socketOps({
      /** As red sees it. */
      'analyse.analyseHandler.getScore': {
        who: 'user',
        async wait({ uid }, { board }) {
          const position = readPosition(board)
          const evaluation = legalMoves(position).length > 0 ? await evaluations.find(position, efforts.glance, { owner: uid }) : null
          // Without a legal move nothing is searched and the side to move has lost: black mated
          // gives 30000 for red.
          const score = evaluation ? scoreOf(evaluation) : -30_000
          return { score: position.side === 'red' ? score : -score }
        },
      },
      'ws.wsHandler.getManMachine': { who: 'any', run: () => ({ manMachine: [...levelRows], level: suggestedLevel }) },
    }),
  }
}
