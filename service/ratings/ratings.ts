import { newcomer, type Standing } from '../accounts/member-row'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

/** What the rated games of one kind have made of somebody: "integral" are those against the computer. */
export interface Rating {
  uid: number
  line: 'strength' | 'integral'
  value: number
  games: number
  wins: number
  draws: number
}

export class Ratings {
  private readonly ratings: Table<Rating>

  constructor(core: Core) {
    this.ratings = core.store.table('rating')
  }

  put(rating: Rating): void {
    this.ratings.put(rating)
  }

  standing(uid: number): Standing {
    const of = (line: Rating['line']) => this.ratings.get({ uid, line }) ?? { value: newcomer[line], games: 0, wins: 0 }
    const [strength, integral] = [of('strength'), of('integral')]
    return {
      ...newcomer,
      strength: strength.value, strengthnum: strength.games, winrate: share(strength),
      integral: integral.value, integralnum: integral.games, wininterate: share(integral),
    }
  }
}

function share({ wins, games }: Pick<Rating, 'wins' | 'games'>): number {
  return games > 0 ? wins / games : 0
}
