import type { ClubRow } from '@/core/protocol/clubs'
import type { Accounts } from '../accounts/accounts'
import type { Club } from './clubs'

/** The one row of a club, for every list that shows clubs. */
export function clubRow({ numbers, name, owner, members, official, city }: Club, accounts: Accounts): ClubRow {
  return { numbers, name, uid: owner, nickname: accounts.get(owner).nickname, usernum: members, isofficial: official, extra: official ? city : '' }
}
