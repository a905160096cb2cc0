/*
 * Credits teachers with a share of what buyers pay, and reads back what came in. share() turns a
 * delivered order into calls of credit(), which takes the percentage and drops what can't be paid
 * to anybody, and add() books the rest in the purse of its source. Orders and VIP go into one
 * purse, so the source is written into the entry, and total() tells them apart by it.
 */
import type { OrderType } from '@/core/protocol/shop'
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
/**
 * Follows the keys above, so a new source doesn't compile until it has a title below as well.
 */
export type IncomeSource = keyof typeof incomePurses
const incomeTitles: Readonly<Record<IncomeSource, string>> = { orders: '课程收入', vip: 'VIP收入', cash: '课时费', other: '第三方平台收入' }

/** What teachers get of what is paid for their courses. */
export class TeacherIncome {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** After the order is delivered, in the same transaction. */
  share(order: Order): void {
    const { type, item, price, title, id } = order
    const { lessons } = this.parts
    // Keyed by OrderType, so a new type of order doesn't compile until it says who earns from it.
    // Only the function picked at the end runs.
    const shares: Readonly<Record<OrderType, () => void>> = {
      lesson: () => this.shareAmong([lessons.need(lessonOfOrder(item))], order),
      series: () => this.shareAmong(lessons.lessonsOf(Number(item)), order),
      vip: () => this.credit(this.teacherOfLevel(levelOfPlan(Number(item))), 'vip', price, title, id),
      // Nobody teaches anything for it.
      credit2: () => {},
    }
    shares[type]()
  }

  private shareAmong(courses: readonly Lesson[], { price, title, id }: Order): void {
    // Splits the price by the courses' own prices. A series sold for 9000 fen with courses at 60,
    // 40 and 20, the first two by one teacher, gives him 7500 and the other 1500, of which
    // credit() books 3750 and 750. If the courses add up to 0, the part is 0 instead of a division
    // by zero.
    const full = sumOf(courses)
    // The Set gives a teacher of several courses one entry, rounded once.
    for (const teacher of new Set(courses.map((lesson) => lesson.teacher))) {
      const own = sumOf(courses.filter((lesson) => lesson.teacher === teacher))
      this.credit(this.parts.lessons.teacher(teacher), 'orders', full > 0 ? (price * own) / full : 0, title, id)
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
    // Rounds down, so 1999 fen bring 999. Nothing is booked for a share of 0, a teacher without a
    // uid or an account that isn't found.
    const share = Math.floor((paid * teacherShare) / 100)
    if (teacher?.uid && share > 0 && this.parts.accounts.find(teacher.uid)) this.add(teacher.uid, source, share, remark, { orderid })
  }

  /** Of those whose courses it opens, the one whom it names: anybody could call himself so. */
  private teacherOfLevel(level: number): Teacher | undefined {
    const { courseLevels, lessons } = this.parts
    const name = courseLevels.get(level)?.teachername
    // A course counts if the level is in the `levels` array of its JSON. A teacher with several
    // such courses comes up repeatedly, which does no harm as find() stops at the first match;
    // with no match nobody is credited.
    const opened = lessons.found("select id from lesson where exists (select 1 from json_each(doc, '$.levels') where value = ?)", level)
    return opened.map(({ teacher }) => lessons.needTeacher(teacher)).find((teacher) => teacher.name === name)
  }
}

function sumOf(lessons: readonly Lesson[]): number {
  return lessons.reduce((sum, lesson) => sum + priceOf(lesson), 0)
}
