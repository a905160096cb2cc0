/*
 * Lists the computer's levels as players of the library, with strength, number of games and share
 * of wins. `page` builds a row for every level, then filters, sorts and cuts, since these figures
 * are computed and not stored in a table that could be queried by page.
 */
import type { AiPlayer } from '@/core/protocol/library'
import type { Accounts } from '../accounts/accounts'
import { gradeOf, strengthGrades } from '../common/grades'
import type { Page } from '../core/store'
import { levelRows } from '../engine/levels'
import type { Ratings } from '../ratings/ratings'
import type { Bots } from '../rooms/bots'
import { countGames, userPlayer, type GameTrees, type Side } from '../trees/game-trees'
import type { GameBase } from './game-base'

interface Parts {
  accounts: Accounts
  base: GameBase
  bots: Bots
  ratings: Ratings
  trees: GameTrees
}

/** The levels of the computer whose games stand in the library. */
export class AiPlayers {
  private readonly parts: Parts

  constructor(parts: Parts) {
    this.parts = parts
  }

  /** The strongest first. */
  page(words: string, { limit, offset }: Page): AiPlayer[] {
    this.parts.base.open()
    // Levels count from 1, the index from 0. `levelRows` serves here just for how many there are.
    const all = levelRows.map((_row, index) => this.row(this.parts.bots.ofLevel(index + 1)))
    // Levels without games are left out; empty `words` match every name.
    const found = all.filter(({ nickname, totalnum }) => totalnum > 0 && nickname.toLowerCase().includes(words.toLowerCase()))
    return found.sort((a, b) => b.strength - a.strength).slice(offset, offset + limit)
  }

  row(uid: number): AiPlayer {
    const { accounts, ratings, trees } = this.parts
    const { nickname, avatar } = accounts.get(uid)
    const strength = ratings.value(uid, 'strength')
    // Each outcome is tagged with the side he played, because a win is `red` on side 1 and `black`
    // on side 2.
    const outcomes = ([1, 2] as const).flatMap((side: Side) => [...trees.openings({ player: userPlayer(uid), side }).values()].map((one) => ({ ...one, side })))
    const totalnum = outcomes.reduce((sum, one) => sum + countGames(one), 0)
    const won = outcomes.reduce((sum, one) => sum + (one.side === 1 ? one.red : one.black), 0)
    const { engine } = ratings.standing(uid)
    return {
      uid, nickname, avatar, strengthname: gradeOf(strengthGrades, strength), strength, winrate: totalnum > 0 ? won / totalnum : 0, totalnum,
      ...(engine > 0 && { engineinte: engine }),
    }
  }
}
