/*
 * Builds the SQL that picks and orders the ids of courses, and lets `Lessons.found` turn them into
 * courses. The constants are pieces of SQL that refer to the current `lesson` row, so they work
 * only inside a query over that table. Values are bound as parameters; only pieces from this code
 * become part of the SQL text.
 */
import type { Page } from '../core/store'
import { categoriesNamed, withFamilies } from './categories'
import { freeBelow, type Lesson, type Section } from './course'
import type { Interests } from './interests'
import type { Lessons } from './lessons'

/** What a course must have; 0, "" and an empty list ask for nothing. */
export interface LessonFilter {
  /** In its title, or in the name of its teacher, of its category or of a section. */
  keyword?: string
  category?: number
  difficulty?: number
  teachers?: readonly number[]
  free?: boolean
}

const learners = "coalesce((select size from lesson_audience_size where circle = 'learner' and ref = lesson.id), 0)"
/**
 * The share of grades from 4 up, between 0 and 1. Without grades the average is null, hence the 0.
 */
const good = "(select coalesce(avg(grade >= 4), 0) from evaluation where kind = 'lesson' and ref = lesson.id)"

/** By their keys; the names stand above lists. */
const orders = {
  all: `${learners} * (1 + ${good}) desc`,
  person: `${learners} desc`,
  good: `${good} desc, ${learners} desc`,
  new: 'at desc',
} as const
export type LessonOrder = keyof typeof orders

export const orderNames: readonly { name: string; sort: LessonOrder }[] = [
  { name: '综合排序', sort: 'all' }, { name: '人气优先', sort: 'person' }, { name: '好评优先', sort: 'good' }, { name: '最新上架', sort: 'new' },
]

export function isLessonOrder(key: unknown): key is LessonOrder {
  // The key picks a piece of SQL, so it must be one of the object's own; a plain `in` would let
  // "toString" pass.
  return typeof key === 'string' && Object.hasOwn(orders, key)
}

/**
 * The highest price among the default plans, 0 without one.
 */
const price = "(select coalesce(max(value ->> '$.price'), 0) from json_each(lesson.doc, '$.plans') where value ->> '$.isDefault')"
/**
 * The line breaks keep a word from matching across the end of one name and the start of the next.
 * A course without sections needs the inner coalesce: joined with null, the whole text would be
 * null.
 */
const searched = `lower(
  lesson.doc ->> '$.bookname' || char(10) || (select doc ->> '$.name' from teacher where id = lesson.teacher) || char(10)
  || (select coalesce(group_concat(doc ->> '$.title', char(10)), '') from lesson_section where lesson = lesson.id)
)`
/**
 * Whether two JSON lists share a value. `list` may bring a path along as the second argument of
 * json_each.
 */
const has = (list: string, values: string): string => `exists (select 1 from json_each(${list}) as one where one.value in (select value from json_each(${values})))`

/** Finds courses. */
export class LessonSearch {
  private readonly lessons: Lessons

  constructor(lessons: Lessons) {
    this.lessons = lessons
  }

  page({ keyword = '', category = 0, difficulty = 0, teachers = [], free = false }: LessonFilter, order: LessonOrder, { limit, offset }: Page): Lesson[] {
    // The numbers tie the conditions to the values below, whatever their order. The id at the end
    // settles ties, so that pages neither repeat nor skip a course.
    return this.lessons.found(
      `select id from lesson
       where (?1 = '' or instr(${searched}, lower(?1)) > 0 or ${has("lesson.doc, '$.categories'", '?8')})
       and (?2 = '[]' or ${has("lesson.doc, '$.categories'", '?2')})
       and (?3 = 0 or lesson.doc ->> '$.difficulty' = ?3)
       and (?4 = '[]' or teacher in (select value from json_each(?4)))
       and (?5 = 0 or ${price} < ${freeBelow})
       order by ${orders[order]}, id limit ?6 offset ?7`,
      keyword, JSON.stringify(category ? withFamilies(category) : []), difficulty, JSON.stringify(teachers), free ? 1 : 0, limit, offset,
      JSON.stringify(keyword ? categoriesNamed(keyword) : []),
    )
  }

  /** The section that brings up a course whose own title hasn't got the word. */
  sectionNamed(keyword: string, { id, bookname }: Lesson): Section | undefined {
    const isNamed = (title: string) => title.toLowerCase().includes(keyword.toLowerCase())
    // Undefined also when a teacher or a category brought the course up.
    return keyword && !isNamed(bookname) ? this.lessons.sectionsOf(id).find(({ title }) => isNamed(title)) : undefined
  }

  /** What he doesn't have yet and likes best comes first. */
  pageFor(uid: number, { cat, teac, diff }: Interests, { limit, offset }: Page): Lesson[] {
    // `exists` gives 0 or 1, so courses he doesn't own sort first. Then each matching interest
    // adds 1: the right category and difficulty with another teacher make 2 of 3. Popularity
    // decides among equals.
    return this.lessons.found(
      `select id from lesson order by
       exists (select 1 from owned_lesson where uid = ?1 and lesson = lesson.id),
       ${has("lesson.doc, '$.categories'", '?2')} + (teacher in (select value from json_each(?3)))
         + (lesson.doc ->> '$.difficulty' in (select value from json_each(?4))) desc,
       ${orders.all}, id limit ?5 offset ?6`,
      uid, JSON.stringify(cat.flatMap(withFamilies)), JSON.stringify(teac), JSON.stringify(diff), limit, offset,
    )
  }
}
