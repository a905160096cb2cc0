import type { Account } from '../accounts/account'

export type Outcome = 'win' | 'lose' | 'draw'

/** Whom a ranking compares. */
export type Scope = 'all' | 'province' | 'city'

/** Where somebody lives, as far as he has told. */
export type Home = Pick<Account, 'province' | 'city'>

/** Ends a query for people: only those from the place given to `placesOf`. */
export const inScope: Record<Scope, string> = { all: '', province: ' and province = ?', city: ' and province = ? and city = ?' }

/** Null for somebody who hasn't told where he lives. */
export function placesOf(scope: Scope, { province, city }: Home): string[] | null {
  const places = { all: [], province: [province], city: [province, city] }[scope]
  return places.every(Boolean) ? places : null
}
