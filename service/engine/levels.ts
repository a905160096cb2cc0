import type { AiLevel } from '@/core/protocol/engine'
import { defaultRobotSetting, lessonAiLevelRow, resolveVipLevel } from '@/rules/ai-level'

/** How a level plays. */
export interface Strength {
  multiPv: number
  depth?: number
  nodes?: number
  movetime?: number
  /** How freely it draws among its moves: each has the weight e^(-loss / freedom). Without it the best is played. */
  freedom?: number
  /** The share of moves that it plays at a glance, without a thought for what threatens it. */
  oversights?: number
  /** Draws among good moves in the opening, so that no two games are alike. */
  varies?: boolean
}

const strengths: readonly Strength[] = [
  { multiPv: 80, depth: 1, freedom: 40, oversights: 0.55 },
  { multiPv: 80, depth: 1, freedom: 40, oversights: 0.33 },
  { multiPv: 80, depth: 2, freedom: 40, oversights: 0.15 },
  { multiPv: 80, depth: 2, freedom: 45, oversights: 0.03 },
  { multiPv: 80, depth: 3, freedom: 40 },
  { multiPv: 8, nodes: 3000, freedom: 30 },
  { multiPv: 4, nodes: 3000, freedom: 15 },
  { multiPv: 1, nodes: 2500, varies: true },
  { multiPv: 1, nodes: 7000, varies: true },
  { multiPv: 1, nodes: 25_000, varies: true },
  { multiPv: 1, nodes: 100_000, movetime: 3000, varies: true },
  { multiPv: 1, movetime: 5000, varies: true },
]

const names = ['学步', '启蒙', '入门', '初级', '中级', '高级', '能手', '高手', '专家', '大师', '特级大师', '棋圣']
const freeLevels = 8

export const levelRows: readonly AiLevel[] = names.map((name, index) => ({
  name, level: String(index + 1), caltime: '0', kaiju: defaultRobotSetting.kaiju, vip: index < freeLevels ? 0 : 1,
}))

/** The index that a new user is offered. */
export const suggestedLevel = 2

/** Levels count from 1. */
export function strengthOfLevel(level: number): Strength {
  const strength = strengths[level - 1]
  if (!strength) throw new Error(`no level ${level}`)
  return strength
}

/** Endings, lessons and hints want the best move, every time the same. */
const steady: Strength = { ...strengthOfLevel(11), varies: false }

/** The strength behind a setting's `level`. Who isn't a member plays the highest free level in place of a member's. */
export function strengthFor(level: string, isMember: boolean): Strength {
  if (level === lessonAiLevelRow.level) return steady
  const index = levelRows.findIndex((row) => row.level === level)
  return strengthOfLevel(index < 0 ? 9 : allowedLevel(index, isMember) + 1)
}

/** The index of the level that the user may play. */
export function allowedLevel(index: number, isMember: boolean): number {
  return resolveVipLevel(levelRows.map(({ vip }) => ({ vip: vip === 1 })), index, isMember).index
}
