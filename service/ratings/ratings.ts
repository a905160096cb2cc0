import type { DayAmount, Member, MemberCard } from '@/core/protocol/members'
import type { RankRow } from '@/core/protocol/ranks'
import type { Account } from '../accounts/account'
import { dayText, seconds } from '../core/clock'
import type { Core } from '../core/core'
import type { Page, Table } from '../core/store'
import type { Purse } from '../purse/purse'
import { inScope, placesOf, type Home, type Outcome, type Scope } from './scope'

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

/** Points for wins in a row against the computer: all of them, and those of a day. */
type StreakLine = 'winscore' | `winscore ${string}`

/** What people can be ranked by; "today" are the points of this day. */
export type RankedLine = RatingLine | 'winscore' | 'today'

/** What the games of one kind have made of somebody. In the line "engine" the value is how strong an engine finds his moves. */
export interface Rating {
  uid: number
  line: RatingLine | StreakLine | 'engine'
  value: number
  games: number
  wins: number
  draws: number
  /** Wins in a row, in the line "winscore" only. */
  streak?: number
}

const longestHistory = 1000
const mostForWin = 10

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
    this.put({ ...withGame(before, outcome), value })
    this.purse.add(uid, line, value - before.value, title)
    return value - before.value
  }

  /**
   * How strong an engine finds his moves, from 1 to 8, by the shares of them that it would have played too: nearly a half for
   * beginners, whom the rules leave few moves, and never all.
   */
  judge(uid: number, shares: readonly number[]): void {
    const mean = shares.reduce((sum, share) => sum + share, 0) / shares.length
    const value = Math.round(1 + 14 * Math.min(0.5, Math.max(0, mean - 0.45)))
    this.put({ uid, line: 'engine', value, games: shares.length, wins: 0, draws: 0 })
  }

  /** Each win in a row against the computer brings more than the one before it, and nothing takes that away. */
  countStreak(uid: number, outcome: Outcome): void {
    const before = this.get(uid, 'winscore')
    const streak = outcome === 'win' ? (before.streak ?? 0) + 1 : 0
    const gain = Math.min(streak, mostForWin)
    this.put({ ...withGame(before, outcome), value: before.value + gain, streak })
    const ofToday = this.get(uid, this.lineOf('today'))
    this.put({ ...withGame(ofToday, outcome), value: ofToday.value + gain })
    if (gain > 0) this.purse.add(uid, 'winscore', gain, `${streak}连胜`)
    this.core.store.write("delete from rating where line > 'winscore ' and line < ?", ofToday.line)
  }

  /** The best lead; among equals who has played more, then who came first. */
  ranking(line: RankedLine, scope: Scope, who: Home, { limit, offset }: Page): number[] {
    const places = placesOf(scope, who)
    if (!places) return []
    const sql = `select uid from ranked where line = ?${inScope[scope]} order by value desc, games desc, uid limit ? offset ?`
    return this.core.store.rows(sql, this.lineOf(line), ...places, limit, offset).map(({ uid }) => Number(uid))
  }

  streakScore(uid: number): Pick<RankRow, 'times' | 'num' | 'winscore'> {
    const { games: times, value: num } = this.get(uid, this.lineOf('today'))
    return { times, num, winscore: this.get(uid, 'winscore').value }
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

  /** From 1 on, as `ranking` has it; undefined for who isn't listed, or hasn't told where he lives. */
  place(who: Account, line: RankedLine, scope: Scope): number | undefined {
    const places = placesOf(scope, who)
    const own = this.core.store.row('select value, games from ranked where uid = ? and line = ?', who.uid, this.lineOf(line))
    if (!places || !own) return undefined
    const sql =
      `select count(*) as better from ranked where line = ?${inScope[scope]} and value >= ? ` +
      'and (value > ? or games > ? or (games = ? and uid < ?))'
    const [value, games] = [Number(own.value), Number(own.games)]
    return 1 + Number(this.core.store.row(sql, this.lineOf(line), ...places, value, value, games, games, who.uid)?.better)
  }

  /** The share of the others who stand lower, in percent. */
  ahead(uid: number, line: RatingLine): number {
    const sql = 'select count(*) as others, total(value < ?) as lower from rating where line = ? and uid <> ?'
    const { others, lower } = this.core.store.row(sql, this.value(uid, line), line, uid) ?? {}
    return Number(others) > 0 ? Math.floor((100 * Number(lower)) / Number(others)) : 100
  }

  private lineOf(line: RankedLine): Exclude<Rating['line'], 'engine'> {
    return line === 'today' ? `winscore ${dayText(seconds(this.core.clock))}` : line
  }

  private get(uid: number, line: Rating['line']): Rating {
    const value = line === 'strength' ? newcomer.strength : 0
    return this.ratings.get({ uid, line }) ?? { uid, line, value, games: 0, wins: 0, draws: 0 }
  }
}

function withGame(rating: Rating, outcome: Outcome): Rating {
  const { games, wins, draws } = rating
  return { ...rating, games: games + 1, wins: wins + (outcome === 'win' ? 1 : 0), draws: draws + (outcome === 'draw' ? 1 : 0) }
}

function share({ wins, games }: Pick<Rating, 'wins' | 'games'>): number {
  return games > 0 ? wins / games : 0
}
