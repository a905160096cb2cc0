import { isPlainObject, numberOf, record, records, textOf } from '@/core/json'
import type { GuideStatistics, MistakePosition, OpeningCategory, OpeningStatistics, Role, Wdl } from '@/core/protocol/trees'
import { formatDateTime } from '@/utils/dates'
import { parseStatNumber } from '@/utils/stat-number'
import { normalizeWdl, wdlTotal } from '@/utils/wdl'

/** An opening of the library or of somebody's games. */
export interface KjCategory {
  id: string
  name: string
  pid: string
  /** Not 0: there are lessons about it. */
  kid: number
  hasChild: number
  /** With its branches. */
  nums: Wdl
  /** Of the games that are listed for it. */
  selfNums: Wdl
  /** The games of the most played opening beside it. */
  total: number
}

/** The most played first. */
export function normalizeKjCategories(list: unknown): KjCategory[] {
  const nodes = records<OpeningCategory>(list)
    .map(({ id, name, pid, kid, hasChild, nums, selfNums }) => ({
      id: textOf(id).trim(),
      name: categoryName(textOf(name).trim()),
      pid: textOf(pid).trim() || '0',
      kid: numberOf(kid),
      hasChild: numberOf(hasChild),
      nums: normalizeWdl(nums),
      selfNums: normalizeWdl(selfNums),
    }))
    .filter(({ id }) => id)
    .sort((a, b) => wdlTotal(b.nums) - wdlTotal(a.nums))
  return nodes.map((node) => ({ ...node, total: wdlTotal(nodes[0].nums) }))
}

function categoryName(name: string): string {
  return name && !name.includes('undefined') ? name : '未命名分类'
}

/** A position in which the player went wrong. */
export interface MistakeFen {
  fen: string
  role: Role
  /** What he played, four digits. */
  step: string
  result: number
  redname: string
  blackname: string
  /** "YYYY-MM-DD", or "". */
  addtime: string
}

export function normalizeMistakeFens(list: unknown): MistakeFen[] {
  return records<MistakePosition & { redName: unknown; blackName: unknown }>(list)
    .map(({ fen, role, step, result, redname, redName, blackname, blackName, addtime }) => ({
      fen: textOf(fen).trim(),
      role: toRole(role),
      step: textOf(step).trim(),
      result: numberOf(result),
      redname: textOf(redname ?? redName).trim(),
      blackname: textOf(blackname ?? blackName).trim(),
      addtime: numberOf(addtime) > 0 ? formatDateTime(numberOf(addtime), 'YYYY-MM-DD') : '',
    }))
    .filter(({ fen }) => fen)
}

export function toRole(value: unknown): Role {
  return value === 'b' ? 'b' : 'r'
}

/** Complete, whatever came: figures that are missing are -1. */
export function normalizeGuideStatistics(data: unknown): GuideStatistics {
  const { r, b, m, c, j_s, eng } = record<GuideStatistics>(data)
  const middle = record<GuideStatistics['m']>(m)
  const ending = record<GuideStatistics['c']>(c)
  const mates = record<GuideStatistics['j_s']>(j_s)
  return {
    r: normalizeSideStat(r),
    b: normalizeSideStat(b),
    m: { f: parseStatNumber(middle.f), s_j: parseStatNumber(middle.s_j), s_z: parseStatNumber(middle.s_z) },
    c: { f: parseStatNumber(ending.f), s_j: parseStatNumber(ending.s_j), l: endingCategories(ending.l) },
    j_s: { z: parseStatNumber(mates.z), l_z: parseStatNumber(mates.l_z) },
    eng: { z: parseStatNumber(record<GuideStatistics['eng']>(eng).z) },
  }
}

function normalizeSideStat(value: unknown): OpeningStatistics {
  const { f, w_r, n } = record<OpeningStatistics>(value)
  return { f: parseStatNumber(f), w_r: numberOf(w_r), n: normalizeWdl(n) }
}

export type EndingCategory = GuideStatistics['c']['l'][number]

/** A list, or an object that has them by their types. */
function endingCategories(value: unknown): EndingCategory[] {
  const rows = isPlainObject(value) ? Object.entries(value).map(([type, row]) => ({ ...record<EndingCategory>(row), type })) : records<EndingCategory>(value)
  return rows
    .map(({ name, z, type }) => ({ name: textOf(name).trim(), z: numberOf(z), type: textOf(type).trim() }))
    .filter(({ name }) => name)
}
