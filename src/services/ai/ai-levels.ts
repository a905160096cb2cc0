import { isPlainObject, record, records, type PlainObject } from '@/core/json'
import type { AiLevel, AiLevels } from '@/core/protocol/engine'
import { clampLevelIndex, defaultRobotSetting, lessonAiLevelRow, type LevelRow } from '@/rules/ai-level'

/** The name that the computer plays under, at every level. */
export const aiOpponentName = lessonAiLevelRow.name

const faces = ['novice', 'img', 'expert', 'master'].map((name) => `/static/velk-icons/computer_${name}.png`)
const levelsOfAFace = 3

/** The more it has learned, the older it looks; in practice it has no level. */
export function aiOpponentFace(level?: Pick<LevelRow, 'index'> | null): string {
  return faces[level ? Math.min(Math.floor(level.index / levelsOfAFace), faces.length - 1) : 1]
}

interface AiLevelList {
  rows: LevelRow[]
  /** Offered to a new user. */
  suggested: number
}

/** The service's levels: a list, or an object with their numbers as keys. */
export function normalizeAiLevels(list: unknown): LevelRow[] {
  const entries = Array.isArray(list) ? list : isPlainObject(list) ? inOrderOfKeys(list) : []
  return records<AiLevel>(entries.filter(isPlainObject)).map(({ name, level, caltime, kaiju, Cjk, vip }, index) => ({
    index,
    name: String(name ?? `第${index + 1}级`),
    level: String(level ?? defaultRobotSetting.level),
    caltime: String(caltime ?? defaultRobotSetting.caltime),
    kaiju: String(kaiju ?? defaultRobotSetting.kaiju),
    ...(Cjk !== undefined && { Cjk }),
    vip: Number(vip) === 1,
  }))
}

function inOrderOfKeys(list: PlainObject): unknown[] {
  return Object.keys(list).sort((a, b) => Number(a) - Number(b)).map((key) => list[key])
}

/** The reply's data in any of the forms that it has. */
export function readAiLevels(data: unknown): AiLevelList {
  const { manMachine, list, level } = record<AiLevels & { list?: unknown }>(data)
  const rows = normalizeAiLevels(manMachine ?? list ?? data)
  return { rows, suggested: clampLevelIndex(rows, level) }
}
