/** For how long a course can be bought, and for how much. */
export interface CoursePlan {
  id: number
  price: number
  /** -1 for ever. */
  days: number
  /** Chosen until the buyer takes another. */
  isDefault: boolean
}

/** A course as the shop sells it; prices in yuan. */
export interface CourseGoods {
  id: number
  bookname: string
  images: string
  /** Of the plan that is chosen at first; below 1 the course is free. */
  price: number
  marketprice: number
  plans: readonly CoursePlan[]
  /** How many can still be sold; null without a limit. */
  left: number | null
  /** The points that come with it. */
  integral: number
}

export interface SeriesGoods {
  id: number
  name: string
  cover: string
  /** In their order. */
  lessons: readonly Pick<CourseGoods, 'id' | 'bookname' | 'price' | 'integral'>[]
  /** null: its courses are only sold one by one. */
  bundle: { price: number; days: number } | null
}

export interface Possession {
  /** Unix seconds; 0 for ever. */
  until: number
  orderid: string
  /** Whose gift it is. */
  gift_uid?: number
  gift_intro?: string
}

/** What the shop asks of the courses, and tells them. */
export interface CourseShelf {
  /** Undefined: it isn't sold (any more). */
  goods(lesson: number): CourseGoods | undefined
  seriesGoods(series: number): SeriesGoods | undefined
  /** Whether he has the course for himself, alone or with its series; what only a membership opens isn't his. */
  isOwned(uid: number, lesson: number): boolean
  isSeriesOwned(uid: number, series: number): boolean
  /** A series opens all of its courses, later ones too. */
  give(uid: number, kind: 'lesson' | 'series', ref: number, possession: Possession): void
}

/** Below it a course costs nothing. */
export const freeBelow = 1
