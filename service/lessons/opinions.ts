import type { RatedKind } from '../comments/rated-things'
import type { Core } from '../core/core'

/** What people think of some courses or the like, taken together. */
export interface Opinion {
  total: number
  /** The share of 4 and 5 stars. */
  good: number
  /** The mean grade; 0 without any. */
  mean: number
}

/** What people say of courses, memberships and players, in figures. */
export class Opinions {
  private readonly core: Core

  constructor(core: Core) {
    this.core = core
  }

  of(refs: readonly number[], kind: RatedKind = 'lesson'): Opinion {
    const row = this.core.store.row(
      `select count(*) as total, avg(grade >= 4) as good, avg(grade) as mean from evaluation
       where kind = ? and ref in (select value from json_each(?))`,
      kind, JSON.stringify(refs),
    )
    return { total: Number(row?.total), good: Number(row?.good ?? 0), mean: Number(row?.mean ?? 0) }
  }

  hasRated(uid: number, ref: number, kind: RatedKind = 'lesson'): boolean {
    return this.core.store.row('select 1 from evaluation where kind = ? and ref = ? and uid = ?', kind, ref, uid) !== undefined
  }

  countComments(lesson: number): number {
    return Number(this.core.store.row("select count(*) as n from comment where kind = 'lesson' and ref = ? and thread = 0", lesson)?.n)
  }
}
