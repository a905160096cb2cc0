import type { Member, MemberCard } from '@/core/protocol/rows'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import type { Orders } from '../orders/orders'
import { engineGrades, gradeOf, integralGrades, strengthGrades } from '../common/grades'
import type { Ratings } from '../ratings/ratings'
import type { Blacklist } from './blacklist'

interface Parts {
  accounts: Accounts
  blacklist: Blacklist
  orders: Orders
  ratings: Ratings
}

/** People, as others see them. */
export class Members {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** The one row of a person, for every operation that shows people. */
  row(uid: number, asker: number): Member {
    const { accounts, blacklist, orders, ratings } = this.parts
    const account = accounts.get(uid)
    const standing = ratings.standing(uid)
    const isSelf = uid === asker
    const isOnline = isSelf || account.bot === 1 || (this.core.connections.isOnline(uid) && !accounts.settings(account).yinshen)
    return {
      uid,
      nickname: account.nickname,
      avatar: account.avatar,
      gender: account.gender,
      ...(isSelf && { login: account.kind }),
      nationality: 'CN',
      resideprovince: account.province,
      residecity: account.city,
      realname: 0,
      ...standing,
      strengthname: gradeOf(strengthGrades, standing.strength),
      integralname: gradeOf(integralGrades, standing.integral),
      ...(standing.engine > 0 && { engineName: gradeOf(engineGrades, standing.engine) }),
      totalnum: standing.strengthnum + standing.integralnum,
      creditscore: account.credit,
      isVip: 0,
      isQvxVip: orders.membership(uid).ai ? 1 : 0,
      isLogin: isOnline ? 1 : 0,
      status: 0,
      isFollow: 0,
      isBlack: blacklist.has(asker, uid) ? 1 : 0,
      fans: 0,
      follows: 0,
    }
  }

  card(uid: number, asker: number): MemberCard {
    return { ...this.row(uid, asker), strengthStatic: [], integralStatic: [] }
  }
}
