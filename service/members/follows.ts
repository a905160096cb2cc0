/*
 * Keeps one row for each pair of follower and followed, and answers from either side of it: whom
 * somebody follows, who follows him, and how two people stand to each other. Lists go by `id`,
 * which also marks how far a person has seen his fans.
 */
import type { FollowCounts, FollowState } from '@/core/protocol/members'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'

interface Follow {
  id?: number
  uid: number
  target: number
  at: number
}

/** Who follows whom. */
export class Follows {
  private readonly core: Core
  private readonly rows: Table<Follow>

  constructor(core: Core) {
    this.core = core
    this.rows = core.store.table('follow')
  }

  has(uid: number, target: number): boolean {
    return this.rows.get({ uid, target }) !== undefined
  }

  state(uid: number, target: number): FollowState {
    // 0 when `uid` doesn't follow the target, 1 when he does, 2 when both follow each other. Being
    // followed without following back is still 0.
    return this.has(uid, target) ? (this.has(target, uid) ? 2 : 1) : 0
  }

  /** Doing it twice changes nothing. */
  set(uid: number, target: number, follows: boolean): void {
    // A row that is there already stays as it is, so following again doesn't move it in the lists
    // or make it a new fan.
    if (!follows) this.rows.remove({ uid, target })
    else if (!this.has(uid, target)) this.rows.put({ uid, target, at: seconds(this.core.clock) })
  }

  counts(uid: number): FollowCounts {
    return { fans: this.rows.count({ target: uid }), follows: this.rows.count({ uid }) }
  }

  /** Whom he follows, newest first. */
  followed(uid: number, { limit, offset }: Page = { limit: -1, offset: 0 }): number[] {
    // A limit of -1 is no limit in SQLite, so without a page everybody comes.
    const sql = 'select target from follow where uid = ? order by id desc limit ? offset ?'
    return this.core.store.rows(sql, uid, limit, offset).map(({ target }) => Number(target))
  }

  /** Those of them who are always there. */
  followedBots(uid: number): number[] {
    const sql = 'select uid from account where bot = 1 and exists (select 1 from follow where follow.uid = ? and target = account.uid)'
    return this.core.store.rows(sql, uid).map((row) => Number(row.uid))
  }

  /** Who follows him, newest first. */
  fans(uid: number, page: Page): number[] {
    return this.rows.find({ target: uid }, { order: 'id desc', ...page }).map((row) => row.uid)
  }

  /** Fans count up: whoever has seen number `id` has seen those before it. */
  newestFan(uid: number): number {
    // Without fans the answer is 0.
    return this.rows.find({ target: uid }, { order: 'id desc', limit: 1 })[0]?.id ?? 0
  }

  fansSince(uid: number, id: number): number {
    // Counts only rows after `id`; the fan with that number is not among them.
    return Number(this.core.store.row('select count(*) as n from follow where target = ? and id > ?', uid, id)?.n)
  }
}
