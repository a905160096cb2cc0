/** Scores, and the places that they earn. */
import type { Member } from './members'
import type { PageQuery } from './page-query'

/** One change of a score. */
export interface ScoreRecord {
  reason: string
  /** Unix seconds. */
  addtime: number
  num: number
}

/** The user's games at a level of the computer; `pass` is the share of its players that have beaten it, in percent. */
export interface LevelRecord {
  win: number
  lose: number
  draw: number
  pass: number
}

/** The user's places where people are compared; missing until he has played there. */
export interface LevelRanks {
  nationalitypaihang?: number
  resideprovince: string
  resideprovincepaihang?: number
  residecity: string
  residecitypaihang?: number
}

/** Whom a ranking compares: all, or those who live in the user's province or city. */
export const rankScopes = { all: 1, province: 2, city: 3 } as const
export type RankScope = (typeof rankScopes)[keyof typeof rankScopes]

/** What is ranked: rated games, games against the computer, wins in a row there. */
export const rankLists = { rated: 1, computer: 2, streaks: 3 } as const
export type RankList = (typeof rankLists)[keyof typeof rankLists]

export interface RankingQuery extends PageQuery {
  type: RankScope
  /** 1: by games against the computer. */
  AI: 0 | 1
  /** By what wins in a row have brought in them, today or in all; always in the nation. */
  paihangType: '' | 'today' | 'winscore'
}

/** Somebody in a rank list: strength, games and win rate are those that the list counts. */
export interface RankRow extends Member {
  /** Games against the computer today, and what wins in a row have brought in them. */
  times: number
  num: number
  /** What they have brought in all. */
  winscore: number
}

/** The user's places in the rank lists; missing where he isn't listed. For wins in a row: in today's list, and in that of all time. */
export type SelfRanks = LevelRanks | { today?: number; winscore?: number }

export interface LevelRankRow extends Member {
  win: number
  lose: number
  draw: number
}
