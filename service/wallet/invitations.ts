import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'
import type { Accounts } from '../accounts/accounts'

interface Invitation {
  uid: number
  inviter: number
  at: number
}

/** Friends, their friends, and theirs. */
export const levels = 3

/** Who has brought whom. */
export class Invitations {
  private readonly core: Core
  private readonly accounts: Accounts
  private readonly rows: Table<Invitation>

  constructor(core: Core, accounts: Accounts) {
    this.core = core
    this.accounts = accounts
    this.rows = core.store.table('invitation')
  }

  /** Only for an account that has just been opened: the inviter is older, so nobody can end up above himself. */
  accept(uid: number, inviter: number): void {
    const account = inviter < uid ? this.accounts.find(inviter) : undefined
    if (account && !account.closed_at && !account.bot) this.rows.put({ uid, inviter, at: seconds(this.core.clock) })
  }

  /** Who has brought him, who brought that one, and so on. */
  above(uid: number): number[] {
    const found: number[] = []
    for (let next = this.rows.get({ uid }); next && found.length < levels; next = this.rows.get({ uid: next.inviter })) found.push(next.inviter)
    return found
  }

  count(uid: number, level: number): number {
    return Number(this.core.store.row(`select count(*) as n from invitation where ${onLevel(level)}`, uid)?.n)
  }

  /** Newest first. */
  page(uid: number, level: number, { limit, offset }: Page): Invitation[] {
    const sql = `select uid, inviter, at from invitation where ${onLevel(level)} order by at desc, uid desc limit ? offset ?`
    return this.core.store.rows(sql, uid, limit, offset).map((row) => ({ uid: Number(row.uid), inviter: Number(row.inviter), at: Number(row.at) }))
  }

  /** When his first friend came; undefined before. */
  since(uid: number): number | undefined {
    return this.rows.find({ inviter: uid }, { order: 'at', limit: 1 })[0]?.at
  }
}

function onLevel(level: number): string {
  return level <= 1 ? 'inviter = ?' : `inviter in (select uid from invitation where ${onLevel(level - 1)})`
}
