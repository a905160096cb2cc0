/*
 * Fills a database with the demo's courses, films and series, as a table of named steps that each
 * take the service. A course step stores teacher, course, sections and tasks, adds the record of
 * each section and hands the course to part of the crowd. Sections start without a film; the film
 * steps add file and length afterwards. The series steps come later still, because the demo user's
 * progress in them is reckoned from those lengths.
 */
import { sectionTypes } from '@/core/protocol/lessons'
import { crowd } from '../accounts/seed'
import { seconds } from '../core/clock'
import type { Service } from '../service'
import { escapeHtml } from '../wire/html'
import { categories, difficulties } from './categories'
import type { Section, Task, Teacher } from './course'
import { courses, seriesList } from './courses/courses'
import { sectionRecord } from './courses/section-line'
import { sectionText } from './courses/section-text'
import type { CourseSource, SectionSource, SeriesSource } from './courses/source'
import type { TeacherSource } from './courses/teachers'
import { filmFile, findFilm } from './film'
import { pictures } from './pictures'

const day = 86_400
/** Teachers who have an account: they sell their courses themselves. */
const accountsOfTeachers: Readonly<Partial<Record<number, number>>> = { 24: 1005, 26: crowd.first + 52 }

/**
 * Each text is escaped before it is wrapped, so signs such as < in it show as text and the
 * paragraph tags are the only markup added.
 */
const html = (paragraphs: readonly string[]): string => paragraphs.map((text) => `<p>${escapeHtml(text)}</p>`).join('')

/** Each course and each film comes once, also to a database that is older. */
export const courseSeeds: Readonly<Record<string, (service: Service) => void>> = Object.fromEntries([
  ...courses.map((course) => [`course ${course.id}`, (service: Service) => addCourse(service, course)] as const),
  ...courses.flatMap(({ chapters }) => chapters.flatMap(({ sections }) => sections)).filter(({ id }) => filmFile(id)).map(
    ({ id }) => [`film ${id}`, (service: Service) => addFilm(service, id)] as const,
  ),
  ...seriesList.map((series) => [`series ${series.id}`, (service: Service) => addSeries(service, series)] as const),
  // Older databases don't know yet where they stand.
  ['practice positions', ({ lessons }: Service) => courses.forEach(({ id }) => lessons.tasksOf(id).forEach((task) => lessons.putTask(task)))],
])

export function addCourse(service: Service, source: CourseSource): void {
  const { clock, lessons, lessonRecords } = service
  const { id, plans, chapters, category, family, difficulty } = source
  // Courses are dated five days apart, the last in the list newest: of ten, the first is 50 days
  // old and the last 5. `indexOf` goes by identity, so a copy of a listed source counts as absent
  // (-1) and would be dated 55 days back.
  const at = seconds(clock) - (courses.length - courses.indexOf(source)) * 5 * day
  // Negative days mark the plan that lasts for ever; without one the first plan is the default. It
  // is compared by identity below, so exactly this object gets `isDefault`.
  const chosen = plans.find(({ days }) => days < 0) ?? plans[0]
  const found = categories.find(({ name }) => name === category)
  // Chapters count from 1, which must agree with the ids given to `chapters` below.
  const sections = chapters.flatMap((chapter, index) => chapter.sections.map((section) => ({ section, chapter: index + 1 })))
  // `place` runs on through the whole course and doesn't start again with each chapter. `rows`
  // stays parallel to `sections`, which the loop over the records relies on.
  const rows = sections.map(({ section, chapter }, place) => sectionRow(section, { lesson: id, chapter, place, at }))
  lessons.putTeacher(teacherRow(source.teacher))
  // Plan ids derive from the course: the second plan of course 12 is 122. Ten plans fit, as an
  // eleventh would get 131, the first id of course 13. Names of categories that aren't known drop
  // out, and an unknown difficulty becomes 0.
  lessons.add({
    id, teacher: source.teacher.id, at, bookname: source.title, images: pictures.lesson(id), marketprice: source.usual ?? 0,
    plans: plans.map((plan, index) => ({ id: 10 * id + index + 1, price: plan.price, days: plan.days, isDefault: plan === chosen })),
    categories: [found?.id, found?.second.find(({ name }) => name === family)?.id].flatMap((one) => one ?? []),
    difficulty: difficulties.find(({ name }) => name === difficulty)?.diff ?? 0, strength: source.strength, descript: html(source.about),
    notice: source.notice ?? '', levels: source.forMembers ? [levelOf(service, source.teacher)] : [], integral: Math.floor(plans[0]?.price ?? 0),
    chapters: chapters.map(({ title }, index) => ({ id: index + 1, title })),
  }, rows, sections.flatMap(({ section }) => tasksOf(section, id)))
  for (const [index, { section }] of sections.entries()) {
    const row = rows[index]
    if (row) lessonRecords.add(row, sectionRecord(section))
  }
  enrol(service, id)
}

/** Somebody has two of its courses, and is in the middle of the first one. */
function addSeries({ accounts, learning, lessons, possessions }: Service, { id, title, short, about, price, days, courses: parts }: SeriesSource): void {
  // The series takes its teacher from the first course, so one without courses isn't stored.
  const [first, second] = parts
  if (!first) return
  lessons.addSeries({
    id, kind: 1, teacher: first.teacher.id, name: title, short, cover: pictures.series(id), descript: html([about]), bundle: { price, days },
  }, parts.map((course) => course.id))
  // Without this account the series still stands, but nobody gets courses or progress from it.
  if (!accounts.find(1001)) return
  for (const course of [first, second]) if (course) possessions.give(1001, 'lesson', course.id, { until: 0, orderid: '' })
  for (const [index, section] of lessons.sectionsOf(first.id).slice(0, 2).entries()) {
    learning.open(1001, section)
    // The first section is moved to its end and the second to its half: at 600 seconds each, to
    // 600 and 300.
    learning.moveTo(1001, section, section.length / (index + 1))
  }
}

function teacherRow({ id, name, title, about }: TeacherSource): Teacher {
  return { id, uid: accountsOfTeachers[id], name, title, photo: pictures.teacher(id), about: about.join('\n') }
}

function addFilm({ lessons, uploads }: Service, id: number): void {
  const section = lessons.section(id)
  const film = findFilm(id)
  // A section that already has a file is left as it is, so the film is copied into the uploads
  // once.
  if (section && film && !section.file) lessons.putSection({ ...section, length: film.length, size: film.size, file: uploads.copy(film.file) })
}

function sectionRow(source: SectionSource, facts: Pick<Section, 'lesson' | 'chapter' | 'place' | 'at'>): Section {
  const { id, title, free, kind } = source
  return {
    ...facts, id, title, type: sectionTypes[kind], isFree: free ? 1 : 0, length: 0, size: 0,
    file: '', content: kind === 'text' ? sectionText(source) : '',
  }
}

/**
 * Here `place` counts from 0 within the section, unlike that of the sections.
 */
function tasksOf({ id: section, tasks = [] }: SectionSource, lesson: number): Task[] {
  return tasks.map(({ id, title, position }, place) => ({ id, lesson, section, place, title, fen: position }))
}

/** The membership of that teacher's courses. */
function levelOf({ courseLevels }: Service, { id, name }: TeacherSource): number {
  // The teacher's name is the key, so his further courses share the membership that the first one
  // made.
  const known = courseLevels.offers(0).find(({ teachername }) => teachername === name)
  const description = { xue: '全部会员课程', xi: '配套习题', lian: '课程棋谱', chai: '课后练习' }
  return known?.id ?? courseLevels.add({ level_name: `${name}课程会员`, images: '', buyimages: '', headimg: pictures.teacher(id), teachername: name, description })
}

/** Some have it already. */
function enrol({ accounts, possessions }: Service, lesson: number): void {
  if (!accounts.find(crowd.first)) return
  // Between 5 and 24 people, by the id: course 12 gets 5 + 84 % 20 = 9.
  for (let index = 0; index < 5 + ((lesson * 7) % 20); index++) {
    // Steps of three from an offset that differs by course, wrapped so that they stay within the
    // crowd. Meeting somebody twice does no harm, since `give` writes to the same row.
    possessions.give(crowd.first + ((index * 3 + lesson) % crowd.size), 'lesson', lesson, { until: 0, orderid: '' })
  }
}
