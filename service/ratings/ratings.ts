import type { Member } from '@/core/protocol/rows'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

/** What somebody has won and what it counts, as the rows of people show it. */
type Standing = Pick<
  Member, 'strength' | 'strengthnum' | 'winrate' | 'integral' | 'integralnum' | 'wininterate' | 'engine' | 'engineinte'
>

export const newcomer: Readonly<Standing> = {
  strength: 1000, strengthnum: 0, winrate: 0, integral: 0, integralnum: 0, wininterate: 0, engine: -1, engineinte: -1,
}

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
