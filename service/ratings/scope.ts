import type { Account } from '../accounts/account'

export type Outcome = 'win' | 'lose' | 'draw'

/** Whom a ranking compares. */
export type Scope = 'all' | 'province' | 'city'

/** Ends a query for people: only those from the same place as the account given to `placesOf`. */
export const inScope: Record<Scope, string> = { all: '', province: ' and province = ?', city: ' and province = ? and city = ?' }

/** Null for somebody who hasn't told where he lives. */
export function placesOf(scope: Scope, { province, city }: Account): string[] | null {
  const places = { all: [], province: [province], city: [province, city] }[scope]
  return places.every(Boolean) ? places : null
}
