/*
 * Runs the operations of courses against a whole service, by the names under which the app calls
 * them. `open` builds a small world with two courses and one series on a clock that moves only
 * when told, and `ask` sends a call as a given uid. Most tests change something through the
 * service or an operation and then read the answers of other operations, so they cover how these
 * work together. Two tests use the seeded courses instead, because they need more than two.
 */
import { expect, it, onTestFinished } from 'vitest'
import { ManualClock } from '@/core/clock'
import { errnoListEnd, errnoNoRight, errnoPermanentOnly, errnoTeacherLessonsEnd, errnoTeacherListEnd } from '@/core/protocol/errno'
import type { ChapterRow, LearnTabData, LessonInit, LessonRow, MyLessonsInit, MySeriesRow, SectionContent, SeriesRow, WatchedDay } from '@/core/protocol/lessons'
import { originOfRoom } from '@/core/protocol/records'
import { startBoardFen } from '@/rules/fen'
import { startFen } from '@/rules/position'
import { collectionOperations } from '../records/collection-ops'
import { recordOperations } from '../records/ops'
import type { Operations, Service } from '../service'
import { openInside } from '../testing/inside'
import type { Section } from './course'
import { sectionRecord } from './courses/section-line'
import { learnOperations } from './learn-ops'
import { lessonOperations } from './ops'
import { positionOperations } from './position-ops'
import { teacherOperations } from '../teachers/teacher-ops'

const minute = 60_000
const day = 24 * 60 * minute
const vip = 7
/**
 * Ids: two courses, then the three sections of the paid one.
 */
const [paid, free, trial, film, text] = [1, 2, 11, 12, 13]
/**
 * A bracket holds what could be played instead of the move before it. Black's cannon move
 * therefore occurs only in the variation, which the test of positions relies on.
 */
const line = '炮二平五 {a} 马8进7 (炮8平5 {b} 马二进三) 马二进三'

/**
 * Joins the operations of all these modules into one set, as `openInside` takes it.
 */
function operations(service: Service): Operations {
  const all = [lessonOperations, learnOperations, teacherOperations, positionOperations, collectionOperations, recordOperations].map((one) => one(service))
  return { api: Object.assign({}, ...all.map(({ api }) => api)), socket: Object.assign({}, ...all.map(({ socket }) => socket)) }
}

/** A paid course with a trial, a film and a text, a free one, and a series of both. */
function open() {
  const clock = new ManualClock()
  // Without the seed the two courses below are the only ones, so the tests can compare whole
  // lists.
  const { service, registry, close } = openInside(operations, { clock, settings: { seed: 'none' } })
  onTestFinished(close)
  const { accounts, lessons, lessonRecords } = service
  // With an account behind him the teacher counts as the seller of his courses, and may watch them
  // without buying.
  const teacher = accounts.create().uid
  lessons.putTeacher({ id: 3, uid: teacher, name: '顾老师', title: '', photo: '', about: '<b>' })
  const facts = {
    teacher: 3, at: 0, images: '', marketprice: 0, categories: [101], difficulty: 1, strength: '', descript: '', notice: '', integral: 0,
    chapters: [{ id: 1, title: '第一章' }],
  }
  // `place` is the id, so the order is trial, film, text. A film lasts 100 seconds, which makes
  // seconds and percent the same number in the tests.
  const section = (id: number, type: 1 | 2, isFree: 0 | 1 = 0): Section => (
    { id, lesson: paid, place: id, chapter: 1, at: 0, title: `第${id}节`, type, isFree, length: type === 1 ? 100 : 0, size: 1, file: type === 1 ? `/media/up/${id}.mp4` : '', content: '' }
  )
  const sections = [section(trial, 1, 1), section(film, 1), section(text, 2)]
  // The default plan sets the price that is shown, 99.
  const plans = [{ id: 1, price: 99, days: 365, isDefault: true }, { id: 2, price: 199, days: -1, isDefault: false }]
  // The task stands in the trial, with black to move from the starting position.
  lessons.add({ ...facts, id: paid, bookname: '中炮', levels: [vip], plans }, sections, [{ id: 90, lesson: paid, section: trial, place: 1, title: '', fen: `${startBoardFen} b` }])
  lessons.add({ ...facts, id: free, bookname: '杀法', levels: [], plans: [] }, [{ ...section(21, 1), lesson: free }], [])
  lessons.addSeries({ id: 5, kind: 1, teacher: 3, name: '全套', short: '', cover: '', descript: '', bundle: { price: 80, days: -1 } }, [paid, free])
  // Only the film gets a line, so whatever is found by position leads to it.
  lessonRecords.add(sections[1]!, sectionRecord({ id: film, title: '', kind: 'video', verdict: '均势', line }))
  // The body is copied, so that an operation can't change the object a test passed in.
  const ask = async <Answer>(uid: number, name: string, body: object = {}) =>
    (await registry.answer(name, { uid, login: null, address: 'http://x' }, { ...body })) as { errno: number; data: Answer }
  return { ...service, ask, clock, teacher, person: () => accounts.create().uid }
}

it('tells the address of a film, and shows its record, only to whoever may watch it', async () => {
  // Five ways to stand to the paid course: bought for good, bought until tomorrow, open through a
  // membership, got as part of a series that was a gift, and nothing at all.
  const { ask, clock, orders, person, possessions, teacher } = open()
  const [owner, tenant, member, heir, stranger] = Array.from({ length: 5 }, person) as [number, number, number, number, number]
  // The clock counts in milliseconds and possessions in seconds.
  const end = clock.now() / 1000 + 86_400
  // An `until` of 0 has no end.
  possessions.give(owner, 'lesson', paid, { until: 0, orderid: '' })
  possessions.give(tenant, 'lesson', paid, { until: end, orderid: '' })
  possessions.give(heir, 'series', 5, { until: 0, orderid: '', gift_uid: owner })
  orders.extend(member, vip, 30)

  async function seen(uid: number) {
    const { data: [chapter] } = await ask<ChapterRow[]>(uid, 'lesson/getCatalogList', { id: paid, page: 1, isAll: 1 })
    const rows = chapter!.section
    // Whoever isn't shown the record asks for number 1 all the same: a hidden id must not be the
    // only protection.
    const record = rows.find(({ id }) => id === film)!.qpzj[0] ?? 1
    const { data: { isbuy, candownload } } = await ask<LessonInit>(uid, 'lesson/init', { id: paid })
    // The text has no file and so doesn't appear among the addresses. Uid 0 doesn't ask for the
    // record; its answer is set to false.
    return {
      isbuy, candownload, addresses: rows.flatMap(({ id, videourl }) => (videourl ? id : [])),
      play: (await ask(uid, 'lesson/getSection', { id: paid, sectionid: film })).errno,
      download: (await ask(uid, 'lesson/getSection', { id: paid, sectionid: film, scene: 'download' })).errno,
      record: uid ? (await ask(uid, 'ws.wsHandler.getChess', { chessid: record })).errno === 0 : false,
    }
  }
  const all = { addresses: [trial, film], play: 0, record: true }
  const kept = { ...all, isbuy: 1, candownload: 1, download: 0 }
  // The trial is free by itself, so its address is there for everybody.
  const none = { isbuy: 0, addresses: [trial], play: errnoNoRight, download: errnoNoRight, record: false }
  expect(await seen(0)).toEqual(none)
  expect(await seen(stranger)).toEqual(none)
  for (const uid of [owner, heir, teacher]) expect(await seen(uid)).toEqual(kept)
  // He may play it like an owner, but a download would outlast his time.
  expect(await seen(tenant)).toEqual({ ...kept, candownload: 0, download: errnoPermanentOnly })
  // An `isbuy` of 2 means open through the membership, not bought.
  expect(await seen(member)).toEqual({ ...all, isbuy: 2, candownload: 0, download: errnoPermanentOnly })

  // Past the tenant's one day and the member's 30.
  await clock.advance(31 * day)
  for (const uid of [tenant, member]) expect(await seen(uid)).toEqual(none)
  // The sections of a free course open even without an account.
  expect((await ask<SectionContent>(0, 'lesson/getSection', { id: free, sectionid: 21 })).data.videourl).toBe('http://x/media/up/21.mp4')
})

it('knows where somebody stopped and how long he studied, and counts him once', async () => {
  const { ask, clock, person, possessions } = open()
  const uid = person()
  possessions.give(uid, 'lesson', paid, { until: 0, orderid: '' })
  const play = async (sectionid: number) => (await ask<SectionContent>(uid, 'lesson/getSection', { id: paid, sectionid })).data.playtime
  const stopAt = (currentTime: number) => ask(uid, 'record/record', { lessonid: paid, sectionid: film, currentTime })
  const section = async (id: number) =>
    (await ask<ChapterRow[]>(uid, 'lesson/getCatalogList', { id: paid })).data[0]!.section.find((one) => one.id === id)

  // He hasn't opened anything yet, so there is no day to count from and these 5000 seconds are
  // dropped.
  await ask(uid, 'record/realPlay', { realPlayTime: 5000 })
  // Opening the film begins his day, and from here study time counts.
  expect(await play(film)).toBe(0)
  await clock.advance(5 * minute)
  await stopAt(40)
  // Going back moves the place where he stopped to 10, but the ratio keeps its farthest point, 40.
  await stopAt(10)
  // Only 300 seconds have passed since the day began, so 300 of the 5000 count: the 5 minutes
  // expected below.
  await ask(uid, 'record/realPlay', { realPlayTime: 5000 })
  // Opening twice shows that opening itself doesn't lose the place.
  expect([await play(film), await play(film)]).toEqual([10, 10])
  // He has opened the film three times by now and is still one learner.
  expect(await section(film)).toMatchObject({ learnsum: 1, user_learn_ratio: 40 })
  expect((await ask<LessonRow[]>(uid, 'search/getLesson', { page: 1, keyword: '第12节' })).data).toMatchObject([{ virtual_buynum: 1 }])
  expect((await ask(uid, 'teacher/init', { id: 3 })).data).toMatchObject({ student_num: 1 })
  // Two seconds before the end of 100 is close enough to count as learned.
  await stopAt(98)
  expect(await section(film)).toMatchObject({ user_learn_ratio: 100 })
  // With the film learned, the link leads on to the next section, the text.
  expect((await ask<LearnTabData>(uid, 'index/init')).data.record?.appLink.params).toEqual({ id: paid, sid: text })

  // One second, so that the text is later than the film by its time as well.
  await clock.advance(1000)
  await play(text)
  // A text has no length to measure; opening it is enough.
  expect(await section(text)).toMatchObject({ user_learn_ratio: 100 })
  expect((await ask<MyLessonsInit>(uid, 'mylesson/init')).data).toMatchObject({ studytime: 5, buy_nums: 1, record: { lessonid: paid, sectionid: text } })
  await clock.advance(day)
  await play(trial)
  const days = (await ask<WatchedDay[]>(uid, 'history/getHistory', { page: 1 })).data
  // Each section stands on the day of his last visit, the latest first. Opening the text left the
  // film's 98 seconds alone.
  expect(days.map((one) => [one.days, one.day.map(({ id, playtime }) => [id, playtime])])).toEqual([['今天', [[trial, 0]]], ['昨天', [[text, 0], [film, 98]]]])
})

it('tells learners of a course how its teacher can be asked', async () => {
  const { applications, ask, person, teacher } = open()
  // A new account for each call, so nothing he owns or did before plays a part.
  const contact = async () => (await ask<LessonInit>(person(), 'lesson/init', { id: paid })).data.lesson
  expect(await contact()).toMatchObject({ weixin_qrcode: '', qq: '', qqgroup: '' })
  applications.put({ uid: teacher, status: 1, at: 0, name: '', about: '', photo: '', code: '/media/up/code.png', qq: '12345', qqgroup: '' })
  // The picture gets its whole address, and a field left empty stays empty.
  expect(await contact()).toMatchObject({ weixin_qrcode: 'http://x/media/up/code.png', qq: '12345', qqgroup: '' })
})

it('takes what somebody has off the price of a series, and lists a series as one', async () => {
  const { ask, person, possessions } = open()
  const uid = person()
  possessions.give(uid, 'lesson', paid, { until: 0, orderid: '' })
  // The course he has is the only one with a price, and having it brings the 80 of the bundle down
  // to 0.
  expect((await ask<SeriesRow>(uid, 'series/detail', { id: 5 })).data).toMatchObject({ bought_count: 1, bundle: { full_price: 80, price: 0, deduction: 80 } })
  // Without it nothing is taken off. The 99 is the default price of the paid course; the free one
  // has no plans and adds nothing.
  expect((await ask<SeriesRow>(0, 'series/detail', { id: 5 })).data.bundle).toMatchObject({ price: 80, marketprice: 99, isbuy: 0 })
  possessions.give(uid, 'series', 5, { until: 0, orderid: '' })
  const { data } = await ask<MySeriesRow[]>(uid, 'mylesson/newLesson', { page: 1, withSeries: 1, teacher: 3 })
  // He now has the paid course twice, by itself and in the series, but it is listed once, inside
  // the series.
  expect(data).toMatchObject([{ type: 'series', seriesid: 5, lessons: [{ lessonid: paid }, { lessonid: free }] }])
  expect((await ask(uid, 'common/order_teacher')).data).toEqual([{ teacher_name: '顾老师', teacherid: 3, count: 2 }])
})

it('finds courses, and ends each list as its readers expect', async () => {
  const { ask, person } = open()
  const uid = person()
  const find = async (body: object) => (await ask<LessonRow[]>(uid, 'search/getLesson', { page: 1, psize: 20, ...body })).data.map(({ id }) => id)
  // Both are found by the teacher's name. Neither has learners, so the id decides the order.
  expect(await find({ keyword: '顾', sort: 'person' })).toEqual([paid, free])
  // Category 100 also finds courses filed under 101, while 102 finds none. Of several teachers one
  // match is enough.
  expect([await find({ keyword: '杀' }), await find({ cat: 100, teacher: '3,9', diff: 1 }), await find({ cat: 102 }), await find({ teacher: '9' })]).toEqual([[free], [paid, free], [], []])
  // By the name of a category, and of a section, which is named.
  const named = async (keyword: string) => (await ask<LessonRow[]>(uid, 'search/getLesson', { page: 1, keyword })).data.map(({ id, found }) => [id, found?.id])
  // `found` names a section only if the section's title brought the course up.
  expect([await named('屏风马'), await named('第12节')]).toEqual([[[paid, undefined], [free, undefined]], [[paid, film]]])

  // This person has nothing and has done nothing, so the lists of his own end on their first page,
  // the common ones on their second. The code of the end differs by list.
  const ends: readonly [name: string, body: object, errno: number][] = [
    ['search/getLesson', { page: 2 }, errnoListEnd], ['mylesson/newLesson', {}, errnoListEnd], ['mylesson/relateLesson', {}, errnoListEnd],
    ['history/getHistory', {}, errnoListEnd], ['teacherlist/getTeachers', { page: 2 }, errnoTeacherListEnd],
    ['teacher/getLessonList', { id: 3, page: 2 }, errnoTeacherLessonsEnd], ['ws.wsHandler.getCollects', { type: 'teacher' }, errnoListEnd],
  ]
  // The name is compared along with the code, so that a failure shows which operation it was.
  for (const [name, body, errno] of ends) expect([name, (await ask(uid, name, body)).errno]).toEqual([name, errno])

  for (const [type, id] of [['lesson', paid], ['teacher', 3]] as const) {
    // The same call adds and removes: 1 says it is now collected, 0 that it no longer is.
    const toggle = async () => (await ask(uid, 'ws.wsHandler.updateCollect', { type, id })).data
    expect(await toggle()).toEqual({ result: 1 })
    expect((await ask(uid, 'ws.wsHandler.getCollects', { type, page: 1 })).data).toMatchObject([{ id }])
    expect(await toggle()).toEqual({ result: 0 })
  }
})

it('offers the courses of a kind a few at a time, and the first ones again beside the last', async () => {
  // With the seeded courses, since two would not fill several batches.
  const { registry, close } = openInside(operations)
  onTestFinished(close)
  const batch = async (page: number) =>
    ((await registry.answer('index/getBiaoqianLesson', { uid: 0, login: null, address: 'http://x' }, { type: 'new', page })) as { data: { list: LessonRow[]; page: number } }).data
  const first = await batch(1)
  // Each answer says which page to ask for next.
  const second = await batch(first.page)
  const third = await batch(second.page)
  const ids = [first, second, third].flatMap(({ list }) => list.map(({ id }) => id))
  // Nine places for eight courses: the last batch is filled up with the very first course.
  expect([ids.length, new Set(ids).size, ids[8]]).toEqual([9, 8, ids[0]])
})

it('praises other courses than the popular ones above them, and the same only where there are no others', async () => {
  const { registry, close } = openInside(operations)
  onTestFinished(close)
  const many = (await registry.answer('index/init', { uid: 0, login: null, address: 'http://x' }, {})) as { data: LearnTabData }
  // Two courses are too few to keep the lists apart, so both lists show the same ones.
  const few = await open().ask<LearnTabData>(0, 'index/init')
  const ids = ({ data }: { data: LearnTabData }) => data.recommendList.map(({ list }) => list.map(({ id }) => id))
  // Eight different ids over all lists of the seeded service.
  expect([new Set(ids(many).flat()).size, ids(few)]).toEqual([8, [[paid, free], [paid, free]]])
})

it('leads from a position, an opening and a finished game to the sections that show it, variations too', async () => {
  const { ask, lessons, person, records } = open()
  const uid = person()
  const tree = (body: object) => ask(uid, 'tree.treeHandler.getQpzj', { type: 'all', infoUid: 0, ...body })
  // The position after both cannons have come to the middle, which only the bracket in `line`
  // reaches.
  const variation = 'rnbakabnr/9/1c2c4/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w - - 0 0'
  expect((await tree({ op: 'getLessonsByFen', lid: 0, fen: variation })).data).toMatchObject([{ id: paid, cid: 1, nums: 1 }])
  // Within one course the answer is its sections instead of courses.
  expect((await tree({ type: 'l', infoUid: paid, op: 'getSectionsBylid', fen: variation })).data).toEqual([{ id: film, title: '第12节' }])
  expect((await tree({ op: 'getMoves', fen: startFen })).data).toMatchObject([{ move: 'h2e2', nums: 1, kj: '中炮局' }])

  // Whoever plays it on the other side of the board finds it, too.
  const image = 'rnbakabnr/9/4c2c1/p1p1p1p1p/9/9/P1P1P1P1P/4C2C1/9/RNBAKABNR w - - 0 0'
  expect((await tree({ op: 'getLessonsByFen', lid: 0, fen: image })).data).toMatchObject([{ id: paid }])
  // The line's knight move h0g2 comes back mirrored, to fit the board that was asked about.
  expect((await tree({ op: 'getMoves', fen: image })).data).toMatchObject([{ move: 'b0c2', nums: 1 }])

  // Two rooks and the king, left and right exchanged against the position asked for below, so
  // finding it also proves that tasks are searched by their mirror image.
  const exercise = { lesson: paid, section: film, place: 9, title: '', fen: '4k4/9/9/9/9/9/9/9/R8/1R1K5 w' }
  const taught = async () => (await tree({ op: 'getLessonsByFen', lid: 0, fen: '4k4/9/9/9/9/9/9/9/8R/5K1R1 w - - 0 0' })).data
  const task = lessons.putTask({ ...exercise, isDraft: 1 })
  // A draft must not be found.
  expect(await taught()).toEqual([])
  // The same id without the draft mark replaces the draft.
  lessons.putTask({ ...exercise, id: task })
  expect(await taught()).toMatchObject([{ id: paid }])

  const game = { red_uid: uid, origin: originOfRoom.HYDZ, result: 1, title: '', redname: '', blackname: '', fen: startFen, reason: '' }
  const end = async (moves: string[]) => (await ask(uid, 'game.gameHandler.getGameEndInfo', { chessid: records.add({ ...game, moves }) })).data
  // The third move isn't in the course. The last position that the game shares with it is the one
  // after the second move, and that leads to the film.
  expect(await end(['h2e2', 'h7e7', 'a0a1'])).toMatchObject({ lessonInfo: { lessonInfo: [{ id: paid, sid: film }], nameTotal: '顺炮局' } })
  // The same game played on the other wing.
  expect(await end(['b2e2', 'b7e7', 'i0i1'])).toMatchObject({ lessonInfo: { lessonInfo: [{ id: paid }] } })
  // Only the starting position is shared, and `sectionsAlong` leaves that one out: otherwise each
  // game from the start would lead to a course.
  expect(await end(['a0a1'])).toEqual({ lessonInfo: { lessonInfo: [], nameTotal: '' } })
})
