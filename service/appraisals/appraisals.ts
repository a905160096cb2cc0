import type { EvaluationRow } from '@/core/protocol/comments'
import { errnoNotFound } from '@/core/protocol/errno'
import type { Accounts } from '../accounts/accounts'
import { checkWords } from '../common/moderation'
import { minuteText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Page, Table } from '../core/store'

/** What can be rated: a lesson, a membership, or a player of the library. */
export type RatedKind = 'lesson' | 'vip' | 'player'

interface Appraisal {
  id?: number
  kind: RatedKind
  ref: number
  uid: number
  /** 1 to 5. */
  grade: number
  at: number
  content: string
  reply: string
}

/** What its evaluations come to. */
interface Tally {
  total: number
  /** The share of 4 and 5 stars, and the mean grade; 0 without any. */
  good: number
  mean: number
}

const newestFirst = 'id desc'

/** Grades with some words, one from each user. */
export class Appraisals {
  private readonly core: Core
  private readonly accounts: Accounts
  private readonly rows: Table<Appraisal>

  constructor(core: Core, accounts: Accounts) {
    this.core = core
    this.accounts = accounts
    this.rows = core.store.table('evaluation')
  }

  add(uid: number, kind: RatedKind, ref: number, facts: Pick<Appraisal, 'grade' | 'content' | 'reply'>, at = seconds(this.core.clock)): void {
    this.rows.put({ uid, kind, ref, at, ...facts })
  }

  /** Once and for good; the same again is the one whose answer got lost. */
  rate(uid: number, kind: RatedKind, ref: number, { grade, content }: Pick<Appraisal, 'grade' | 'content'>): void {
    const given = this.rows.get({ kind, ref, uid })
    if (given?.grade === grade && given.content === content) return
    if (given) throw refuse('您已评价过，不能再次评价')
    checkWords(content)
    this.add(uid, kind, ref, { grade, content, reply: '' })
  }

  hasRated(uid: number, kind: RatedKind, ref: number): boolean {
    return this.rows.get({ kind, ref, uid }) !== undefined
  }

  /** Of one thing, or of some together. */
  tally(kind: RatedKind, ...refs: number[]): Tally {
    const row = this.core.store.row(
      'select count(*) as total, avg(grade >= 4) as good, avg(grade) as mean from evaluation where kind = ? and ref in (select value from json_each(?))',
      kind, JSON.stringify(refs),
    )
    return { total: Number(row?.total), good: Number(row?.good ?? 0), mean: Number(row?.mean ?? 0) }
  }

  page(kind: RatedKind, ref: number, page: Page): EvaluationRow[] {
    return this.rows.find({ kind, ref }, { order: newestFirst, ...page }).map((row) => this.shown(row))
  }

  /** Of some lessons together. */
  ofLessons(lessons: readonly number[], { limit, offset }: Page): (EvaluationRow & { lessonid: number })[] {
    const sql = "select id from evaluation where kind = 'lesson' and ref in (select value from json_each(?)) order by id desc limit ? offset ?"
    return this.core.store.rows(sql, JSON.stringify(lessons), limit, offset).flatMap(({ id }) => {
      const row = this.rows.get({ id: Number(id) })
      return row ? [{ ...this.shown(row), lessonid: row.ref }] : []
    })
  }

  /** What its teacher says to it; "" takes that back. */
  answer(kind: RatedKind, ref: number, id: number, reply: string): void {
    const row = this.rows.get({ kind, ref, id })
    if (!row) throw refuse('评价不存在', errnoNotFound)
    checkWords(reply)
    this.rows.put({ ...row, reply })
  }

  private shown({ id = 0, uid, grade, content, reply, at }: Appraisal): EvaluationRow {
    const { nickname, avatar } = this.accounts.get(uid)
    return { id, uid, nickname, avatar, grade, content, reply, addtime: minuteText(at) }
  }
}
