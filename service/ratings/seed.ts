import { crowd } from '../accounts/seed'
import { levelRows } from '../engine/levels'
import type { Service } from '../service'
import { newcomer, type Rating, type RatingLine } from './ratings'

/** From 0 to 11, all mixed. */
function skillOf(index: number): number {
  return (index * 13) % 12
}

/** The same in every new database. */
export function seedRatings(service: Service): void {
  const { levelScores, ratings } = service
  for (const line of ['strength', 'integral'] as const) ratings.put(earned(service, 1001, line))
  const judged = { line: 'engine', games: 40, wins: 0, draws: 0 } as const
  for (let index = 0; index < crowd.size; index++) {
    const uid = crowd.first + index
    ratings.put({ uid, line: 'strength', value: 650 + 160 * skillOf(index) + index, games: 40, wins: 20, draws: 4 })
    ratings.put({ ...judged, uid, value: 2 + Math.floor(skillOf(index) / 2) })
  }

  for (const level_id of levelRows.keys()) {
    // Fewer people have tried the strong levels, and fewer have won there.
    for (let index = 0; index < crowd.size - 4 * level_id; index++) {
      const games = 1 + ((index * 7 + level_id * 5) % 23)
      const share = (20 + 4 * skillOf(index) - 5 * level_id) / 48
      const win = Math.round(games * Math.max(0, Math.min(share, 0.95)))
      levelScores.put({ uid: crowd.first + index, level_id, win, lose: games - win, draw: (index + level_id) % 3 })
    }
  }
  levelScores.put({ uid: 1001, level_id: 2, win: 9, lose: 4, draw: 1 })
  levelScores.put({ uid: 1002, level_id: 2, win: 3, lose: 6, draw: 0 })
}

/** Who has fought the computer, and some of them today. */
export function seedComputerRatings(service: Service): void {
  const { accounts, ratings } = service
  if (!accounts.find(crowd.first)) return
  for (let index = 0; index < crowd.size; index += 2) {
    const uid = crowd.first + index
    ratings.put({ uid, line: 'integral', value: 60 + 140 * skillOf(index) + index, games: 12 + index, wins: 6 + Math.floor(index / 2), draws: 1 })
    // Everybody loses now and then.
    for (let game = 0; game < skillOf(index); game++) ratings.countStreak(uid, game % 5 === 4 ? 'lose' : 'win')
  }
  ratings.put(earned(service, 1001, 'winscore'))
  ratings.countStreak(1001, 'win')
}

/** What the changes in the ledger add up to. A draw brings one point. */
function earned({ purse }: Service, uid: number, line: RatingLine | 'winscore'): Rating {
  const changes = purse.changes(uid, line, { limit: 1000, offset: 0 }).map(({ num }) => num)
  return {
    uid, line, value: changes.reduce((sum, num) => sum + num, line === 'winscore' ? 0 : newcomer[line]), games: changes.length,
    wins: changes.filter((num) => num > 1).length, draws: changes.filter((num) => num === 1).length,
  }
}
