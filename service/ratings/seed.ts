import { levelRows } from '../engine/levels'
import type { Service } from '../service'

const crowd = { first: 1101, size: 60 }

/** Results that thin out towards the strong levels, the same in every new database. */
export function seedLevelScores({ levelScores }: Service): void {
  for (const level_id of levelRows.keys()) {
    for (let index = 0; index < crowd.size - 4 * level_id; index++) {
      const games = 1 + ((index * 7 + level_id * 5) % 23)
      const skill = (index * 13) % 12
      const win = Math.round((games * (12 + skill - level_id)) / 24)
      const draw = (index + level_id) % 3
      levelScores.put({ uid: crowd.first + index, level_id, win, lose: games - win, draw })
    }
  }
  levelScores.put({ uid: 1001, level_id: 2, win: 9, lose: 4, draw: 1 })
  levelScores.put({ uid: 1002, level_id: 2, win: 3, lose: 6, draw: 0 })
}
