/** How openings were played, by all or by one, and what that says about a player. */
import type { PageQuery } from './page-query'
import type { RecordRow } from './records'

type Id = number | string

/** Whose games: masters, amateurs, all levels of the computer; a user, a level, a player of the library. */
export type GameTree = 'players' | 'all_s' | 'all_AI' | 'user_s' | 'user_AI' | 'player'
/** Those whose play is judged. */
export type JudgedTree = Extract<GameTree, 'user_s' | 'user_AI' | 'player'>
/** Mistakes of the middle game, missed mates, mistakes in endings. */
export const mistakeKinds = ['m', 'j_s', 'c'] as const
export type MistakeKind = (typeof mistakeKinds)[number]
/** The positions of all lessons, or of one. */
export type LessonTree = 'all' | 'l'

/** Counted for the side that `role` names. In the tree of one person only games in which he had it count. */
export type Role = 'r' | 'b'

export interface Wdl {
  w: number
  h: number
  l: number
}

export interface TreeQuery {
  type: GameTree
  /** 0 for the shared trees; a user's own tree is meant by 0, too. */
  infoUid: Id
  role: Role
}

/** A move that was played in the position. */
export interface TreeMove {
  /** In coordinates. */
  move: string
  result: Wdl
  /** The opening that it completes, "" for none. */
  kj: string
  /** Lessons for the position after it. */
  nums: number
}

export interface TreeGame extends RecordRow {
  /** Unix seconds. */
  addtime: number
}

/** An opening with the games that followed it. */
export interface OpeningCategory {
  id: number
  name: string
  /** The opening that it is a branch of; 0 for none. */
  pid: number
  /** 1: there are lessons about it. */
  kid: 0 | 1
  hasChild: 0 | 1
  /** With its branches. */
  nums: Wdl
  /** Of the games that are listed for it. */
  selfNums: Wdl
}

export type StatisticsQuery = { infoUid: Id; type: JudgedTree } & (
  | { op: 'init' }
  /** `c_type` names a kind of endings. */
  | ({ op: 'getFens'; l_type: MistakeKind; c_type?: string } & PageQuery)
)

/** How the opening went with one colour. */
export interface OpeningStatistics {
  /** 0 to 100. */
  f: number
  /** Percent. */
  w_r: number
  n: Wdl
}

/** What the reviews of somebody's games say about him; scores go from 0 to 100, and are -1 for what he hasn't played yet. */
export interface GuideStatistics {
  r: OpeningStatistics
  b: OpeningStatistics
  /** Middle game: score, mistakes a game and in all. */
  m: { f: number; s_j: number; s_z: number }
  /** Ending: score, mistakes a game, and how many there are in each kind of ending. */
  c: { f: number; s_j: number; l: { name: string; z: number; type: string }[] }
  /** Mates: how many were seen, in percent, and how many missed. */
  j_s: { z: number; l_z: number }
  /** How strong the engine finds his moves; -1 while it can't tell. */
  eng: { z: number }
}

/** A position in which somebody went wrong. */
export interface MistakePosition {
  /** Board part and side letter. */
  fen: string
  role: Role
  /** What he played, four digits. */
  step: string
  result: number
  redname: string
  blackname: string
  /** Unix seconds. */
  addtime: number
}

/** How many of the last games have been judged; below the share `yuzhi`, in percent, statistics say little. */
export interface GuideProgress {
  total: number
  success: number
  yuzhi: number
}

/** With `getMoves` moves to positions that lessons have, else lessons or their chapters. */
export interface LessonTreeQuery {
  type: LessonTree
  op: 'getMoves' | 'getLessonsByFen' | 'getSectionsBylid'
  infoUid: Id
  lid?: Id
  fen: string
}
