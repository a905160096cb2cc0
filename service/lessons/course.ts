import type { SectionType } from '@/core/protocol/lessons'

export interface Teacher {
  id: number
  /** His account, if he has one. */
  uid?: number
  name: string
  title: string
  /** The path of his picture. */
  photo: string
  /** Plain text. */
  about: string
}

/** For how long a course can be bought, and for how much. */
export interface Plan {
  id: number
  /** In yuan. */
  price: number
  /** -1 for ever. */
  days: number
  /** Chosen until the buyer takes another; its price is the course's. */
  isDefault: boolean
}

/** Below it a course costs nothing. */
export const freeBelow = 1

export interface Lesson {
  id: number
  teacher: number
  /** When it came out. */
  at: number
  bookname: string
  /** The path of its cover. */
  images: string
  /** None: it is free. */
  plans: readonly Plan[]
  marketprice: number
  /** By the numbers of `categories`. */
  categories: readonly number[]
  /** By the numbers of `difficulties`. */
  difficulty: number
  /** For whom it is meant. */
  strength: string
  /** HTML. */
  descript: string
  notice: string
  /** The memberships that open it. */
  levels: readonly number[]
  /** How many can be sold; missing without a limit. */
  stock?: number
  /** The points that come with it. */
  integral: number
  chapters: readonly Chapter[]
}

/** Numbered in its course. */
export interface Chapter {
  id: number
  title: string
}

export interface Section {
  id: number
  lesson: number
  /** Counts through the course. */
  place: number
  chapter: number
  at: number
  title: string
  type: SectionType
  isFree: 0 | 1
  /** The length of its film or sound in seconds, and the size of the file in bytes. */
  length: number
  size: number
  /** The path of its file, or where a link leads; "" for a text. */
  file: string
  /** HTML. */
  content: string
}

/** A position to play out; it stands below its section. */
export interface Task {
  id: number
  lesson: number
  section: number
  place: number
  title: string
  /** Board part and side letter. */
  fen: string
  /** Learners don't see it yet. */
  isDraft?: 1
  /** The key of `fen` while learners see it. */
  position?: number
}

export interface Series {
  id: number
  /** 2 is a collection from several. */
  kind: 1 | 2
  teacher: number
  name: string
  short: string
  cover: string
  /** HTML. */
  descript: string
  /** All at once; missing: its courses are only sold one by one. */
  bundle?: { price: number; days: number }
}

/** Of the plan that counts until somebody chooses another, in yuan. */
export function priceOf({ plans }: Pick<Lesson, 'plans'>): number {
  return (plans.find(({ isDefault }) => isDefault) ?? plans[0])?.price ?? 0
}

export function isFree(lesson: Pick<Lesson, 'plans'>): boolean {
  return priceOf(lesson) < freeBelow
}
