/*
 * Puts together what a learner is told about a teacher: a row in a list, his own page, the card
 * beside a course, his contacts and his courses by series. The first three share one basis, the
 * card from lessonView with the numbers from figures spread over it; row and page then rename and
 * add fields as their replies need. No result is kept here, so a call reads the parts anew.
 */
import type { LessonTeacher, TeacherContact, TeacherInit, TeacherRow, TeacherSeriesRow } from '@/core/protocol/lessons'
import type { Appraisals } from '../appraisals/appraisals'
import { wholeAddress } from '../core/addresses'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Audience } from '../lessons/audience'
import type { Teacher } from '../lessons/course'
import type { Asker, LessonView } from '../lessons/lesson-view'
import type { Lessons } from '../lessons/lessons'
import type { Collections } from '../records/collections'
import { escapeHtml } from '../wire/html'
import type { Applications } from './applications'

interface Parts {
  applications: Applications
  appraisals: Appraisals
  audience: Audience
  collections: Collections
  lessons: Lessons
  lessonView: LessonView
}

/** As long a course is news. */
const newFor = 30 * 86_400

/** Teachers as learners see them. */
export class TeacherView {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  row(teacher: Teacher, asker: Asker): TeacherRow {
    const { lessons, lessonView } = this.parts
    // Takes the first course as the newest, so the flag below depends on ofTeacher listing the
    // latest one first. Without courses this is undefined and the flag is 0.
    const [newest] = lessons.ofTeacher(teacher.id)
    const { total: lessonCount, ...figures } = this.figures(teacher)
    return {
      ...lessonView.teacherCard(teacher, asker), ...figures, lessonCount,
      newlesson: newest && newest.at > seconds(this.core.clock) - newFor ? 1 : 0, iscollect: this.isCollected(teacher, asker),
    }
  }

  /** On his own page. */
  page(teacher: Teacher, asker: Asker): TeacherInit {
    const { appraisals, lessons, lessonView } = this.parts
    // The id is taken out so that the spread below doesn't send it.
    const { id: _id, ...card } = lessonView.teacherCard(teacher, asker)
    const { total: lesson_total, ...figures } = this.figures(teacher)
    // The check for a uid above 0 keeps an asker with uid 0 from matching a teacher whose uid is
    // 0.
    return {
      ...card, ...figures, lesson_total, evaluate_total: appraisals.tally('lesson', ...lessons.ofTeacher(teacher.id).map(({ id }) => id)).total,
      isCollect: this.isCollected(teacher, asker), teacherself: asker.uid > 0 && teacher.uid === asker.uid ? 1 : 0,
    }
  }

  /** Beside a course. */
  ofLesson(teacher: Teacher, asker: Asker): LessonTeacher {
    return { ...this.parts.lessonView.teacherCard(teacher, asker), ...this.figures(teacher) }
  }

  /** How learners reach him, as far as he has told. */
  contact({ uid = 0 }: Teacher, { address }: Asker): TeacherContact {
    // A teacher without a uid is looked up as 0; where no application is found, the contacts are
    // empty strings.
    const { code, qq, qqgroup } = this.parts.applications.get(uid) ?? { code: '', qq: '', qqgroup: '' }
    return { weixin_qrcode: wholeAddress(code, address), qq, qqhref: '', qqgroup, qqgroupLink: '' }
  }

  /** Those of his courses that belong together, and the others. */
  groups(teacher: number, asker: Asker): { series: TeacherSeriesRow[]; others: ReturnType<LessonView['row']>[] } {
    const { lessons, lessonView } = this.parts
    const rows = lessons.ofTeacher(teacher).map((lesson) => lessonView.row(lesson, asker))
    // Series ids 3, 0, 3, 5 become 3 and 5: the Set drops repeats in order of first appearance,
    // and 0 marks a course outside a series.
    const series = [...new Set(rows.map(({ seriesid }) => seriesid))].filter((id) => id > 0).map((id): TeacherSeriesRow => {
      const { name, short_name, cover, total, bought_count: bought, score, evaluate_total, bundle } = lessonView.series(lessons.needSeries(id), asker)
      const { enabled, price, marketprice } = bundle
      // filter makes a new array, so sorting it leaves the order of rows as it was for the others.
      const own = rows.filter(({ seriesid }) => seriesid === id).sort((a, b) => a.series_order - b.series_order)
      return { id, name, short_name, cover, total, bought, score, evaluate_total, bundle: { enabled, price, marketprice }, lessons: own }
    })
    return { series, others: rows.filter(({ seriesid }) => seriesid === 0) }
  }

  /**
   * Each line of about is escaped before it is wrapped, so tags typed by the teacher show as text.
   */
  private figures({ id, about }: Teacher): Omit<LessonTeacher, 'id' | 'teacher' | 'appellation' | 'teacherphoto'> {
    const { appraisals, audience, lessons } = this.parts
    const own = lessons.ofTeacher(id).map((lesson) => lesson.id)
    // With total at 0 both ratings are sent as empty strings rather than zeros. Otherwise good is
    // a share, so 0.875 becomes 88%.
    const { total, good, mean } = appraisals.tally('lesson', ...own)
    return {
      teacherdes: about.split('\n').map((paragraph) => `<p>${escapeHtml(paragraph)}</p>`).join(''),
      score5: total ? mean.toFixed(1) : '', rate: total ? `${Math.round(100 * good)}%` : '', total: own.length, student_num: audience.size('student', id),
    }
  }

  private isCollected({ id }: Teacher, { uid }: Asker): 0 | 1 {
    return this.parts.collections.has(uid, 'teacher', String(id)) ? 1 : 0
  }
}
