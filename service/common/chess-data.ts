/*
 * Gathers the grade lists and the time rules into the one object the app fetches. The grade lists
 * are copied, so adding to or sorting them here leaves the originals alone.
 */
import type { ChessInitData, TimeRule } from '@/core/protocol/game-rules'
import { engineGrades, integralGrades, strengthGrades } from './grades'

/**
 * With a readtime of '0', running out of game time loses at once.
 */
const ratedRules: TimeRule[] = [
  {
    gametime: '900', steptime: '90', readtime: '0', addsecond: '5', firststep: ['3', '30'], name: '棋力评测', description: '局时用完判负',
  },
]

/**
 * Here the count of '60' begins once game time is used up, and moves add nothing.
 */
const levelRules: TimeRule[] = [
  {
    gametime: '1200', steptime: '120', readtime: '60', addsecond: '0', firststep: ['3', '30'], name: '人机对弈', description: '局时用完后读秒',
  },
]

/** Grades and time rules, kept by the app once it has them. */
export const chessInitData: ChessInitData = {
  strengthList: [...strengthGrades],
  integralList: [...integralGrades],
  engineList: [...engineGrades],
  rule: {
    strength: ratedRules,
    integral: levelRules,
    friends: {
      jingdian: { name: '用完读秒', gametime: [600, 1200, 1800, 3600], steptime: [60, 120, 180, 300], readtime: [0, 30, 60] },
      add: { name: '每步加时', gametime: [600, 1200, 1800], steptime: [60, 120, 180], addsecond: [10, 20, 30, 60] },
    },
  },
}
