/*
 * Builds the rows and cards that the app shows of courses, chapters, sections and series. It
 * stores nothing: each answer is gathered from the other services for one asker, whose uid decides
 * what he has and how far he is, and whose address completes the links of files. `offer` supplies
 * the fields that the course rows share. Addresses of films and the records of lines are filled in
 * only for sections open to him; titles and lengths are shown to everybody.
 */
import { sectionTypes, type ChapterRow, type LessonAbout, type LessonRow, type SectionRow, type SeriesLessonRow, type SeriesRow, type TeacherCard, type TeacherContact } from '@/core/protocol/lessons'
import type { Clubs } from '../clubs/clubs'
import type { Appraisals } from '../appraisals/appraisals'
import { wholeAddress } from '../core/addresses'
import type { Call } from '../wire/registry'
import type { Audience } from './audience'
import { bundleRow } from './bundle'
import { difficultyName } from './categories'
import { isFree, priceOf, type Lesson, type Section, type Series, type Task, type Teacher } from './course'
import type { Learning, Progress } from './learning'
import type { LessonPositions } from './lesson-positions'
import type { LessonRecords } from './lesson-records'
import type { Lessons } from './lessons'
import type { Possessions } from './possessions'

interface Parts {
  appraisals: Appraisals
  audience: Audience
  clubs: Clubs
  learning: Learning
  lessonPositions: LessonPositions
  lessonRecords: LessonRecords
  lessons: Lessons
  possessions: Possessions
}

/** Who looks, and from where. */
export type Asker = Pick<Call, 'uid' | 'address'>

/**
 * Decimal, not 1024 times 1024.
 */
const megabyte = 1_000_000
/** Each course has a group of its own. */
const ownGroup = 2
/**
 * Stands in the place of the number left when the stock has no limit.
 */
const withoutLimit = '不限'

/** Courses as the app shows them. */
export class LessonView {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  teacherCard({ id, name, title, photo }: Teacher, { address }: Asker): TeacherCard {
    return { id, teacher: name, appellation: title, teacherphoto: wholeAddress(photo, address) }
  }

  /** The one row of a course, for every list. */
  row(lesson: Lesson, asker: Asker): LessonRow {
    const { appraisals, audience, lessons, possessions } = this.parts
    // The teacher's id is taken out, since the card is spread over the course's fields below and
    // would replace the course's own id.
    const { id: _teacher, ...teacher } = this.teacherCard(lessons.needTeacher(lesson.teacher), asker)
    // Only the first series of the course is looked at, and it counts only if its kind is 1.
    // Otherwise the fields of the series are 0 or empty.
    const [own] = lessons.seriesOf(lesson.id)
    const series = own?.series.kind === 1 ? own : undefined
    const all = series ? lessons.lessonsOf(series.series.id) : []
    // `series_bought` takes any `isbuy` above 0, so a course that is open through a membership,
    // which gives 2, counts as well.
    return {
      ...this.offer(lesson, asker), ...teacher, score: appraisals.tally('lesson', lesson.id).good, totalson: lessons.countSections(lesson.id),
      virtual_buynum: audience.size('learner', lesson.id), self_employed: this.isOwn(lesson),
      seriesid: series?.series.id ?? 0, series_name: series?.series.name ?? '', series_cover: series ? wholeAddress(series.series.cover, asker.address) : '',
      series_total: all.length, series_bought: all.filter((one) => possessions.access(asker.uid, one).isbuy > 0).length,
      series_order: series?.place ?? 0, isbuy: possessions.access(asker.uid, lesson).isbuy,
    }
  }

  /**
   * Leaves out the ways to reach the teacher, as the type says; the caller has to add them.
   */
  about(lesson: Lesson, asker: Asker): Omit<LessonAbout, keyof TeacherContact> {
    const { appraisals, audience, lessonRecords, lessons, possessions } = this.parts
    const { id, difficulty, strength, teacher, integral, descript, stock, levels } = lesson
    const total = lessons.countSections(id)
    const start = lessonRecords.startOf(id)
    // `stock_config` tells whether a stock was set at all, so a stock of 0 still gives 1.
    // `first_hand` is 2 when the first line begins with black to move; without any line `start` is
    // empty and it is 1.
    return {
      ...this.offer(lesson, asker), self_employed: this.isOwn(lesson), difficulty: difficultyName(difficulty), strength_id: strength, totalson: total,
      buyTotal: audience.size('owner', id), stock: possessions.left(lesson) ?? withoutLimit, stock_config: stock === undefined ? 0 : 1,
      score: appraisals.tally('lesson', id).good, integral, descript,
      vipview: levels.length > 0 ? '1' : '0', aid: this.clubOf(lesson), teacherid: teacher, initFen: start, first_hand: start.endsWith('b') ? 2 : 1,
      chat_channel: String(id), chat_type: ownGroup,
    }
  }

  chapters(lesson: Lesson, asker: Asker): ChapterRow[] {
    const { learning, lessons } = this.parts
    // Read once for the whole course and looked up by section below.
    const progress = learning.ofLesson(asker.uid, lesson.id)
    // Opens all sections at once; a section that is free by itself is added below.
    const isOpen = isFree(lesson) || this.parts.possessions.access(asker.uid, lesson).isbuy > 0
    const tasks = lessons.tasksOf(lesson.id)
    const sections = lessons.sectionsOf(lesson.id)
    return lesson.chapters.map(({ id, title }) => {
      const own = sections.filter(({ chapter }) => chapter === id)
      // The tasks of a section follow it directly, as rows of the same shape. A section whose
      // chapter the course doesn't list appears nowhere.
      const rows = own.flatMap((section) => [
        this.sectionRow(section, progress.get(section.id), isOpen || section.isFree === 1, asker),
        ...tasks.filter((task) => task.section === section.id).map((task) => taskRow(task, section)),
      ])
      // One free section is enough to mark the chapter.
      return { id, title, is_end: 1, is_free: own.some((section) => section.isFree === 1) ? 1 : 0, section: rows }
    })
  }

  series(series: Series, asker: Asker, current?: number): SeriesRow {
    const { appraisals, lessons, possessions } = this.parts
    const { id, teacher, name, short, kind, cover, descript } = series
    const all = lessons.lessonsOf(id)
    const ids = all.map((lesson) => lesson.id)
    // The set keeps the order in which the teachers first appear, and a teacher of several courses
    // gets one card.
    const teachers = [...new Set(all.map((lesson) => lesson.teacher))].map((one) => this.teacherCard(lessons.needTeacher(one), asker))
    const rows = all.map((lesson, index) => this.seriesLessonRow(lesson, index + 1, asker))
    const { good, total } = appraisals.tally('lesson', ...ids)
    // `order` counts from 1. A course that isn't in the series gives -1 + 1 = 0, the same as no
    // course at all. `bought_count` takes only an `isbuy` of 1, so what a membership opens is not
    // in it, unlike `series_bought` in `row`.
    return {
      id, name, short_name: short, kind, cover: wholeAddress(cover, asker.address), descript, teacherid: teacher,
      teacher: this.teacherCard(lessons.needTeacher(teacher), asker), teachers, total: all.length, order: current === undefined ? 0 : ids.indexOf(current) + 1,
      bought_count: rows.filter(({ isbuy }) => isbuy === 1).length, score: good, evaluate_total: total,
      bundle: bundleRow(series, all, possessions.buyer(asker.uid, id)), lessons: rows,
    }
  }

  /** 0: its teacher sells it himself, and earns with it. */
  private isOwn({ teacher }: Lesson): 0 | 1 {
    return this.parts.lessons.needTeacher(teacher).uid ? 0 : 1
  }

  /** The number of the club that is about an opening which the course explains, 0 without one. */
  private clubOf({ id }: Lesson): number {
    const { clubs, lessonPositions } = this.parts
    const explains = (opening = 0) => lessonPositions.sectionsOfOpening(opening).some(({ lesson }) => lesson === id)
    // Stops at the first match, because the test replays the opening's moves and searches the
    // sections of all courses for the position they lead to.
    return clubs.ofOpenings().find(({ opening }) => explains(opening))?.numbers ?? 0
  }

  /** As it is shown where it can be bought. */
  offer(lesson: Lesson, { address }: Asker): Pick<LessonRow, 'id' | 'bookname' | 'images' | 'price' | 'marketprice'> {
    const { id, bookname, images, marketprice } = lesson
    return { id, bookname, images: wholeAddress(images, address), price: priceOf(lesson), marketprice }
  }

  private seriesLessonRow(lesson: Lesson, series_order: number, asker: Asker): SeriesLessonRow {
    const { learning, lessons, possessions } = this.parts
    // `Learning` sets the ratio to 100 when a text is opened or a film is within two seconds of
    // its end. For uid 0 there is no progress, so this is 0.
    const learned = [...learning.ofLesson(asker.uid, lesson.id).values()].filter(({ ratio }) => ratio === 100).length
    return {
      ...this.offer(lesson, asker), totalson: lessons.countSections(lesson.id), series_order, isbuy: possessions.access(asker.uid, lesson).isbuy, learned,
    }
  }

  private sectionRow(section: Section, progress: Progress | undefined, isOpen: boolean, { address }: Asker): SectionRow {
    const { id, title, length, size, type, isFree: is_free } = section
    // The size is in megabytes, rounded up to two decimals so that a tiny file doesn't show as 0:
    // 1 byte gives 0.01, and 1,234,567 bytes give 1.24. A text has no length, and its time stays
    // empty.
    return {
      id, title, videotime: length > 0 ? clockText(length) : '', videosize: Math.ceil((100 * size) / megabyte) / 100,
      learnsum: this.parts.learning.countLearners(id), sectiontype: type, is_free, videourl: isOpen ? addressOf(section, address) : '',
      user_learn_ratio: progress?.ratio ?? 0, qpzj: isOpen ? this.parts.lessonRecords.of(id) : [], fen: '', tid: 0,
    }
  }
}

/**
 * A task is dressed as a section without film or progress. What tells them apart is `tid`, which
 * is 0 for a real section, and the position in `fen`. Whether it is free follows from its section.
 */
function taskRow({ id, title, fen }: Task, { isFree: is_free }: Section): SectionRow {
  return {
    id, title, videotime: '', videosize: 0, learnsum: 0, sectiontype: sectionTypes.video, is_free, videourl: '', user_learn_ratio: 0, qpzj: [], fen, tid: id,
  }
}

/** Of its film or sound; a link stays as it is. */
export function addressOf({ type, file }: Section, address: string): string {
  return type === 4 ? file : wholeAddress(file, address)
}

/** "mm:ss", or "h:mm:ss". */
export function clockText(length: number): string {
  const two = (value: number): string => String(Math.floor(value)).padStart(2, '0')
  // From 3725 seconds the full hour is dropped first: 125 / 60 gives "02", the rest "05", and with
  // the hour "1:02:05". 100 gives "01:40".
  const minutes = two((length % 3600) / 60)
  return `${length < 3600 ? '' : `${Math.floor(length / 3600)}:`}${minutes}:${two(length % 60)}`
}
