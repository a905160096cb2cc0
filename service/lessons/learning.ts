import { sectionTypes } from '@/core/protocol/lessons'
import { dayStart, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'
import type { Audience } from './audience'
import type { Lesson, Section } from './course'
import type { Lessons } from './lessons'

/** How far somebody is with a section. */
export interface Progress {
  uid: number
  section: number
  lesson: number
  /** When he was there last. */
  at: number
  /** Where he stopped. */
  seconds: number
  /** The farthest that he ever got, in percent. */
  ratio: number
}

interface Parts {
  audience: Audience
  lessons: Lessons
}

interface StudyDay {
  uid: number
  /** When it began. */
  day: number
  seconds: number
  /** Of the last report. */
  at: number
}

/** So close to its end a section is learned. */
const lastSeconds = 2
const day = 86_400
/** `dayStart` in SQL. */
const dayOf = `(at + ${8 * 3600}) / ${day} * ${day} - ${8 * 3600}`
const newestFirst = 'at desc, section desc'

/** How far people are with their courses, and how long they study. */
export class Learning {
  private readonly core: Core
  private readonly parts: Parts
  private readonly progress: Table<Progress>
  private readonly studied: Table<StudyDay>

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.progress = core.store.table('lesson_progress')
    this.studied = core.store.table('study_day')
  }

  /** From here on he can have studied, also without a network when he takes a section along. */
  begin(uid: number): void {
    const now = seconds(this.core.clock)
    if (!this.studied.get({ uid })) this.studied.put({ uid, day: dayStart(now), seconds: 0, at: now })
  }

  /** Answers where he goes on, in seconds. A text is learned with that. */
  open(uid: number, section: Section): number {
    this.begin(uid)
    const known = this.progress.get({ uid, section: section.id })
    const stopped = known?.seconds ?? 0
    if (!known) this.parts.audience.join(uid, section.lesson, false)
    this.keep(uid, section, stopped, section.type === sectionTypes.text ? 100 : known?.ratio ?? 0)
    return stopped
  }

  moveTo(uid: number, section: Section, position: number): void {
    if (section.length === 0) return
    const stopped = Math.floor(Math.min(position, section.length))
    const reached = stopped >= section.length - lastSeconds ? 100 : Math.floor((100 * stopped) / section.length)
    this.keep(uid, section, stopped, Math.max(reached, this.progress.get({ uid, section: section.id })?.ratio ?? 0))
  }

  /** Nobody studies faster than time goes: what exceeds the time since his last report doesn't count. */
  study(uid: number, time: number): void {
    const now = seconds(this.core.clock)
    const start = dayStart(now)
    const newest = this.studied.find({ uid }, { order: 'day desc', limit: 1 })[0]
    if (!newest) return
    // The calendar may have been ahead.
    const last = newest.day <= start ? newest : (this.studied.get({ uid, day: start }) ?? { day: start, seconds: 0, at: now })
    const today = last.day === start ? last.seconds : 0
    const counted = Math.max(0, Math.min(time, now - last.at))
    this.studied.put({ uid, day: start, seconds: today + counted, at: now })
    const sql = 'insert into study_total (uid, seconds) values (?, ?) on conflict do update set seconds = seconds + excluded.seconds'
    this.core.store.write(sql, uid, counted)
  }

  studiedToday(uid: number): number {
    return this.studied.get({ uid, day: dayStart(seconds(this.core.clock)) })?.seconds ?? 0
  }

  /** In seconds. */
  studiedEver(uid: number): number {
    return Number(this.core.store.row('select seconds from study_total where uid = ?', uid)?.seconds ?? 0)
  }

  /** The whole minutes of all his days, of each no more than so many. */
  countedMinutes(uid: number, most: number): number {
    return Number(this.core.store.row('select total(min(?, seconds / 60)) as sum from study_day where uid = ?', most, uid)?.sum)
  }

  /** The percentage of accounts that have studied less than he has: today, or ever. Who hasn't a whole minute is ahead of nobody. */
  aheadOf(uid: number, isToday: boolean): number {
    const { store, clock } = this.core
    const own = isToday ? this.studiedToday(uid) : this.studiedEver(uid)
    if (own < 60) return 0
    const others = isToday
      ? store.row('select count(*) as n from study_day where day = ? and seconds >= ?', dayStart(seconds(clock)), own)
      : store.row('select count(*) as n from study_total where seconds >= ?', own)
    const all = Number(store.row('select count(*) as n from account where bot = 0 and closed_at is null')?.n)
    return Math.max(0, Math.floor((100 * (all - Number(others?.n))) / all))
  }

  /** In the course, or anywhere. */
  last(uid: number, lesson?: number): Progress | undefined {
    return uid ? this.progress.find({ uid, ...(lesson !== undefined && { lesson }) }, { order: newestFirst, limit: 1 })[0] : undefined
  }

  /** By the numbers of sections. */
  ofLesson(uid: number, lesson: number): ReadonlyMap<number, Progress> {
    return new Map(uid ? this.progress.find({ uid, lesson }).map((row) => [row.section, row]) : [])
  }

  /** When the days began on which he was last in a section, the latest first. */
  days(uid: number, { limit, offset }: Page): number[] {
    const sql = `select distinct ${dayOf} as start from lesson_progress where uid = ? order by start desc limit ? offset ?`
    return this.core.store.rows(sql, uid, limit, offset).map(({ start }) => Number(start))
  }

  /** Newest first. */
  ofDay(uid: number, start: number): Progress[] {
    const rows = this.core.store.rows('select section from lesson_progress where uid = ? and at >= ? and at < ? order by at desc, section desc', uid, start, start + day)
    return rows.flatMap(({ section }) => this.progress.get({ uid, section: Number(section) }) ?? [])
  }

  /** The courses in which he has learned, the latest first. */
  lessonsOf(uid: number, { limit, offset }: Page): Lesson[] {
    return this.parts.lessons.found(
      'select lesson as id from lesson_progress where uid = ? group by lesson order by max(at) desc, lesson limit ? offset ?', uid, limit, offset,
    )
  }

  /** How many have opened the section: each counts once. */
  countLearners(section: number): number {
    return this.progress.count({ section })
  }

  forget(uid: number): void {
    this.progress.remove({ uid })
    this.studied.remove({ uid })
    this.core.store.write('delete from study_total where uid = ?', uid)
  }

  private keep(uid: number, { id: section, lesson }: Section, stopped: number, ratio: number): void {
    this.progress.put({ uid, section, lesson, at: seconds(this.core.clock), seconds: stopped, ratio })
  }
}
