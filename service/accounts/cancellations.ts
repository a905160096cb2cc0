/*
 * Keeps one dated request per account and closes the account when the date comes. The table is the
 * truth and the alarm only a wake-up for its earliest date, so requests outlive a restart. Closing
 * first marks the account, then lets each keeper forget its part, and last drops the request.
 */
import type { CancelStatus } from '@/core/protocol/accounts'
import type { Uploads } from '../common/uploads'
import { Alarms } from '../core/alarms'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Steps, Table } from '../core/store'
import type { Accounts } from './accounts'

interface Cancellation {
  uid: number
  applied_at: number
  due_at: number
}

type Losses = CancelStatus['warnings']

/** Whatever keeps something of people. */
export interface Keeper {
  /** What he would lose, for the page that warns him. */
  losses?(uid: number): Partial<Losses>
  /** Removes what nobody needs any more when he has left. */
  forget?(uid: number): void
}

interface Parts {
  accounts: Accounts
  keepers: readonly Keeper[]
  uploads: Uploads
}

export const cancellationSteps: Steps = {
  'cancellations 1': `
    create table cancellation (uid integer primary key, applied_at integer not null, due_at integer not null);
    create index cancellation_due on cancellation (due_at);
  `,
}

const day = 86_400
const coolingDays = 7
/** What `state` tells while an account can still be kept. */
const cooling = 3

/** People who leave for good: their accounts close after some days, unless they think better of it. */
export class Cancellations {
  private readonly core: Core
  private readonly parts: Parts
  private readonly rows: Table<Cancellation>
  private readonly alarms: Alarms

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.alarms = new Alarms(core)
    this.rows = core.store.table('cancellation')
    // Alarms aren't stored: this sets one again from the table, also for dates that passed
    // meanwhile.
    this.waitForNext()
  }

  status(uid: number): CancelStatus {
    // Keepers' answers are merged by name, a later one replacing an earlier one; they aren't added
    // up.
    const warnings = this.parts.keepers.reduce<Losses>((losses, keeper) => ({ ...losses, ...keeper.losses?.(uid) }), { vipForever: 0, vipCount: 0 })
    const row = this.rows.get({ uid })
    if (!row) return { state: 0, warnings }
    // Rounded up, so half a day left shows as 1.
    const remainDays = Math.ceil((row.due_at - seconds(this.core.clock)) / day)
    return { state: cooling, applyTime: row.applied_at, executeTime: row.due_at, remainDays, warnings }
  }

  apply(uid: number): void {
    if (this.rows.get({ uid })) throw refuse('您已提交过注销申请')
    const now = seconds(this.core.clock)
    this.rows.put({ uid, applied_at: now, due_at: now + coolingDays * day })
    this.waitForNext()
  }

  revoke(uid: number): void {
    // The alarm may stay set: `closeDue` reads the table afresh and finds nothing due.
    if (this.rows.remove({ uid }) === 0) throw refuse('没有需要撤销的注销申请')
  }

  private waitForNext(): void {
    const [next] = this.rows.find({}, { order: 'due_at', limit: 1 })
    // Null when no request is left.
    this.alarms.onDate('next', next?.due_at ?? null, () => this.closeDue())
  }

  private closeDue(): void {
    const now = seconds(this.core.clock)
    for (const { uid, due_at } of this.rows.find({}, { order: 'due_at' })) {
      // Rows come by date, so the first one in the future ends the search.
      if (due_at > now) break
      const { accounts, keepers, uploads } = this.parts
      // Read before `close`, which replaces the account's facts and with them the path of the file
      // to remove.
      const { avatar } = accounts.get(uid)
      accounts.close(uid)
      for (const keeper of keepers) keeper.forget?.(uid)
      this.rows.remove({ uid })
      this.core.connections.outbox.add(() => uploads.remove(avatar))
    }
    // Sets the alarm for the earliest request still to come.
    this.waitForNext()
  }
}
