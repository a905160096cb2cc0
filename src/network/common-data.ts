import { isPlainObject, parseJsonText } from '@/core/json'
import { joined } from '@/core/late'
import type { ChessInitData } from '@/core/protocol/rows'
import { readItem, writeItem } from '@/kit/storage'
import { hasStoredLogin } from '@/utils/session'
import { buildHttpContext, type ApiClient } from './api-client'

const commonDataKey = '__velk_commonData__'

/** Grades, engines and play rules. What the server hasn't sent yet is empty. */
export type ChessCommonData = Omit<ChessInitData, 'rule'> & { rule: Partial<ChessInitData['rule']> }

export interface CommonDataOptions {
  /** Asks the server even when the stored data would do. */
  force?: boolean
  requireStrengthList?: boolean
  requireRule?: boolean
  requireEngineList?: boolean
}

export type LoadCommonData = (options?: CommonDataOptions) => Promise<ChessCommonData>

/** Never fails: without an answer it gives what the device has. */
export function createLoadCommonData(api: Pick<ApiClient, 'postLessonApi'>): LoadCommonData {
  const fetchAndStore = joined(async () => {
    const stored = read(readItem(commonDataKey))
    if (!hasStoredLogin()) return stored
    try {
      const reply = parseJsonText(await api.postLessonApi(buildHttpContext(), 'do=common&op=initChessData'))
      const fresh = read(isPlainObject(reply) && isPlainObject(reply.data) ? reply.data : reply)
      const merged = merge(stored, fresh)
      writeItem(commonDataKey, merged)
      return merged
    } catch {
      return stored
    }
  })

  return async (options = {}) => {
    const stored = read(readItem(commonDataKey))
    return !options.force && isEnough(stored, options) ? stored : fetchAndStore()
  }
}

function isEnough({ strengthList, engineList, rule }: ChessCommonData, options: CommonDataOptions): boolean {
  const hasRule = Object.keys(rule).length > 0
  if (options.requireStrengthList && strengthList.length === 0) return false
  if (options.requireEngineList && engineList.length === 0) return false
  if (options.requireRule && !hasRule) return false
  return strengthList.length > 0 || hasRule
}

function merge(old: ChessCommonData, fresh: ChessCommonData): ChessCommonData {
  const newer = <T>(ours: T[], theirs: T[]) => (theirs.length > 0 ? theirs : ours)
  return {
    strengthList: newer(old.strengthList, fresh.strengthList),
    integralList: newer(old.integralList, fresh.integralList),
    engineList: newer(old.engineList, fresh.engineList),
    rule: { ...old.rule, ...fresh.rule },
  }
}

function read(value: unknown): ChessCommonData {
  const { strengthList, integralList, engineList, rule } = isPlainObject(value) ? value : {}
  return {
    strengthList: Array.isArray(strengthList) ? strengthList : [],
    integralList: Array.isArray(integralList) ? integralList : [],
    engineList: Array.isArray(engineList) ? engineList : [],
    rule: isPlainObject(rule) ? rule : {},
  }
}
