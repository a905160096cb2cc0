/*
 * Turns owned or begun courses into the rows of a learner's own list. A possession enters through
 * row, which gives one course row, or a series row holding a course row for each part; a course
 * that he only learns goes straight to lessonRow. Both ways meet in studying, which picks the
 * section to go on at from the progress records and the catalogue order.
 */
import { sectionTypes, type MyLessonRow, type MySeriesRow } from '@/core/protocol/lessons'
import type { Appraisals } from '../appraisals/appraisals'
import { wholeAddress } from '../core/addresses'
import { minuteText } from '../core/clock'
import type { Lesson, Section } from './course'
import type { Learning } from './learning'
import type { Asker } from './lesson-view'
import type { Lessons } from './lessons'
import type { Possession, Possessions } from './possessions'

interface Parts {
  appraisals: Appraisals
  learning: Learning
  lessons: Lessons
  possessions: Possessions
}

/**
 * For a course within a series these come from the possession of the series, so its rows share one
 * start and one end.
 */
type Bought = Pick<Possession, 'at' | 'until' | 'gift_intro' | 'gift_uid'>

/** Courses as those see them who have them. */
export class MyLessonView {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** Where he goes on in a course that he has begun, as the app chooses it: at the next section he hasn't learned, else at the first again. */
  studying(uid: number, lesson: number): Section | undefined {
    const { learning, lessons, possessions } = this.parts
    const last = learning.last(uid, lesson)?.section
    const known = learning.ofLesson(uid, lesson)
    const sections = lessons.sectionsOf(lesson)
    const at = sections.findIndex(({ id }) => id === last)
    // No progress, or a last section that the catalogue no longer holds, both end here.
    if (at < 0) return undefined
    // A section without a progress record has no ratio, so it counts as not yet learned.
    const isOpen = (section: Section) => section.type !== sectionTypes.link && known.get(section.id)?.ratio !== 100 && possessions.mayWatch(uid, section)
    // The search starts at the last section itself and wraps round: with A, B, C, D and C last, it
    // tries C, D, A, B.
    return [...sections.slice(at), ...sections.slice(0, at)].find(isOpen) ?? sections[0]
  }

  /** `bought` is missing where he only learns. */
  lessonRow({ id, bookname, images }: Lesson, asker: Asker, bought?: Bought, series_order = 0): MyLessonRow {
    const { appraisals, learning, lessons, possessions } = this.parts
    const last = learning.last(asker.uid, id)
    const sections = lessons.sectionsOf(id)
    const count = lessons.countSections(id)
    // The later of the two times: bought at 100 and last learned at 250, a section of 300 counts
    // as an update, one of 200 doesn't. With neither, hasupdate is 0 instead of the whole
    // catalogue.
    const seen = Math.max(last?.at ?? 0, bought?.at ?? 0)
    const at = bought?.at ?? last?.at
    // The rating is tested first, so a rated course shows 2 whether or not it is owned.
    return {
      type: 'lesson', id, lessonid: id, bookname, images: wholeAddress(images, asker.address), totalson: count, count,
      studying: this.studying(asker.uid, id)?.title ?? '',
      hasupdate: seen ? sections.filter((section) => section.at > seen).length : 0,
      status: appraisals.hasRated(asker.uid, 'lesson', id) ? 2 : possessions.isOwned(asker.uid, id) ? 1 : 0,
      validity: dayText(bought?.until), addtime: at ? minuteText(at) : '', gift_intro: bought?.gift_intro ?? '', gift_uid: bought?.gift_uid ?? 0, series_order,
    }
  }

  row(possession: Possession, asker: Asker): MyLessonRow | MySeriesRow {
    const { lessons } = this.parts
    const { id: orderid = 0, kind, ref, at, until } = possession
    if (kind === 'lesson') return this.lessonRow(lessons.need(ref), asker, possession)
    const { name, short, cover, teacher } = lessons.needSeries(ref)
    const rows = lessons.lessonsOf(ref).map((lesson, index) => this.lessonRow(lesson, asker, possession, index + 1))
    // learned_count takes the rows with a non-empty studying title, so a course counts once begun,
    // not when finished.
    return {
      type: 'series', seriesid: ref, orderid, name, short_name: short, cover: wholeAddress(cover, asker.address), teacher: lessons.needTeacher(teacher).name,
      total: rows.length, learned_count: rows.filter(({ studying }) => studying).length, addtime: minuteText(at), status: 0, validity: dayText(until), lessons: rows,
    }
  }
}

/** The last day, "0" for ever. */
function dayText(until = 0): string {
  return until ? minuteText(until).slice(0, 10) : '0'
}
