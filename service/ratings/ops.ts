/*
 * Answers requests for rankings: pages of the lists, a person's own places, and the scores against
 * each level of the computer. Codes and texts from the request body are turned into a line and a
 * scope first, then `ratings` or `levelScores` finds the uids or places, and `members` supplies
 * the card that each listed uid is shown with. Lists and places are asked with the same lines and
 * scopes, so that a person's place agrees with the list he sees. Results against the computer
 * enter through the referee.
 */
import { rankLists, rankScopes, type LevelRanks, type RankList, type RankRow, type RankScope, type SelfRanks } from '@/core/protocol/ranks'
import type { Account } from '../accounts/account'
import { refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { codeOf, flag, needed, oneOf, page, whole } from '../wire/input'
import { apiOps, socketOps, type Call } from '../wire/registry'
import type { Home, Scope } from './scope'

const scopes: Readonly<Record<RankScope, Scope>> = { [rankScopes.all]: 'all', [rankScopes.province]: 'province', [rankScopes.city]: 'city' }

/** A visitor has no neighbours. */
const nowhere: Home = { province: '', city: '' }

/**
 * Goes from the code in the request to the name that queries use; lists and level pages share it,
 * so a code means the same in both.
 */
const scopeOf = ({ type }: { type: unknown }): Scope => scopes[codeOf(type, rankScopes)]

export function ratingOperations({ accounts, levelScores, members, ratings, referee }: Service): Operations {
  /** Where somebody stands among all, and among his neighbours. */
  function ranks({ uid }: Call, placeIn: (account: Account, scope: Scope) => number | undefined): LevelRanks {
    // Read once for all three places. A place may be undefined: `ratings.place` gives that for who
    // isn't listed or hasn't told where he lives.
    const account = accounts.get(uid)
    return {
      nationalitypaihang: placeIn(account, 'all'),
      resideprovince: account.province,
      resideprovincepaihang: placeIn(account, 'province'),
      residecity: account.city,
      residecitypaihang: placeIn(account, 'city'),
    }
  }

  /** With what the list counts, where the person's card has both. */
  function rankRow(uid: number, asker: number, byComputer: boolean): RankRow {
    const row = members.row(uid, asker)
    // The list against the computer shows its figures under the names of the rated ones:
    // `integral` goes out as `strength`, `integralnum` as `totalnum`. In the rated list `strength`
    // stays as the card has it. The spread below must come after `row`, or the card's own figures
    // would win.
    const counted = byComputer
      ? { strength: row.integral, strengthname: row.integralname, totalnum: row.integralnum, winrate: row.wininterate }
      : { totalnum: row.strengthnum }
    return { ...row, ...counted, ...ratings.streakScore(uid) }
  }

  return {
    socket: socketOps({
      'game.gameHandler.getPaihangList': {
        who: 'any',
        run({ uid }, body) {
          const byComputer = flag(body.AI) === 1
          const streak = oneOf(body.paihangType ?? '', ['', 'today', 'winscore'])
          // The streak lists compare everybody, so `type` isn't even read for them; "today" and
          // "winscore" also go before `AI` when the line is chosen.
          const scope = streak ? 'all' : scopeOf(body)
          const listed = ratings.ranking(streak || (byComputer ? 'integral' : 'strength'), scope, uid ? accounts.get(uid) : nowhere, page(body, 20))
          return listed.map((one) => rankRow(one, uid, byComputer || streak !== ''))
        },
      },
      'ws.wsHandler.geSelfRank': {
        who: 'user',
        // The answers are functions, so that only the places of the chosen list are counted.
        // Streaks have a place among all and none among neighbours.
        run(call, { type }) {
          const account = accounts.get(call.uid)
          const answers: Readonly<Record<RankList, () => SelfRanks>> = {
            [rankLists.rated]: () => ranks(call, (one, scope) => ratings.place(one, 'strength', scope)),
            [rankLists.computer]: () => ranks(call, (one, scope) => ratings.place(one, 'integral', scope)),
            [rankLists.streaks]: () => ({ today: ratings.place(account, 'today', 'all'), winscore: ratings.place(account, 'winscore', 'all') }),
          }
          return answers[codeOf(type, rankLists)]()
        },
      },
    }),
    api: apiOps({
      'chess/ai_win_rate': { who: 'user', run: ({ uid }, { level_id }) => levelScores.record(uid, whole(level_id)) },
      'chess/ai_rank_self': {
        who: 'user',
        run: (call, { level_id }) => ({ paiming: ranks(call, (account, scope) => levelScores.place(whole(level_id), scope, account)) }),
      },
      'chess/ai_rank_data': {
        who: 'user',
        run({ uid }, body) {
          const rows = levelScores.page(whole(body.level_id), scopeOf(body), accounts.get(uid), page(body, 20))
          // The counts of this level come last, to replace whatever the card has under the same
          // names.
          return { list: rows.map(({ win, lose, draw, ...score }) => ({ ...members.row(score.uid, uid), win, lose, draw })) }
        },
      },
      /** Only what the referee has seen counts, and each game once. */
      'chess/ai_rank_set': {
        who: 'user',
        run({ uid }, { gid }) {
          // Level and outcome come from the referee's result and not from the body; a missing
          // `gid` is refused like a game without a result.
          const result = gid ? referee.takeResult(uid, needed(gid, 64)) : null
          if (!result) throw refuse('该对局不计入排行')
          levelScores.add(uid, result.level, result.outcome)
          return null
        },
      },
    }),
  }
}
