/*
 * Answers the requests of the learn tab, the course search and the choice of interests. The
 * handlers take their courses from `lessonSearch`, and `lessonView` turns them into rows for the
 * one who asks. The lists shown a few at a time need no memory of earlier calls: `startingAt`
 * turns a list round by a page or day number that comes with the request, so the same number gives
 * the same place as long as the list is unchanged. Picture addresses are made whole for the call's
 * address before they go out.
 */
import { lessonLink } from '@/core/protocol/app-link'
import type { LearnTabData, LessonRow } from '@/core/protocol/lessons'
import { wholeAddress } from '../core/addresses'
import { dayStart, seconds } from '../core/clock'
import type { Operations, Service } from '../service'
import { oneOf, page, text, uid as readId, whole } from '../wire/input'
import { apiOps } from '../wire/registry'
import { categories, difficulties } from './categories'
import type { Lesson } from './course'
import { isLessonOrder, orderNames } from './lesson-search'
import type { Asker } from './lesson-view'
import { pictures } from './pictures'

/** The lists above which the learn tab shows a few courses at a time. */
const tags = [
  { title: '新课推荐', type: 'new' }, { title: '热门课程', type: 'hot' }, { title: '免费课程', type: 'free' }, { title: '为你推荐', type: 'user' },
] as const
type Tag = (typeof tags)[number]['type']

const tagSize = 3
const mostOfTag = 30
const bannerSize = 3
const sectionSize = 4
/** The app shows the others only below so many. */
const daySize = 4
const mostOfDay = 20
/**
 * With the entry for all categories the tab has at most ten signs.
 */
const mostCategories = 9
const longestWords = 40
const day = 86_400

export function learnOperations({ clock, interests, learning, lessons, lessonSearch, lessonView, myLessonView, welcomeCoupon }: Service): Operations {
  const rowsOf = (found: readonly Lesson[], asker: Asker): LessonRow[] => found.map((lesson) => lessonView.row(lesson, asker))

  function tagged(uid: number, tag: Tag): Lesson[] {
    // The offset stays 0 because the list is cut later, after `startingAt`, which lets the pages
    // run past the end and begin again.
    const part = { limit: mostOfTag, offset: 0 }
    if (tag === 'user') return lessonSearch.pageFor(uid, interests.of(uid), part)
    return lessonSearch.page({ free: tag === 'free' }, tag === 'new' ? 'new' : tag === 'hot' ? 'person' : 'all', part)
  }

  /** Those that the list above hasn't got come first; it lends what is missing. */
  function praisedBeside(above: readonly Lesson[]): Lesson[] {
    const shown = new Set(above.map(({ id }) => id))
    // The shown courses may all be among the best, so their number is asked for on top of the four
    // needed. With four above and six courses in all, the two others lead and two of the four fill
    // up the row.
    const best = lessonSearch.page({}, 'good', { limit: shown.size + sectionSize, offset: 0 })
    return [...best.filter(({ id }) => !shown.has(id)), ...best.filter(({ id }) => shown.has(id))].slice(0, sectionSize)
  }

  /** Every day others come first. */
  function ofDay(number: number): Lesson[] {
    const all = lessonSearch.page({}, 'new', { limit: mostOfDay, offset: 0 })
    // With eight courses day 100 starts at 400 % 8 = 0 and day 101 at 4, so the two halves take
    // turns.
    return startingAt(all, number * daySize)
  }

  // Gives an object to spread: without a last lesson, or a section to go on with, the key `record`
  // is left out altogether.
  function lastStudied(uid: number): Pick<LearnTabData, 'record'> {
    const id = learning.last(uid)?.lesson
    const section = id && myLessonView.studying(uid, id)
    if (!section) return {}
    return { record: { lessontitle: lessons.need(id).bookname, sectiontitle: section.title, appLink: { params: { id, sid: section.id } } } }
  }

  return {
    api: apiOps({
      'index/init': {
        who: 'any',
        run(call) {
          const { uid, address } = call
          // Fetched before the answer is put together, as the row of praised courses has to know
          // what stands above it.
          const popular = lessonSearch.page({}, 'person', { limit: sectionSize, offset: 0 })
          // The number of the day goes out as `recid`; given back to `index/more_lesson`, it turns
          // the list the same way even after midnight.
          const today = Math.floor(dayStart(seconds(clock)) / day)
          return {
            // The newest lead the list below.
            bannerList: lessonSearch.page({}, 'person', { limit: bannerSize, offset: 0 }).map(({ id }) => (
              { img: wholeAddress(pictures.banner(id), address), extra: lessonLink(id) }
            )),
            categoryList: [
              ...categories.flatMap(({ second }) => second).slice(0, mostCategories).map(({ id, name }) => (
                { id, name, ico: wholeAddress(pictures.category(id), address) }
              )),
              { id: 0, name: '全部分类', ico: wholeAddress(pictures.category(0), address), isall: 1 },
            ],
            category: [...tags],
            recommendList: [{ title: '人气课程', list: rowsOf(popular, call) }, { title: '好评课程', list: rowsOf(praisedBeside(popular), call) }],
            teacherList: lessons.teacherPage().map((teacher) => lessonView.teacherCard(teacher, call)),
            lessonList: [{ rec_name: '精选课程', recid: today, lesson: rowsOf(ofDay(today).slice(0, daySize), call) }],
            ...lastStudied(uid),
            ...(welcomeCoupon.offer(uid) && {
              regGive: { img: wholeAddress('/static/pay/welcome-coupon.png', address), windowtype: 0, link: 'do=getcoupon&op=regGive', windowname: '新人礼券' },
            }),
          }
        },
      },
      /** A few at a time, round and round. */
      'index/getBiaoqianLesson': {
        who: 'any',
        run(call, body) {
          const tag = oneOf(body.type, tags.map(({ type }) => type))
          const number = whole(body.page, { min: 1, max: 1_000_000, or: 1 })
          // Pages count from 1. Of eight courses, page 3 starts at place 6 and gives places 6, 7
          // and 0.
          const few = startingAt(tagged(call.uid, tag), (number - 1) * tagSize).slice(0, tagSize)
          return { list: rowsOf(few, call), page: number + 1 }
        },
      },
      /** The others of that day. */
      'index/more_lesson': { who: 'any', run: (call, { recid }) => rowsOf(ofDay(readId(recid)).slice(daySize), call) },
      'search/init': {
        who: 'any',
        // In the second level the first entry has the id of the category itself and stands for all
        // its families; its name drops the first two characters, so 象棋开局 becomes 全部开局.
        run: ({ address }) => ({
          multi: orderNames.map((order) => ({ ...order })),
          keywordList: categories.flatMap(({ second }) => second.slice(0, 2)).map(({ name: value }) => ({ value })),
          categoryList: [
            { id: 0, name: '全部类型', isAll: 1 as const },
            ...categories.map(({ id, name, second }) => ({
              id, name, second: [
                { id, name: `全部${name.slice(2)}`, isAll: 1 as const, ico: wholeAddress(pictures.category(0), address) },
                ...second.map((family) => ({ ...family, ico: wholeAddress(pictures.category(family.id), address) })),
              ],
            })),
          ],
          category3: {
            diffcult: [{ diff: 0, name: '全部' }, ...difficulties],
            teacher: [{ id: 0, teacher: '全部' }, ...lessons.teacherPage().map(({ id, name }) => ({ id, teacher: name }))],
          },
        }),
      },
      'search/getLesson': {
        who: 'any',
        run(call, body) {
          const keyword = text(body.keyword, longestWords).trim()
          const filter = { keyword, category: whole(body.cat, { or: 0 }), difficulty: whole(body.diff, { or: 0 }), teachers: idsOf(body.teacher) }
          // An unknown order falls back to `all`.
          return lessonSearch.page(filter, isLessonOrder(body.sort) ? body.sort : 'all', page(body, 20)).map((lesson) => {
            // The row gets `found` only when a section answers to the keyword.
            const section = lessonSearch.sectionNamed(keyword, lesson)
            return { ...lessonView.row(lesson, call), ...(section && { found: { cid: section.chapter, id: section.id, title: section.title } }) }
          })
        },
      },
      'chooselesson/init': {
        who: 'user',
        run({ uid, address }) {
          const { cat, teac, diff } = interests.of(uid)
          // Levels come without a picture, so `ico` is made whole only where there is one.
          const category = interests.groups(uid).map(({ item, list }) => ({ item, list: list.map((one) => ({ ...one, ...(one.ico && { ico: wholeAddress(one.ico, address) }) })) }))
          return { category, num1: cat.length + teac.length, num2: diff.length }
        },
      },
      'chooselesson/choose': {
        who: 'user',
        run({ uid }, { cat, teac, diff }) {
          interests.choose(uid, { cat: idsOf(cat), teac: idsOf(teac), diff: idsOf(diff) })
          return null
        },
      },
    }),
  }
}

/** The first follow the last. */
function startingAt<Item>(all: readonly Item[], place: number): Item[] {
  // An empty list has no place to start at, and a remainder by 0 would be NaN. Place 9 of eight is
  // place 1.
  const start = all.length ? place % all.length : 0
  return [...all.slice(start), ...all.slice(0, start)]
}

/** "3,7" */
function idsOf(value: unknown): number[] {
  // Empty pieces go before `readId` sees them, and repeats go after: "3,,7,3" gives 3 and 7. In a
  // choice of interests a repeat would otherwise count towards the limit of six.
  return [...new Set(text(value, 200).split(',').filter(Boolean).map(readId))]
}
