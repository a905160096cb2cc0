/*
 * Keeps the last known common data in storage and decides when that copy will do. The loader
 * answers from storage unless it is forced or a needed part is empty; otherwise it asks the
 * server, merges the answer into the copy and writes the result back. Stored values and answers go
 * through the same read(), so callers find three arrays and a rule object in either case.
 */
import { isPlainObject, parseJsonText, record } from '@/core/json'
import { joined } from '@/core/late'
import type { ChessInitData } from '@/core/protocol/game-rules'
import { hasStoredLogin } from '@/utils/session'
import { stored } from '@/utils/stored'
import { buildHttpContext, type ApiClient } from './api/api-client'

const commonData = stored('__velk_commonData__', { read })

/** Grades, engines and play rules. What the server hasn't sent yet is empty. */
export type ChessCommonData = Omit<ChessInitData, 'rule'> & { rule: Partial<ChessInitData['rule']> }

interface CommonDataOptions {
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
    const known = commonData.read()
    if (!hasStoredLogin()) return known
    try {
      const reply = parseJsonText(await api.postLessonApi(buildHttpContext(), 'do=common&op=initChessData'))
      // An answer may carry the lists under data or at its top. One with neither, such as a
      // refusal, reads as empty parts, and merge() then keeps what was known.
      const fresh = read(isPlainObject(reply) && isPlainObject(reply.data) ? reply.data : reply)
      const merged = merge(known, fresh)
      commonData.write(merged)
      return merged
    } catch {
      return known
    }
  })

  return async (options = {}) => {
    const known = commonData.read()
    return !options.force && isEnough(known, options) ? known : fetchAndStore()
  }
}

/**
 * Even without requirements, strengths or rules must be there. Two engines with no strengths and
 * an empty rule pass requireEngineList and still give false at the end, so the server is asked.
 */
function isEnough({ strengthList, engineList, rule }: ChessCommonData, options: CommonDataOptions): boolean {
  const hasRule = Object.keys(rule).length > 0
  if (options.requireStrengthList && strengthList.length === 0) return false
  if (options.requireEngineList && engineList.length === 0) return false
  if (options.requireRule && !hasRule) return false
  return strengthList.length > 0 || hasRule
}

/**
 * An empty list counts as not sent, so the server can't clear a list this way. Rules are merged
 * key by key: {a: 1, b: 2} and {b: 3} give {a: 1, b: 3}.
 */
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
  const { strengthList, integralList, engineList, rule } = record<ChessInitData>(value)
  return {
    strengthList: Array.isArray(strengthList) ? strengthList : [],
    integralList: Array.isArray(integralList) ? integralList : [],
    engineList: Array.isArray(engineList) ? engineList : [],
    rule: record(rule),
  }
}
