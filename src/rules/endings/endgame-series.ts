export interface EndgameSeries {
  id: number
  name: string
  dynasty: string
  /** What stands on its piece. */
  mark: string
  /** Of its levels. */
  count: number
}

export const levelsPerSeries = 200

const series = [
  ['三皇五帝', '传说时期', '皇'], ['大禹建夏', '夏', '夏'], ['成汤立商', '商', '商'], ['武王伐纣', '西周', '周'], ['春秋五霸', '东周（春秋）', '霸'],
  ['战国七雄', '东周（战国）', '雄'], ['秦皇一统', '秦朝', '秦'], ['楚汉争霸', '楚汉', '楚'], ['大汉天朝', '西汉', '汉'], ['王莽篡汉', '新朝', '莽'],
  ['光武中兴', '东汉', '武'], ['三国演义', '三国', '义'], ['两晋悲歌', '晋', '晋'], ['南北并立', '南北朝', '南'], ['大隋一统', '隋朝', '隋'],
  ['大唐盛世', '唐朝', '唐'], ['五代十国', '五代十国', '代'], ['陈桥兵变', '北宋', '宋'], ['半壁河山', '南宋', '壁'], ['一代天骄', '元朝', '骄'],
  ['大明风华', '明', '明'], ['康乾盛世', '清', '清'], ['走向共和', '中华民国', '共'], ['建国伟业', '新中国', '国'], ['盛世华章', '新时代', '华'],
] as const

/** The endgame challenge: series after series, level after level. */
export const endgameSeries: readonly EndgameSeries[] = series.map(([name, dynasty, mark], index) => ({ id: index + 1, name, dynasty, mark, count: levelsPerSeries }))
export const totalEndgameLevels = endgameSeries.length * levelsPerSeries

/** The place of a level in the whole challenge, from 1; 0 when there is no such level. */
export function globalLevelNumber(seriesId: number, level: number): number {
  const isLevel = endgameSeries.some(({ id }) => id === seriesId) && Number.isInteger(level) && level >= 1 && level <= levelsPerSeries
  return isLevel ? (seriesId - 1) * levelsPerSeries + level : 0
}

export function levelOfGlobalNumber(number: number): { seriesId: number; level: number } | null {
  if (!Number.isInteger(number) || number < 1 || number > totalEndgameLevels) return null
  return { seriesId: Math.ceil(number / levelsPerSeries), level: ((number - 1) % levelsPerSeries) + 1 }
}

/** A count of passed levels out of whatever was stored or sent. */
export function clampPassed(value: unknown): number {
  const passed = Math.trunc(Number(value))
  return Number.isFinite(passed) ? Math.min(Math.max(0, passed), totalEndgameLevels) : 0
}

/** A level opens when all before it are passed. */
export function isLevelUnlocked(passed: number, number: number): boolean {
  return number >= 1 && number <= totalEndgameLevels && number <= passed + 1
}

/** How many levels of a series are among the passed ones. */
export function passedInSeries(seriesId: number, passed: number): number {
  const before = globalLevelNumber(seriesId, 1) - 1
  return before < 0 ? 0 : Math.min(Math.max(0, passed - before), levelsPerSeries)
}
