import { errnoNotFound } from '@/core/protocol/errno'
import { teachersGroups } from '@/core/protocol/lessons'
import { parsePosition } from '@/rules/position'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'
import { keyOfPosition } from '../trees/position-key'
import type { Lesson, Section, Series, Task, Teacher } from './course'

interface SeriesPart {
  series: number
  lesson: number
  /** From 1. */
  place: number
}

/** The seeds stand below, those of later versions too. */
const firstTeacher = 10_001
const firstTask = 1_000_001

/** What can be learned, and from whom. */
export class Lessons {
  private readonly core: Core
  private readonly teachers: Table<Teacher>
  private readonly lessons: Table<Lesson>
  private readonly sections: Table<Section>
  private readonly tasks: Table<Task>
  private readonly seriesRows: Table<Series>
  private readonly parts: Table<SeriesPart>

  constructor(core: Core) {
    this.core = core
    this.teachers = core.store.table('teacher')
    this.lessons = core.store.table('lesson')
    this.sections = core.store.table('lesson_section')
    this.tasks = core.store.table('lesson_task')
    this.seriesRows = core.store.table('lesson_series')
    this.parts = core.store.table('lesson_series_part')
  }

  get(id: number): Lesson | undefined {
    return this.lessons.get({ id })
  }

  need(id: number): Lesson {
    const lesson = this.get(id)
    if (!lesson) throw refuse('课程不存在或已下架', errnoNotFound)
    return lesson
  }

  /** Whether a course, or a teacher with courses, has a chat group under this number. */
  hasGroup(channel: number): boolean {
    return channel > teachersGroups ? this.ofTeacher(channel - teachersGroups, { limit: 1, offset: 0 }).length > 0 : this.get(channel) !== undefined
  }

  /** In the order of the catalogue. */
  sectionsOf(lesson: number): Section[] {
    return this.sections.find({ lesson }, { order: 'place' })
  }

  /** How many there are to learn: links are none. */
  countSections(lesson: number): number {
    return this.sectionsOf(lesson).filter(({ type }) => type !== 4).length
  }

  /** Those that learners see. */
  tasksOf(lesson: number): Task[] {
    return this.tasks.find({ lesson }, { order: 'place, id' }).filter(({ isDraft }) => !isDraft)
  }

  task(id: number): Task | undefined {
    return this.tasks.get({ id })
  }

  /** All in his courses, in their order; the word stands in their titles or in those of the courses. */
  tasksOfTeacher(teacher: number, keyword: string, { limit, offset }: Page): Task[] {
    const rows = this.core.store.rows(
      `select task.id from lesson_task as task join lesson on lesson.id = task.lesson where teacher = ?1
       and (?2 = '' or instr(lower(json_extract(task.doc, '$.title')), ?2) or instr(lower(json_extract(lesson.doc, '$.bookname')), ?2))
       order by task.place, task.id desc limit ?3 offset ?4`,
      teacher, keyword.toLowerCase(), limit, offset,
    )
    return rows.flatMap(({ id }) => this.task(Number(id)) ?? [])
  }

  /** Answers its id. */
  putTask({ id = this.nextId('lesson_task', firstTask), ...task }: Omit<Task, 'id'> & { id?: number }): number {
    this.tasks.put({ id, ...task, position: task.isDraft ? undefined : keyOfPosition(parsePosition(task.fen)) })
    return id
  }

  removeTask(id: number): void {
    this.tasks.remove({ id })
  }

  section(id: number): Section | undefined {
    return this.sections.get({ id })
  }

  needSection(lesson: number, id: number): Section {
    const section = this.sections.get({ id })
    if (section?.lesson !== lesson) throw refuse('该章节不存在或已下架', errnoNotFound)
    return section
  }

  teacher(id: number): Teacher | undefined {
    return this.teachers.get({ id })
  }

  needTeacher(id: number): Teacher {
    const teacher = this.teacher(id)
    if (!teacher) throw refuse('讲师不存在', errnoNotFound)
    return teacher
  }

  teacherOf(uid: number): Teacher | undefined {
    return this.teachers.get({ uid })
  }

  /** Those who have a course. */
  teacherPage({ limit, offset }: Page = { limit: -1, offset: 0 }): Teacher[] {
    const sql = 'select id from teacher where exists (select 1 from lesson where teacher = teacher.id) order by id limit ? offset ?'
    return this.core.store.rows(sql, limit, offset).map(({ id }) => this.needTeacher(Number(id)))
  }

  /** Newest first. */
  ofTeacher(teacher: number, page?: Page): Lesson[] {
    return this.lessons.find({ teacher }, { order: 'at desc, id desc', ...page })
  }

  series(id: number): Series | undefined {
    return this.seriesRows.get({ id })
  }

  needSeries(id: number): Series {
    const series = this.series(id)
    if (!series) throw refuse('该系列不存在或已下架', errnoNotFound)
    return series
  }

  /** In their order. */
  lessonsOf(series: number): Lesson[] {
    return this.parts.find({ series }, { order: 'place' }).map(({ lesson }) => this.need(lesson))
  }

  /** All that the course is a part of, with its place in each; its own series comes first. */
  seriesOf(lesson: number): { series: Series; place: number }[] {
    const found = this.parts.find({ lesson }).map(({ series, place }) => ({ series: this.needSeries(series), place }))
    return found.sort((a, b) => a.series.kind - b.series.kind || a.series.id - b.series.id)
  }

  putTeacher(teacher: Teacher): void {
    this.teachers.put(teacher)
  }

  addTeacher(teacher: Omit<Teacher, 'id'>): void {
    this.putTeacher({ id: this.nextId('teacher', firstTeacher), ...teacher })
  }

  /** His courses stay when his account goes. */
  leaveTeacher(uid: number): void {
    const teacher = this.teacherOf(uid)
    if (teacher) this.putTeacher({ ...teacher, uid: undefined })
  }

  add(lesson: Lesson, sections: readonly Section[], tasks: readonly Task[]): void {
    this.lessons.put(lesson)
    for (const section of sections) this.putSection(section)
    for (const task of tasks) this.putTask(task)
  }

  putSection(section: Section): void {
    this.sections.put(section)
  }

  addSeries(series: Series, lessons: readonly number[]): void {
    this.seriesRows.put(series)
    for (const [index, lesson] of lessons.entries()) this.parts.put({ series: series.id, lesson, place: index + 1 })
  }

  private nextId(table: 'teacher' | 'lesson_task', first: number): number {
    return Math.max(first, Number(this.core.store.row(`select max(id) as last from ${table}`)?.last ?? 0) + 1)
  }

  /** The numbers of courses that a statement written in the code has found. */
  found(sql: string, ...values: (string | number)[]): Lesson[] {
    return this.core.store.rows(sql, ...values).flatMap(({ id }) => this.get(Number(id)) ?? [])
  }
}
