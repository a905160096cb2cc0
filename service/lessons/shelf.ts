/*
 * Puts courses and series into the form in which orders deal with them. Goods are built afresh
 * from the stored course at each call, with price and remaining stock worked out then. Questions
 * of ownership, and the giving itself, pass straight to `Possessions`, so its rules on terms hold
 * for sales too.
 */
import type { CourseGoods, CourseShelf, Possession, SeriesGoods } from '../orders/course-goods'
import type { Audience } from './audience'
import { priceOf, type Lesson } from './course'
import type { Lessons } from './lessons'
import type { PossessionKind, Possessions } from './possessions'

interface Parts {
  audience: Audience
  lessons: Lessons
  possessions: Possessions
}

/** The courses as the shop sells them. */
export class Shelf implements CourseShelf {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  goods(id: number): CourseGoods | undefined {
    const lesson = this.parts.lessons.get(id)
    return lesson && this.goodsOf(lesson)
  }

  seriesGoods(id: number): SeriesGoods | undefined {
    const { lessons } = this.parts
    const series = lessons.series(id)
    if (!series) return undefined
    const { name, cover, bundle = null } = series
    // Each course comes with its own price and stock beside the price of the bundle; `bundle` is
    // null when the series has none.
    return { id, name, cover, lessons: lessons.lessonsOf(id).map((lesson) => this.goodsOf(lesson)), bundle }
  }

  isOwned(uid: number, lesson: number): boolean {
    return this.parts.possessions.isOwned(uid, lesson)
  }

  isSeriesOwned(uid: number, series: number): boolean {
    return this.parts.possessions.isSeriesOwned(uid, series)
  }

  give(uid: number, kind: PossessionKind, ref: number, possession: Possession): void {
    this.parts.possessions.give(uid, kind, ref, possession)
  }

  private goodsOf(lesson: Lesson): CourseGoods {
    const { id, bookname, images, marketprice, plans, stock, integral } = lesson
    // Null means no limit, while 0 means sold out. Owners can outnumber the stock, so with 20 for
    // sale and 23 owners this stays at 0.
    const left = stock === undefined ? null : Math.max(0, stock - this.parts.audience.size('owner', id))
    return { id, bookname, images, price: priceOf(lesson), marketprice, plans, left, integral }
  }
}
