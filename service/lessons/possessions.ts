import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'
import type { Orders } from '../orders/orders'
import type { Audience } from './audience'
import { isFree, type Lesson, type Section } from './course'
import type { Lessons } from './lessons'

export type PossessionKind = 'lesson' | 'series'

interface Given {
  /** Unix seconds; 0 for ever. */
  until: number
  /** "" for what cost nothing. */
  orderid: string
  /** Whose gift it is, and what he says with it. */
  gift_uid?: number
  gift_intro?: string
}

/** A course or a series that somebody has. */
export interface Possession extends Given {
  id?: number
  uid: number
  kind: PossessionKind
  ref: number
  at: number
}

/** How somebody comes to see a course: 1 it is his, 2 a membership opens it. */
export interface Access {
  isbuy: 0 | 1 | 2
  forEver: boolean
}

interface Parts {
  audience: Audience
  lessons: Lessons
  orders: Orders
}

const none: Access = { isbuy: 0, forEver: false }

/** Who has which courses, and who may watch what. */
export class Possessions {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rows: Table<Possession>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rows = core.store.table('lesson_owned')
  }

  /** Also of its teacher, who needn't buy it. */
  access(uid: number, { id, teacher, levels }: Lesson): Access {
    if (!uid) return none
    if (this.parts.lessons.teacher(teacher)?.uid === uid) return { isbuy: 1, forEver: true }
    const terms = this.core.store.rows('select until from owned_lesson where uid = ? and lesson = ? and (until = 0 or until > ?)', uid, id, this.now)
    if (terms.length > 0) return { isbuy: 1, forEver: terms.some(({ until }) => until === 0) }
    const held = levels.filter((level) => this.parts.orders.term(uid, level))
    return held.length > 0 ? { isbuy: 2, forEver: held.some((level) => this.parts.orders.isForEver(uid, level)) } : none
  }

  /** Whether he has the course for himself, alone or with its series; what only a membership opens isn't his. */
  isOwned(uid: number, lesson: number): boolean {
    return this.access(uid, this.parts.lessons.need(lesson)).isbuy === 1
  }

  /** The order by which the course is his for a time; "" without one. */
  termOrder(uid: number, lesson: number): string {
    const row = this.rows.get({ uid, kind: 'lesson', ref: lesson })
    return row && row.until > this.now ? row.orderid : ''
  }

  isSeriesOwned(uid: number, series: number): boolean {
    const row = this.rows.get({ uid, kind: 'series', ref: series })
    return row !== undefined && this.runs(row)
  }

  /** As far as the price of that series depends on him. */
  buyer(uid: number, series: number): { hasLesson(id: number): boolean; hasSeries: boolean } {
    return { hasLesson: (id) => this.isOwned(uid, id), hasSeries: this.isSeriesOwned(uid, series) }
  }

  mayWatch(uid: number, { lesson, isFree: isTrial }: Section): boolean {
    const course = this.parts.lessons.need(lesson)
    return isTrial === 1 || isFree(course) || this.access(uid, course).isbuy > 0
  }

  /** A series opens all of its courses, later ones too. What he has for longer already stays so. */
  give(uid: number, kind: PossessionKind, ref: number, given: Given): void {
    const had = this.rows.get({ uid, kind, ref })
    const isKept = had && this.runs(had) && (had.until === 0 || (given.until > 0 && had.until > given.until))
    this.rows.put({ ...(had && { id: had.id }), uid, kind, ref, at: seconds(this.core.clock), ...given, ...(isKept && { until: had.until }) })
    const { audience, lessons } = this.parts
    for (const lesson of kind === 'lesson' ? [ref] : lessons.lessonsOf(ref).map(({ id }) => id)) audience.join(uid, lesson, true)
  }

  /** Courses and whole series, what he learned in last first, then the newest; a course that he also has with its series stands there alone. */
  page(uid: number, { teacher, ...page }: Page & { teacher?: number }): Possession[] {
    const rows = this.core.store.rows(
      `select id from lesson_owned as own where uid = ?1 and (until = 0 or until > ?2)
       and (kind = 'series' or not exists (
         select 1 from lesson_owned as whole join lesson_series_part as part on part.series = whole.ref and part.lesson = own.ref
         where whole.uid = ?1 and whole.kind = 'series' and (whole.until = 0 or whole.until > ?2)
       ))
       and (?3 = 0 or exists (
         select 1 from lesson where teacher = ?3
         and (kind = 'lesson' and id = ref or kind = 'series' and id in (select lesson from lesson_series_part where series = ref))
       ))
       order by coalesce((
         select max(at) from lesson_progress where uid = ?1
         and (own.kind = 'lesson' and lesson = own.ref or own.kind = 'series' and lesson in (select lesson from lesson_series_part where series = own.ref))
       ), 0) desc, at desc, id desc limit ?4 offset ?5`,
      uid, this.now, teacher ?? 0, page.limit, page.offset,
    )
    return rows.flatMap(({ id }) => this.rows.get({ id: Number(id) }) ?? [])
  }

  /** Of all that he has now, newest first. */
  lessonsOf(uid: number, { limit, offset }: Page = { limit: -1, offset: 0 }): Lesson[] {
    const sql = 'select lesson as id from owned_lesson where uid = ? and (until = 0 or until > ?) group by lesson order by max(at) desc, lesson limit ? offset ?'
    return this.parts.lessons.found(sql, uid, this.now, limit, offset)
  }

  /** How many can still be sold; null without a limit. */
  left({ id, stock }: Lesson): number | null {
    return stock === undefined ? null : Math.max(0, stock - this.parts.audience.size('owner', id))
  }

  forget(uid: number): void {
    this.rows.remove({ uid })
  }

  private get now(): number {
    return seconds(this.core.clock)
  }

  private runs({ until }: Possession): boolean {
    return until === 0 || until > this.now
  }
}
