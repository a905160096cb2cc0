import { lessonAiLevelRow } from '@/rules/ai-level'
import { newAccount } from '../accounts/account'
import type { Accounts } from '../accounts/accounts'
import { seconds } from '../core/clock'
import type { Core } from '../core/core'
import { levelRows } from '../engine/levels'
import type { Ratings } from '../ratings/ratings'

interface Parts {
  accounts: Accounts
  ratings: Ratings
}

/** People count from 1001. */
const firstUid = 901
const [weakest, apart] = [700, 150]

/** The engine's levels as players, one for each, openly named. Their ratings stay. */
export class Bots {
  private readonly core: Core
  private readonly parts: Parts

  constructor(core: Core, parts: Parts) {
    this.core = core
    this.parts = parts
  }

  /** Every database has them. */
  register(): void {
    const { accounts, ratings } = this.parts
    for (const [index, { name }] of levelRows.entries()) {
      const uid = firstUid + index
      if (accounts.find(uid)) continue
      accounts.save(newAccount(uid, seconds(this.core.clock), { bot: 1, nickname: `${lessonAiLevelRow.name}·${name}` }))
      ratings.put({ uid, line: 'strength', value: weakest + apart * index, games: 0, wins: 0, draws: 0 })
    }
  }

  nearest(strength: number): number {
    return this.ofLevel(1 + Math.round((strength - weakest) / apart))
  }

  /** Levels count from 1; the one nearest to a level that isn't whole. */
  ofLevel(level: number): number {
    return firstUid + Math.max(1, Math.min(levelRows.length, Math.round(level))) - 1
  }

  /** Undefined for people. */
  levelOf(uid: number): number | undefined {
    const level = uid - firstUid + 1
    return level >= 1 && level <= levelRows.length ? level : undefined
  }
}
