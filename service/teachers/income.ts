import type { Accounts } from '../accounts/accounts'
import type { Teacher } from '../lessons/course'
import { priceOf, type Lesson } from '../lessons/course'
import type { Lessons } from '../lessons/lessons'
import type { CourseLevels } from '../orders/course-levels'
import { lessonOfOrder } from '../shop/course-shop'
import { levelOfPlan } from '../orders/plans'
import type { Order } from '../orders/purchases'
import type { Purse, TeacherPurse } from '../purse/purse'

interface Parts {
  accounts: Accounts
  courseLevels: CourseLevels
  lessons: Lessons
  purse: Purse
}

/** In percent of what was paid. */
export const teacherShare = 50

/** What brings a teacher money, and where it goes. */
export const incomePurses = { orders: 'teacher_lesson', vip: 'teacher_lesson', cash: 'teacher_cash', other: 'teacher_other' } as const satisfies Record<string, TeacherPurse>
export type IncomeSource = keyof typeof incomePurses
const incomeTitles: Readonly<Record<IncomeSource, string>> = { orders: '课程收入', vip: 'VIP收入', cash: '课时费', other: '第三方平台收入' }

/** What teachers get of what is paid for their courses. */
export class TeacherIncome {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** After the order is delivered, in the same transaction. */
  share({ type, item, price, title, id }: Order): void {
    if (type === 'credit2') return
    const { lessons } = this.parts
    if (type === 'vip') return this.credit(this.teacherOfLevel(levelOfPlan(Number(item))), 'vip', price, title, id)
    const courses = type === 'series' ? lessons.lessonsOf(Number(item)) : [lessons.need(lessonOfOrder(item))]
    const full = sumOf(courses)
    for (const teacher of new Set(courses.map((lesson) => lesson.teacher))) {
      const own = sumOf(courses.filter((lesson) => lesson.teacher === teacher))
      this.credit(lessons.teacher(teacher), 'orders', full > 0 ? (price * own) / full : 0, title, id)
    }
  }

  /** In fen. */
  add(uid: number, source: IncomeSource, num: number, remark: string, facts: { orderid?: string; at?: number } = {}): void {
    this.parts.purse.add(uid, incomePurses[source], num, incomeTitles[source], { remark, source, ...facts })
  }

  /** All that ever came in that way, in fen. */
  total(uid: number, source: IncomeSource): number {
    return this.parts.purse.gainedBy(uid, incomePurses[source], source)
  }

  private credit(teacher: Teacher | undefined, source: IncomeSource, paid: number, remark: string, orderid: string): void {
    const share = Math.floor((paid * teacherShare) / 100)
    if (teacher?.uid && share > 0 && this.parts.accounts.find(teacher.uid)) this.add(teacher.uid, source, share, remark, { orderid })
  }

  /** Of those whose courses it opens, the one whom it names: anybody could call himself so. */
  private teacherOfLevel(level: number): Teacher | undefined {
    const { courseLevels, lessons } = this.parts
    const name = courseLevels.get(level)?.teachername
    const opened = lessons.found("select id from lesson where exists (select 1 from json_each(doc, '$.levels') where value = ?)", level)
    return opened.map(({ teacher }) => lessons.needTeacher(teacher)).find((teacher) => teacher.name === name)
  }
}

function sumOf(lessons: readonly Lesson[]): number {
  return lessons.reduce((sum, lesson) => sum + priceOf(lesson), 0)
}
