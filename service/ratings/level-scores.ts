/*
 * Counts each player's results per computer level in one row, and ranks the players of a level
 * over everybody or only those near somebody. `add` raises the counts, `record` sums them up,
 * `page` lists them and `place` finds one player's position without reading the list. `page` and
 * `place` each spell out the same order, so a change to one must be made in the other.
 */
import type { LevelRecord } from '@/core/protocol/ranks'
import type { Account } from '../accounts/account'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'
import { inScope, placesOf, type Outcome, type Scope } from './scope'

interface LevelScore extends Record<Outcome, number> {
  uid: number
  level_id: number
}

const none = { win: 0, lose: 0, draw: 0 }

/** Who has won how often at each level of the computer. The most wins lead, then the fewest losses. */
export class LevelScores {
  private readonly core: Core
  private readonly scores: Table<LevelScore>

  constructor(core: Core) {
    this.core = core
    this.scores = core.store.table('level_score')
  }

  add(uid: number, level: number, outcome: Outcome): void {
    // The first game at a level starts from zeros.
    const score = this.scores.get({ uid, level_id: level }) ?? { uid, level_id: level, ...none }
    this.put({ ...score, [outcome]: score[outcome] + 1 })
  }

  put(score: LevelScore): void {
    this.scores.put(score)
  }

  record(uid: number, level: number): LevelRecord {
    const { win, lose, draw } = this.scores.get({ uid, level_id: level }) ?? none
    // In SQLite `win > 0` is 1 or 0, so the sum counts the players who have won at least once.
    const sql = 'select count(*) as players, sum(win > 0) as passed from level_score where level_id = ?'
    const { players, passed } = this.core.store.row(sql, level) ?? {}
    // The share of players who passed, not of games: 1 of 3 gives 33. Without players it is 0,
    // which avoids dividing by 0.
    return { win, lose, draw, pass: Number(players) > 0 ? Math.round((100 * Number(passed)) / Number(players)) : 0 }
  }

  page(level: number, scope: Scope, who: Account, { limit, offset }: Page): LevelScore[] {
    const places = placesOf(scope, who)
    if (!places) return []
    // The uid comes last to settle ties, so that no row repeats or gets lost between pages.
    const sql =
      `select level_score.* from level_score join account using (uid) where level_id = ?${inScope[scope]} ` +
      'order by win desc, lose, draw desc, uid limit ? offset ?'
    return this.core.store.rows(sql, level, ...places, limit, offset).map((row) => ({
      uid: Number(row.uid), level_id: level, win: Number(row.win), lose: Number(row.lose), draw: Number(row.draw),
    }))
  }

  /** From 1; undefined for who hasn't played there or has no such place. */
  place(level: number, scope: Scope, who: Account): number | undefined {
    const own = this.scores.get({ uid: who.uid, level_id: level })
    const places = placesOf(scope, who)
    if (!own || !places) return undefined
    // Neighbours are fewer than players: this order of the tables looks up only them.
    const players = scope === 'all' ? 'level_score' : 'account cross join level_score using (uid)'
    // Counts who stands before him by comparing whole rows. Wins and draws are negated because
    // more of them is better, so one < fits all columns: with 5 wins and 2 losses he is (-5, 2,
    // …), and a rival with 5 wins and 1 loss is smaller and counts as better.
    const sql =
      `select count(*) as better from ${players} where level_id = ?${inScope[scope]} ` +
      'and (-win, lose, -draw, uid) < (?, ?, ?, ?)'
    // The values must follow the order of the question marks: level, places, then his own row.
    // With nobody better the count is 0 and the place 1.
    return 1 + Number(this.core.store.row(sql, level, ...places, -own.win, own.lose, -own.draw, own.uid)?.better)
  }
}
