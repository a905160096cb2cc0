/*
 * Hands two socket operations for users to `analyses`, together with the call they came by. Both
 * answer null at once, so no finding travels in the answer.
 */
import type { Operations, Service } from '../service'
import { socketOps } from '../wire/registry'

export function analysisOperations({ analyses }: Service): Operations {
  return {
    socket: socketOps({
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
    }),
  }
}
