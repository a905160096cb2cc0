/*
 * Answers the app's requests about practice: start positions, the endgame challenge, the classic
 * endings and whether a position is known by heart. Input is checked here, while the two progress
 * classes decide what counts and keep it in the store.
 */
import { findCatalogEntry } from '@/rules/endings/catalog'
import { readPosition } from '../engine/position'
import type { Operations, Service } from '../service'
import { badRequest } from '../core/refusal'
import { needed, text, whole } from '../wire/input'
import { apiOps } from '../wire/registry'
import { EndgameProgress } from './endgame-progress'
import { EndingProgress } from './ending-progress'
import { robotLayout } from './robot-layout'

export function practiceOperations(service: Service): Operations {
  const endgames = new EndgameProgress(service)
  const endings = new EndingProgress(service)
  return {
    api: apiOps({
      'mylesson/robotLayout': { who: 'any', run: () => robotLayout },
      'chess/endgame_progress': { who: 'user', run: ({ uid }) => ({ passed: endgames.passed(uid) }) },
      'chess/endgame_pass': { who: 'user', run: ({ uid }, { num }) => ({ passed: endgames.pass(uid, whole(num)) }) },
      'chess/ending_catalog_progress': { who: 'user', run: ({ uid }) => ({ items: endings.list(uid) }) },
      'chess/ending_catalog_pass': {
        who: 'user',
        run({ uid }, { id, item, moves, fen_index: index }) {
          const entry = findCatalogEntry(needed(item, 32))
          if (!entry) throw badRequest()
          // Called only for its refusal: the index isn't kept, so wins from all positions of an
          // entry count together. With two positions the highest index let through is 1.
          whole(index, { max: entry.fens.length - 1, or: 0 })
          // The id names the report, so the same one sent again isn't counted twice; with an empty
          // id each call counts.
          return endings.win(uid, entry.id, whole(moves, { min: 1, max: 10_000 }), text(id, 64))
        },
      },
      'chess/iscjk': { who: 'user', run: (_call, { fen }) => (service.endings.knows(readPosition(fen)) ? 1 : 0) },
    }),
  }
}
