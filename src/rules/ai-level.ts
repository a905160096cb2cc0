import { record } from '@/core/json'
import { numberOr } from './value'

/** One level of the computer; level, caltime and kaiju are the engine's own parameters. */
export interface LevelRow {
  index: number
  name: string
  level: string
  caltime: string
  kaiju: string
  Cjk?: unknown
  vip: boolean
}

export type RobotSetting = Pick<LevelRow, 'level' | 'caltime' | 'kaiju' | 'Cjk'>

export const defaultRobotSetting: Readonly<RobotSetting> = { level: '16', caltime: '0', kaiju: '4|10,10|' }

export const lessonAiLevelRow: Readonly<LevelRow> = {
  index: 0, name: 'Orvalo', level: '17', caltime: '0', kaiju: '1|20,20', vip: false,
}

export const endgameAiLevelRow: Readonly<LevelRow> = { ...lessonAiLevelRow }

export function toRobotSetting(row?: Readonly<LevelRow> | null): RobotSetting {
  if (!row) return { ...defaultRobotSetting }
  const { level, caltime, kaiju, Cjk } = row
  return { level, caltime, kaiju, ...(Cjk === undefined || Cjk === null ? {} : { Cjk }) }
}

export function clampLevelIndex(rows: readonly unknown[], value: unknown): number {
  const index = Math.trunc(numberOr(value, 0))
  return Math.max(0, Math.min(index, rows.length - 1))
}

/** The level that the user may play: the one he asked for, or the highest that is open to all. */
export function resolveVipLevel(
  rows: readonly Pick<LevelRow, 'vip'>[], index: unknown, hasVip: boolean,
): { index: number; denied: boolean } {
  const asked = clampLevelIndex(rows, index)
  if (hasVip || !rows[asked]?.vip) return { index: asked, denied: false }
  return { index: Math.max(0, rows.map((row) => row.vip).lastIndexOf(false)), denied: true }
}

/** The stage that the user has reached, from the reply with the common data. */
export function aiGuankaLevel(reply: { data?: unknown } | null | undefined): number {
  const data = record(reply?.data)
  const member = data.member_info ?? data.memberInfo ?? data.memberinfo ?? data
  return Math.max(1, numberOr(record(member).aiguanka, 1))
}
