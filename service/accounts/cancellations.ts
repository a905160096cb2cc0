import type { CancelStatus } from '@/core/protocol/accounts'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { refuse } from '../core/refusal'
import type { Steps, Table } from '../core/store'
import type { Clubs } from '../clubs/clubs'
import type { Uploads } from '../common/uploads'
import type { Audience } from '../lessons/audience'
import type { InterestChoice } from '../lessons/interests'
import type { Learning } from '../lessons/learning'
import type { Possessions } from '../lessons/possessions'
import type { Orders } from '../orders/orders'
import type { Players } from '../library/players'
import { yuan } from '../purse/money'
import { teacherPurses, type Purse } from '../purse/purse'
import type { Collections } from '../records/collections'
import type { Records } from '../records/records'
import type { SignIns } from '../rewards/sign-ins'
import type { Applications } from '../teachers/applications'
import type { Withdrawals } from '../wallet/withdrawals'
import { closedName } from './account'
import type { Accounts } from './accounts'

interface Cancellation {
  uid: number
  applied_at: number
  due_at: number
}

interface Parts {
  accounts: Accounts
  applications: Applications
  audience: Audience
  clubs: Clubs
  collections: Collections
  interests: InterestChoice
  learning: Learning
  orders: Orders
  players: Players
  possessions: Possessions
  purse: Purse
  records: Records
  signIns: SignIns
  uploads: Uploads
  withdrawals: Withdrawals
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
  private stopWaiting = () => {}

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
    this.rows = core.store.table('cancellation')
    this.waitForNext()
  }

  status(uid: number): CancelStatus {
    const { orders, purse, withdrawals } = this.parts
    const { forever, limited } = orders.running(uid)
    const warnings = {
      balance: yuan(purse.balance(uid, 'balance')), commission: yuan(purse.balance(uid, 'commission')),
      income: yuan(teacherPurses.reduce((sum, name) => sum + purse.balance(uid, name), 0)), cashPending: withdrawals.waiting(uid),
      coins: purse.balance(uid, 'copper'), vipForever: forever, vipCount: limited,
    }
    const row = this.rows.get({ uid })
    if (!row) return { state: 0, warnings }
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
    if (this.rows.remove({ uid }) === 0) throw refuse('没有需要撤销的注销申请')
  }

  private waitForNext(): void {
    this.stopWaiting()
    const next = this.rows.find({}, { order: 'due_at', limit: 1 })[0]
    if (next) this.stopWaiting = this.core.clock.after(next.due_at * 1000 - this.core.clock.now(), () => this.closeDue())
  }

  private closeDue(): void {
    const now = seconds(this.core.clock)
    for (const { uid, due_at } of this.rows.find({}, { order: 'due_at' })) {
      if (due_at > now) break
      const { accounts, applications, audience, clubs, collections, interests, learning, players, possessions, records, signIns, uploads } = this.parts
      const { avatar } = accounts.get(uid)
      this.core.store.transaction(() => {
        accounts.close(uid)
        for (const part of [applications, audience, clubs, collections, interests, learning, possessions, signIns]) part.removeAll(uid)
        players.unfollowAll(uid)
        records.removeMade(uid)
        records.rename(uid, closedName)
        this.rows.remove({ uid })
      })
      uploads.remove(avatar)
    }
    this.waitForNext()
  }
}
