/*
 * Keeps what each user likes to learn and offers the choices for it. `groups` builds them from
 * categories, teachers and levels, marking what the user has chosen; `choose` checks a new choice
 * against the same groups before it stores it, so a number that isn't on offer is refused.
 */
import type { InterestGroup } from '@/core/protocol/lessons'
import type { Core } from '../core/core'
import { badRequest } from '../core/refusal'
import type { Table } from '../core/store'
import { categories, difficulties } from './categories'
import type { Lessons } from './lessons'
import { pictures } from './pictures'

/** What somebody likes to learn, by numbers. */
export interface Interests {
  cat: readonly number[]
  teac: readonly number[]
  diff: readonly number[]
}

const none: Interests = { cat: [], teac: [], diff: [] }
const most = 6

/** What people like to learn. */
export class InterestChoice {
  private readonly lessons: Lessons
  private readonly rows: Table<Interests & { uid: number }>

  constructor(core: Core, lessons: Lessons) {
    this.lessons = lessons
    this.rows = core.store.table('lesson_interest')
  }

  of(uid: number): Interests {
    return this.rows.get({ uid }) ?? none
  }

  choose(uid: number, { cat, teac, diff }: Interests): void {
    // User 0 will do, as the marks of a choice play no part in the check.
    const known = this.groups(0).flatMap(({ list }) => list)
    // The type has to match too, or a teacher's number could pass as a category's.
    const isKnown = (type: string, ids: readonly number[]): boolean => ids.every((id) => known.some((one) => one.type === type && one.id === id))
    const all = [...cat, ...teac, ...diff]
    // Three categories, two teachers and a level make six and pass; one more is refused, and so is
    // a second level. Repeats count.
    if (!isKnown('cat', cat) || !isKnown('teac', teac) || !isKnown('diff', diff) || all.length > most || diff.length > 1) throw badRequest()
    this.rows.put({ uid, cat, teac, diff })
  }

  /** All that can be chosen. The playing level is the third group: the app takes one of it only. */
  groups(uid: number): InterestGroup[] {
    const chosen = this.of(uid)
    const choices = (type: keyof Interests, rows: readonly { id: number; name: string; ico?: string }[]): InterestGroup['list'] =>
      rows.map((row) => ({ ...row, type, isChoose: chosen[type].includes(row.id) ? 1 : 0 }))
    return [
      { item: '想学的内容', list: choices('cat', categories.flatMap(({ second }) => second).map(({ id, name }) => ({ id, name, ico: pictures.category(id) }))) },
      { item: '喜欢的讲师', list: choices('teac', this.lessons.teacherPage().map(({ id, name, photo: ico }) => ({ id, name, ico }))) },
      { item: '你的水平', list: choices('diff', difficulties.map(({ diff: id, name }) => ({ id, name }))) },
    ]
  }

  forget(uid: number): void {
    this.rows.remove({ uid })
  }
}
