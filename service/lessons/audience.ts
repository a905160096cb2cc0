import type { Core } from '../core/core'
import type { Lessons } from './lessons'

/** Who has a course, or had it; who learns in it besides; and who learns from a teacher. */
type Circle = 'owner' | 'learner' | 'student'

/** How many people courses and teachers reach: each counts once, and nobody is counted anew for every list. */
export class Audience {
  private readonly core: Core
  private readonly lessons: Lessons

  constructor(core: Core, lessons: Lessons) {
    this.core = core
    this.lessons = lessons
  }

  size(circle: Circle, ref: number): number {
    return Number(this.core.store.row('select size from lesson_audience_size where circle = ? and ref = ?', circle, ref)?.size ?? 0)
  }

  join(uid: number, lesson: number, isOwner: boolean): void {
    if (isOwner) this.enter('owner', lesson, uid)
    this.enter('learner', lesson, uid)
    this.enter('student', this.lessons.need(lesson).teacher, uid)
  }

  forget(uid: number): void {
    const { store } = this.core
    store.write('update lesson_audience_size set size = size - 1 where (circle, ref) in (select circle, ref from lesson_audience where uid = ?)', uid)
    store.write('delete from lesson_audience where uid = ?', uid)
  }

  private enter(circle: Circle, ref: number, uid: number): void {
    const { store } = this.core
    if (store.write('insert or ignore into lesson_audience (circle, ref, uid) values (?, ?, ?)', circle, ref, uid).changes === 0) return
    store.write('insert into lesson_audience_size (circle, ref, size) values (?, ?, 1) on conflict do update set size = size + 1', circle, ref)
  }
}
