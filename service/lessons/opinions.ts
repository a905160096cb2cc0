import type { Core } from '../core/core'

/** What learners think of some courses, taken together. */
export interface Opinion {
  total: number
  /** The share of 4 and 5 stars. */
  good: number
  /** The mean grade; 0 without any. */
  mean: number
}

/** What learners say of courses, in figures. */
export class Opinions {
  private readonly core: Core

  constructor(core: Core) {
    this.core = core
  }

  of(lessons: readonly number[]): Opinion {
    const row = this.core.store.row(
      `select count(*) as total, avg(grade >= 4) as good, avg(grade) as mean from evaluation
       where kind = 'lesson' and ref in (select value from json_each(?))`,
      JSON.stringify(lessons),
    )
    return { total: Number(row?.total), good: Number(row?.good ?? 0), mean: Number(row?.mean ?? 0) }
  }

  hasRated(uid: number, lesson: number): boolean {
    return this.core.store.row("select 1 from evaluation where kind = 'lesson' and ref = ? and uid = ?", lesson, uid) !== undefined
  }

  countComments(lesson: number): number {
    return Number(this.core.store.row("select count(*) as n from comment where kind = 'lesson' and ref = ? and thread = 0", lesson)?.n)
  }
}
