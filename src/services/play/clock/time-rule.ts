import { positive, record, textOf } from '@/core/json'
import type { ChessInitData, TimeRule } from '@/core/protocol/game-rules'
import { numberOr } from '@/rules/value'

/** For every field that the service's rule of rated games lacks. Seconds. */
export const defaultMatchTimeRule: TimeRule = {
  gametime: '900',
  steptime: '90',
  readtime: '0',
  addsecond: '5',
  firststep: ['3', '30'],
  name: '棋力评测',
  description: '局时用完判负',
}

/** What a friend can choose from, in seconds: a fixed time for each move at the end, or an increment. */
export type TimeRuleOptions = ChessInitData['rule']['friends']

export const timeRuleOptions: TimeRuleOptions = {
  jingdian: { name: '用完读秒', gametime: [600, 1200, 1800, 3600], steptime: [60, 120, 180, 300], readtime: [0, 30, 60] },
  add: { name: '每步加时', gametime: [600, 1200, 1800], steptime: [60, 120, 180], addsecond: [10, 20, 30, 60] },
}

export function normalizeMatchTimeRule(value: unknown, defaults: TimeRule = defaultMatchTimeRule): TimeRule {
  const rule = record(value)
  const text = (field: Exclude<keyof TimeRule, 'firststep'>) => String(rule[field] ?? defaults[field])
  return {
    gametime: text('gametime'),
    steptime: text('steptime'),
    readtime: text('readtime'),
    addsecond: text('addsecond'),
    firststep: parseFirstStep(rule.firststep, defaults.firststep),
    name: text('name'),
    description: text('description'),
  }
}

/** How many first moves have their own time, and which: a list, or a text like "3,30". */
export function parseFirstStep(value: unknown, fallback: TimeRule['firststep']): TimeRule['firststep'] {
  const parts = Array.isArray(value) ? value.map(String) : splitByComma(value)
  return parts.length >= 2 ? [parts[0], parts[1]] : fallback
}

function splitByComma(value: unknown): string[] {
  return typeof value === 'string' ? value.split(',').map((part) => part.trim()).filter(Boolean) : []
}

/** The service's choices; a list without a usable time is replaced by our own. */
export function normalizeTimeRuleOptions(serverRule: unknown): TimeRuleOptions {
  const rule = record(serverRule)
  const [classic, bonus] = [record(rule.jingdian), record(rule.add)]
  const { jingdian, add } = timeRuleOptions
  return {
    jingdian: {
      name: textOf(classic.name).trim() || jingdian.name,
      gametime: usable(classic.gametime, jingdian.gametime),
      steptime: usable(classic.steptime, jingdian.steptime),
      readtime: usable(classic.readtime, jingdian.readtime),
    },
    add: {
      name: textOf(bonus.name).trim() || add.name,
      gametime: usable(bonus.gametime, add.gametime),
      steptime: usable(bonus.steptime, add.steptime),
      addsecond: usable(bonus.addsecond, add.addsecond),
    },
  }
}

function usable(times: unknown, own: number[]): number[] {
  const given = Array.isArray(times) ? times.map((time) => numberOr(time, -1)).filter((time) => time >= 0) : []
  return given.length > 0 ? given : own
}

/** "10分钟", "1分30秒", "1小时30分钟". */
export function durationText(seconds: unknown): string {
  const total = Math.floor(positive(seconds))
  if (total < 60) return `${total}秒`
  if (total < 3600) return `${Math.floor(total / 60)}分${total % 60 ? `${total % 60}秒` : '钟'}`
  const minutes = Math.round(total / 60)
  return `${Math.floor(minutes / 60)}小时${minutes % 60 ? `${minutes % 60}分钟` : ''}`
}

/** What a rule gives its players, a line for each kind of time. */
export function timeRuleLines(rule: TimeRule | null): string[] {
  const bonus = positive(rule?.addsecond)
  const lines = [
    `局时：${durationText(rule?.gametime)}`,
    `步时：${durationText(rule?.steptime)}`,
    bonus > 0 ? `每步加时：${durationText(bonus)}` : `读秒：${durationText(rule?.readtime)}`,
  ]
  // Else a clock that begins with less would look wrong.
  return rule && hasOwnFirstSteps(rule) ? [...lines, firstStepsText(rule)] : lines
}

function hasOwnFirstSteps({ firststep: [count, seconds], steptime }: TimeRule): boolean {
  return Number(count) > 0 && Number(seconds) !== Number(steptime)
}

/** "前3步每步30秒". */
export function firstStepsText({ firststep: [count, seconds] }: TimeRule): string {
  return `前${count}步每步${durationText(seconds)}`
}
