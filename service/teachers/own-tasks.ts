/*
 * Lists, saves and removes the positions that a teacher sets for his own courses. Whose a task is
 * follows from its course, so need() looks that up, and changing or removing a task goes through
 * it first. A position is read and written out anew before it is stored.
 */
import { errnoNotFound } from '@/core/protocol/errno'
import { legalMoves } from '@/rules/legality'
import { formatPosition } from '@/rules/position'
import { checkWords } from '../common/moderation'
import { refuse } from '../core/refusal'
import type { Page } from '../core/store'
import { readPosition } from '../engine/position'
import type { Task, Teacher } from '../lessons/course'
import type { Lessons } from '../lessons/lessons'

interface TaskDraft {
  /** 0 for a new one. */
  id: number
  lesson: number
  section: number
  title: string
  position: unknown
  isPublished: boolean
  /** The largest comes first. */
  order: number
}

export const largestOrder = 999

/** The positions that a teacher lets his learners play out. */
export class OwnTasks {
  private readonly lessons: Lessons

  constructor(lessons: Lessons) {
    this.lessons = lessons
  }

  page(teacher: Teacher, keyword: string, page: Page): Task[] {
    return this.lessons.tasksOfTeacher(teacher.id, keyword, page)
  }

  need(teacher: Teacher, id: number): Task {
    const task = this.lessons.task(id)
    // A task that is missing and one of somebody else's get the same answer.
    if (!task || this.lessons.need(task.lesson).teacher !== teacher.id) throw refuse('该练一练不存在或已删除', errnoNotFound)
    return task
  }

  /** Answers its id. */
  save(teacher: Teacher, { id, lesson, section, title, position: written, isPublished, order }: TaskDraft): number {
    // For a task that exists, both its present course and the one it is to go to must be his.
    if (id) this.need(teacher, id)
    if (this.lessons.need(lesson).teacher !== teacher.id) throw refuse('只能为自己的课程设置练一练')
    this.lessons.needSection(lesson, section)
    checkWords(title)
    const position = readPosition(written)
    // Without a legal move there is nothing to play out.
    if (legalMoves(position).length === 0) throw refuse('该局面已分出胜负，请换一个')
    // `place` runs against `order`, so the largest order comes first: 990 is stored as 9.
    return this.lessons.putTask({
      ...(id > 0 && { id }), lesson, section, place: largestOrder - order, title, fen: formatPosition(position), ...(!isPublished && { isDraft: 1 }),
    })
  }

  remove(teacher: Teacher, id: number): void {
    this.lessons.removeTask(this.need(teacher, id).id)
  }
}
