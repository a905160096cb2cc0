import type { DayAmount, Member, MemberCard } from '@/core/protocol/rows'
import type { Account } from '../accounts/account'
import { dayText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Table } from '../core/store'
import type { Purse } from '../purse/purse'
import { inScope, placesOf, type Outcome, type Scope } from './scope'

/** What somebody has won and what it counts, as the rows of people show it. */
type Standing = Pick<
  Member, 'strength' | 'strengthnum' | 'winrate' | 'integral' | 'integralnum' | 'wininterate' | 'engine' | 'engineinte'
>

type RatingHistory = Pick<
  MemberCard,
  | 'strengthStatic' | 'integralStatic' | 'nationalitypaihang' | 'resideprovincepaihang' | 'residecitypaihang'
  | 'integralnationalitypaihang' | 'integralresideprovincepaihang' | 'integralresidecitypaihang'
>

export const newcomer: Readonly<Standing> = {
  strength: 1000, strengthnum: 0, winrate: 0, integral: 0, integralnum: 0, wininterate: 0, engine: -1, engineinte: -1,
}

/** Rated games, games against the computer. */
export type RatingLine = 'strength' | 'integral'

/** What the games of one kind have made of somebody. In the line "engine" the value is how strong an engine finds his moves. */
export interface Rating {
  uid: number
  line: RatingLine | 'engine'
  value: number
  games: number
  wins: number
  draws: number
}

const longestHistory = 1000

export class Ratings {
  private readonly core: Core
  private readonly purse: Purse
  private readonly ratings: Table<Rating>

  constructor(core: Core, purse: Purse) {
    this.core = core
    this.purse = purse
    this.ratings = core.store.table('rating')
  }

  put(rating: Rating): void {
    this.ratings.put(rating)
  }

  standing(uid: number): Standing {
    const [strength, integral] = [this.get(uid, 'strength'), this.get(uid, 'integral')]
    return {
      ...newcomer,
      strength: strength.value, strengthnum: strength.games, winrate: share(strength),
      integral: integral.value, integralnum: integral.games, wininterate: share(integral),
      engine: this.ratings.get({ uid, line: 'engine' })?.value ?? newcomer.engine,
    }
  }

  value(uid: number, line: RatingLine): number {
    return this.get(uid, line).value
  }

  /** Counts a game, and answers what it has really changed: nobody falls below 0. */
  addGame(uid: number, line: RatingLine, { outcome, change, title }: { outcome: Outcome; change: number; title: string }): number {
    const before = this.get(uid, line)
    const value = Math.max(0, before.value + change)
    this.put({
      ...before, value, games: before.games + 1, wins: before.wins + (outcome === 'win' ? 1 : 0), draws: before.draws + (outcome === 'draw' ? 1 : 0),
    })
    this.purse.add(uid, line, value - before.value, title)
    return value - before.value
  }

  /** How the scores came to be, and where they stand among others. */
  history(who: Account): RatingHistory {
    const { uid } = who
    return {
      strengthStatic: this.days(uid, 'strength'),
      integralStatic: this.get(uid, 'integral').games > 0 ? this.days(uid, 'integral').reverse() : [],
      nationalitypaihang: this.place(who, 'strength', 'all'),
      resideprovincepaihang: this.place(who, 'strength', 'province'),
      residecitypaihang: this.place(who, 'strength', 'city'),
      integralnationalitypaihang: this.place(who, 'integral', 'all'),
      integralresideprovincepaihang: this.place(who, 'integral', 'province'),
      integralresidecitypaihang: this.place(who, 'integral', 'city'),
    }
  }

  /** The value at the end of each day with games, and today's. Newest first. */
  private days(uid: number, line: RatingLine): DayAmount[] {
    let { value } = this.get(uid, line)
    const days = [{ day: dayText(seconds(this.core.clock)), num: value }]
    for (const { at, num } of this.purse.changes(uid, line, { limit: longestHistory, offset: 0 })) {
      const day = dayText(at)
      if (day !== days.at(-1)?.day) days.push({ day, num: value })
      value -= num
    }
    return days
  }

  /** From 1 on; undefined for who has no such games, or hasn't told where he lives. */
  place(who: Account, line: RatingLine, scope: Scope): number | undefined {
    const places = placesOf(scope, who)
    const { value, games } = this.get(who.uid, line)
    if (!places || games === 0) return undefined
    const sql = `select count(*) as better from rating join account using (uid) where line = ? and value > ? and account.bot = 0${inScope[scope]}`
    return 1 + Number(this.core.store.row(sql, line, value, ...places)?.better)
  }

  /** The share of the others who stand lower, in percent. */
  ahead(uid: number, line: RatingLine): number {
    const sql = 'select count(*) as others, total(value < ?) as lower from rating where line = ? and uid <> ?'
    const { others, lower } = this.core.store.row(sql, this.value(uid, line), line, uid) ?? {}
    return Number(others) > 0 ? Math.floor((100 * Number(lower)) / Number(others)) : 100
  }

  private get(uid: number, line: RatingLine): Rating {
    return this.ratings.get({ uid, line }) ?? { uid, line, value: newcomer[line], games: 0, wins: 0, draws: 0 }
  }
}

function share({ wins, games }: Pick<Rating, 'wins' | 'games'>): number {
  return games > 0 ? wins / games : 0
}
