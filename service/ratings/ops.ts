import { refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { needed, page, whole } from '../wire/input'
import { apiOps } from '../wire/registry'
import type { Scope } from './scope'

const scopes: readonly Scope[] = ['all', 'province', 'city']

export function ratingOperations({ accounts, levelScores, members, referee }: Service): Operations {
  return {
    api: apiOps({
      'chess/ai_win_rate': { who: 'user', run: ({ uid }, { level_id }) => levelScores.record(uid, whole(level_id)) },
      'chess/ai_rank_self': {
        who: 'user',
        run({ uid }, { level_id }) {
          const level = whole(level_id)
          const account = accounts.get(uid)
          return {
            paiming: {
              nationalitypaihang: levelScores.place(level, 'all', account),
              resideprovince: account.province,
              resideprovincepaihang: levelScores.place(level, 'province', account),
              residecity: account.city,
              residecitypaihang: levelScores.place(level, 'city', account),
            },
          }
        },
      },
      'chess/ai_rank_data': {
        who: 'user',
        run({ uid }, body) {
          const scope = scopes[whole(body.type, { min: 1, max: scopes.length }) - 1] ?? 'all'
          const rows = levelScores.page(whole(body.level_id), scope, accounts.get(uid), page(body, 20))
          return { list: rows.map(({ win, lose, draw, ...score }) => ({ ...members.row(score.uid, uid), win, lose, draw })) }
        },
      },
      /** Only what the referee has seen counts, and each game once. */
      'chess/ai_rank_set': {
        who: 'user',
        run({ uid }, { gid }) {
          const result = gid ? referee.takeResult(uid, needed(gid, 64)) : null
          if (!result) throw refuse('该对局不计入排行')
          levelScores.add(uid, result.level, result.outcome)
          return null
        },
      },
    }),
  }
}
