import type { Evaluations } from '@/core/protocol/comments'
import type { Accounts } from '../accounts/accounts'
import { minuteText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'

/** What can be rated: a membership, or a player of the library. */
export type RatedKind = 'vip' | 'player'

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

/** How each kind's grades come to one number. */
const scores: Readonly<Record<RatedKind, string>> = { vip: 'avg(grade >= 4)', player: 'avg(grade)' }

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

  page(uid: number, kind: RatedKind, ref: number, page: Page): Evaluations {
    const summary = this.core.store.row(`select count(*) as total, ${scores[kind]} as score from evaluation where kind = ? and ref = ?`, kind, ref)
    const list = this.rows.find({ kind, ref }, { order: 'id desc', ...page }).map(({ id = 0, uid: author, grade, content, reply, at }) => {
      const { nickname, avatar } = this.accounts.get(author)
      return { id, uid: author, nickname, avatar, grade, content, reply, addtime: minuteText(at) }
    })
    return {
      list,
      total: Number(summary?.total),
      score: Number(summary?.score ?? 0),
      // There is no page yet on which one could write it.
      canEvaluate: 0,
      evaluated: this.rows.get({ kind, ref, uid }) ? 1 : 0,
    }
  }
}
