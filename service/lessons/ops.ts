/*
 * Answers the app's calls about courses, progress and owned lessons, and carries out gifts of
 * them. Handlers read their input through readId, whole or page and then ask the services taken
 * apart at the top; the larger answers are built by the helper functions. The need methods of
 * lessons throw a refusal for an unknown id, so the code after them goes on without a check.
 * Progress runs through learning: lesson/getSection opens a section, record/record moves the place
 * in it, record/realPlay reports time studied, and the init and history calls read the results
 * back.
 */
import { errnoNoRight, errnoPermanentOnly } from '@/core/protocol/errno'
import type { LessonInit, WatchedSection } from '@/core/protocol/lessons'
import { drawnPictures } from '../common/drawn-pictures'
import { wholeAddress } from '../core/addresses'
import { dayStart, minuteText, seconds } from '../core/clock'
import { refuse } from '../core/refusal'
import type { Operations, Service } from '../service'
import { page, uid as readId, whole } from '../wire/input'
import { apiOps, type Call } from '../wire/registry'
import { lessonPicture } from './drawing/lesson-picture'
import type { Progress } from './learning'
import { addressOf, clockText } from './lesson-view'

const psize = 20
/** Of the history. */
const daysAtOnce = 7
/**
 * In seconds, the unit that dayLabel divides by.
 */
const day = 86_400
/**
 * An until of 0 means no end, which the learner's list shows as "0". Both kinds of gift below pass
 * this same object.
 */
const forNothing = { until: 0, orderid: '' }

export function lessonOperations(service: Service): Operations {
  const { accounts, appraisals, clock, collections, comments, learning, lessons, lessonView, myLessonView, orders, possessions, teacherView } = service

  function lastPlace(uid: number, id: number): Pick<LessonInit, 'record'> {
    const last = learning.last(uid, id)
    // Spread into the answer of detail, the empty object leaves the record key out altogether.
    if (!last) return {}
    const { title, chapter } = lessons.needSection(id, last.section)
    const ptitle = lessons.need(id).chapters.find((one) => one.id === chapter)?.title ?? ''
    return { record: { sectionid: last.section, playtime: last.seconds, title, ptitle } }
  }

  // A rating is open only at an isbuy of exactly 1, to someone who isn't the teacher and hasn't
  // rated yet. candownload is sent for any isbuy above 0, and is absent otherwise.
  function detail(id: number, call: Call): LessonInit {
    const lesson = lessons.need(id)
    const teacher = lessons.needTeacher(lesson.teacher)
    const { isbuy, forEver } = possessions.access(call.uid, lesson)
    // A uid of 0 must never pass for the teacher.
    const isTeacher = call.uid > 0 && teacher.uid === call.uid
    const all = lessons.seriesOf(id).map(({ series }) => lessonView.series(series, call, id))
    // seriesOf sorts by kind and then by id, so with several of kind 1 the lowest id is shown;
    // those of kind 2 all go into bundles.
    const series = all.find(({ kind }) => kind === 1)
    return {
      isbuy, canEvaluate: isbuy === 1 && !isTeacher && !appraisals.hasRated(call.uid, 'lesson', id) ? 1 : 0,
      isCollect: collections.has(call.uid, 'lesson', String(id)) ? 1 : 0, isTeacher: isTeacher ? 1 : 0,
      section_count: lessons.countSections(id), evaluate_total: appraisals.tally('lesson', id).total, commentsTotal: comments.count('lesson', id), notice: lesson.notice,
      ...(isbuy > 0 && { candownload: forEver ? 1 : 0 }), ...lastPlace(call.uid, id),
      lesson: { ...lessonView.about(lesson, call), ...teacherView.contact(teacher, call) }, teacher: teacherView.ofLesson(teacher, call), ...(series && { series }), bundles: all.filter(({ kind }) => kind === 2),
    }
  }

  // The id in the row is that of the section; the course goes into lessonid.
  function historyRow({ lesson, section, at: addtime, seconds: playtime }: Progress, address: string): WatchedSection {
    const { title } = lessons.needSection(lesson, section)
    const { bookname, images } = lessons.need(lesson)
    return { lessonid: lesson, id: section, addtime, playtime, title, bookname, images: wholeAddress(images, address) }
  }

  return {
    api: apiOps({
      'lesson/init': { who: 'any', run: (call, { id }) => detail(readId(id), call) },
      /** All of it stands on the first page. */
      'lesson/getCatalogList': {
        who: 'any',
        // A later page is answered before the course is looked up, so even an unknown id gets an
        // empty list there and no refusal.
        run: (call, body) => (whole(body.page, { or: 1 }) > 1 ? [] : lessonView.chapters(lessons.need(readId(body.id)), call)),
      },
      'lesson/getSection': {
        who: 'any',
        run({ uid, address }, body) {
          const lesson = lessons.need(readId(body.id))
          // Looked up together with the course, so a section of another course is refused before
          // any right is tested.
          const section = lessons.needSection(lesson.id, readId(body.sectionid))
          if (!possessions.mayWatch(uid, section)) throw refuse('购买课程后可观看', errnoNoRight)
          const isDownload = body.scene === 'download'
          // Watching may rest on a right that ends, but a download also needs one for ever. Both
          // refusals come before learning is touched, so a refused call records nothing.
          if (isDownload && !possessions.access(uid, lesson).forEver) throw refuse('离线缓存是永久会员专属权益，当前会员可在线观看', errnoPermanentOnly)
          const { id, length, type: sectiontype, content } = section
          if (isDownload) learning.begin(uid)
          // Only a signed-in viewer who isn't downloading opens the section and gets a place to
          // resume at; everyone else starts at 0.
          const playtime = uid && !isDownload ? learning.open(uid, section) : 0
          return { id, videourl: addressOf(section, address), playtime, videotime: length > 0 ? clockText(length) : '', sectiontype, content }
        },
      },
      'lesson/isBuy': { who: 'any', run: ({ uid }, { id }) => ({ isBuy: possessions.access(uid, lessons.need(readId(id))).isbuy }) },
      'record/record': {
        who: 'user',
        run({ uid }, { lessonid, sectionid, currentTime }) {
          const section = lessons.needSection(readId(lessonid), readId(sectionid))
          // Without the right to watch, the place is dropped silently and the answer is still
          // null; a section that doesn't belong to the course is refused above.
          if (possessions.mayWatch(uid, section)) learning.moveTo(uid, section, whole(currentTime, { min: 0 }))
          return null
        },
      },
      'record/realPlay': {
        who: 'user',
        run({ uid }, { realPlayTime }) {
          learning.study(uid, whole(realPlayTime, { min: 0 }))
          return null
        },
      },
      'series/detail': { who: 'any', run: (call, { id }) => lessonView.series(lessons.needSeries(readId(id)), call) },
      'mylesson/init': {
        who: 'user',
        run({ uid }) {
          const last = learning.last(uid)
          const section = last && lessons.needSection(last.lesson, last.section)
          // The record is left out for someone who has learned nothing yet. studytime is in whole
          // minutes, rounded down: 119 seconds give 1.
          return {
            ...(last && section && {
              record: {
                lessonid: last.lesson, sectionid: last.section, lessontitle: lessons.need(last.lesson).bookname, sectiontitle: section.title, playtime: last.seconds,
              },
            }),
            studytime: Math.floor(learning.studiedToday(uid) / 60), buy_nums: possessions.lessonsOf(uid).length,
          }
        },
      },
      'mylesson/newLesson': {
        who: 'user',
        // A missing teacher is passed on as 0. The rows mix courses and series, as each possession
        // becomes one row.
        run: (call, body) => possessions.page(call.uid, { ...page(body, psize), teacher: whole(body.teacher, { or: 0 }) }).map((one) => myLessonView.row(one, call)),
      },
      'mylesson/relateLesson': {
        who: 'user',
        // No possession is handed over, so validity is "0", the gift fields are empty, and addtime
        // is the time of last learning.
        run: (call, body) => learning.lessonsOf(call.uid, page(body, psize)).map((lesson) => myLessonView.lessonRow(lesson, call)),
      },
      /** Whom a course could be given to. */
      'mylesson/member': {
        who: 'user',
        run({ uid: asker, address }, { giftUid }) {
          const friend = accounts.find(readId(giftUid))
          // An unknown number, the asker's own and a closed account all give the same empty list,
          // not a refusal.
          if (!friend || friend.uid === asker || friend.closed_at) return []
          const { uid, nickname, avatar } = friend
          return [{ uid, nickname, avatar: wholeAddress(avatar, address) }]
        },
      },
      'history/getHistory': {
        who: 'user',
        // A page counts days, not sections: up to 7 days, each with what was learned on it.
        run: ({ uid, address }, body) => learning.days(uid, page(body, daysAtOnce)).map((start) => (
          { days: dayLabel(start, seconds(clock)), day: learning.ofDay(uid, start).map((progress) => historyRow(progress, address)) }
        )),
      },
      'common/order_teacher': {
        who: 'user',
        run({ uid }) {
          const teachers = possessions.lessonsOf(uid).map(({ teacher }) => teacher)
          // The Set keeps the order of first appearance: teachers 7, 9, 7 give 7 with a count of
          // 2, then 9 with 1.
          return [...new Set(teachers)].map((teacherid) => (
            { teacher_name: lessons.needTeacher(teacherid).name, teacherid, count: teachers.filter((one) => one === teacherid).length }
          ))
        },
      },
    }),
    web: { '/media/gen/': drawnPictures(lessonPicture) },
    gifts: {
      /** By their numbers: a course, a series, or the membership that opens a course; for ever. */
      lesson: (uid, value) => possessions.give(uid, 'lesson', lessons.need(readId(value)).id, forNothing),
      series: (uid, value) => possessions.give(uid, 'series', lessons.needSeries(readId(value)).id, forNothing),
      courseMembership(uid, value) {
        // Each level that the course lists is extended; a course with an empty list leaves the
        // memberships as they are.
        for (const level of lessons.need(readId(value)).levels) orders.extend(uid, level, -1)
      },
    },
  }
}

function dayLabel(start: number, now: number): string {
  // Both ends must be starts of days, or the quotient isn't whole and neither word matches. A
  // start 86,400 seconds before today's gives 1, yesterday; 172,800 gives 2 and so the date.
  const back = (dayStart(now) - start) / day
  return back === 0 ? '今天' : back === 1 ? '昨天' : minuteText(start).slice(0, 10)
}
