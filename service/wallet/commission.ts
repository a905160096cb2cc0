import type { Accounts } from '../accounts/accounts'
import type { MoneyIn } from '../orders/purchases'
import type { Purse } from '../purse/purse'
import type { Invitations } from './invitations'

interface Parts {
  accounts: Accounts
  invitations: Invitations
  purse: Purse
}

/** In percent: for whoever brought the payer, and for those above him. */
export const commissionShares: readonly number[] = [10, 3, 1]
const titles = ['一级好友消费', '二级好友消费', '三级好友消费']

/** What real money of friends brings to those who have invited them. */
export class Commission {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  share({ uid, amount, orderid }: Pick<MoneyIn, 'uid' | 'amount' | 'orderid'>): void {
    const { accounts, invitations, purse } = this.parts
    for (const [index, inviter] of invitations.above(uid).entries()) {
      const share = Math.floor((amount * commissionShares[index]!) / 100)
      if (share > 0) purse.add(inviter, 'commission', share, titles[index]!, { remark: accounts.get(uid).nickname, friend: uid, orderid })
    }
  }
}
