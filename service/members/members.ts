import type { Member, MemberCard } from '@/core/protocol/rows'
import type { Account } from '../accounts/account'
import type { Accounts } from '../accounts/accounts'
import { memberRow } from '../accounts/member-row'
import type { Core } from '../core/core'
import type { Orders } from '../orders/orders'
import type { Ratings } from '../ratings/ratings'

/** People, as others see them. */
export class Members {
  private readonly core: Core
  private readonly accounts: Accounts
  private readonly orders: Orders
  private readonly ratings: Ratings

  constructor(core: Core, accounts: Accounts, orders: Orders, ratings: Ratings) {
    this.core = core
    this.accounts = accounts
    this.orders = orders
    this.ratings = ratings
  }

  row(account: Account, asker: number): Member {
    const { uid, kind } = account
    const isSelf = uid === asker
    const isShown = this.core.connections.isOnline(uid) && !this.accounts.settings(account).yinshen
    const member = memberRow(account, this.ratings.standing(uid), { online: isSelf || isShown, vip: false, qvxVip: this.orders.membership(uid).ai })
    return isSelf ? { ...member, login: kind } : member
  }

  card(uid: number, asker: number): MemberCard {
    return { ...this.row(this.accounts.get(uid), asker), strengthStatic: [], integralStatic: [] }
  }
}
