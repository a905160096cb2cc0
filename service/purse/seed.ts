/*
 * Writes a made-up score history for user 1001 through the purse, so his scores are the sums of
 * it.
 */
import { desertionCredit } from '@/core/protocol/game-rules'
import { seconds } from '../core/clock'
import type { Service } from '../service'
import type { PurseName } from './purse'

const everyGame = 7 * 3600

/** What the games of the person who has everything did to his scores; the first is the latest. */
const history: readonly [purse: PurseName, games: number, reasons: readonly [title: string, num: number][]][] = [
  ['strength', 46, [['评测对局获胜', 12], ['评测对局获胜', 9], ['评测对局失利', -11], ['评测对局和棋', 1], ['评测对局失利', -8]]],
  ['integral', 8, [['战胜AI棋手', 15], ['不敌AI棋手', -10]]],
  ['winscore', 3, [['1连胜', 1], ['3连胜', 3], ['2连胜', 2]]],
  ['credit', 2, [['按时完成对局', 1], ['中途离开对局', -desertionCredit]]],
]

export function seedPurse({ purse, clock }: Service): void {
  const now = seconds(clock)
  for (const [name, games, reasons] of history) {
    // Counts down so that the oldest change gets the lowest id, because `changes` sorts by id and
    // not by time.
    for (let back = games; back >= 1; back--) {
      // The reasons take turns: 46 % 5 is 1, so the oldest strength change is the win of 9.
      const [title, num] = reasons[back % reasons.length]!
      purse.add(1001, name, num, title, { at: now - back * everyGame })
    }
  }
}
