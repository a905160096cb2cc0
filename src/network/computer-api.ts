/*
 * Asks the service about games against the computer and turns its loosely typed answers into plain
 * values for the pages. Most methods go through ask(), which reduces an answer to its data or
 * null, and then read field by field with fallbacks. The robot settings, the robot layout and the
 * level also survive a call that rejects; the win rate and the ranking methods pass the rejection
 * on to their caller.
 */
import { isPlainObject, record, type PlainObject } from '@/core/json'
import { profileAvatar } from '@/utils/social-rows'
import type { ApiClient } from './api-client'

/**
 * These stand in field by field for what the answer leaves undefined. RobotSettings takes its
 * shape from here, so a new setting also needs its line in loadRobotSettings().
 */
const robotSettingsDefaults = {
  draw_step: 1,
  draw_score: -300,
  retry_time: 60,
  draw_min_plies: 60,
  draw_ai_score: -50,
  mm_referee: 0,
}

export type RobotSettings = typeof robotSettingsDefaults

export interface AiRanks {
  nationalitypaihang: string
  resideprovince: string
  resideprovincepaihang: string
  residecity: string
  residecitypaihang: string
}

/** A player in the ranking of a level. */
export interface AiRankRow {
  uid: string
  avatar: string
  isLogin: boolean
  strengthname: string
  nickname: string
  win: number
  lose: number
  draw: number
}

export type ComputerApi = ReturnType<typeof createComputerApi>

/** What the pages of games against the computer ask over HTTP. */
export function createComputerApi(api: Pick<ApiClient, 'callApiAsUser'>) {
  /** The data of a success, else null. */
  async function ask(op: string, params: object = {}): Promise<{ data: unknown } | null> {
    const reply = await api.callApiAsUser(op, params)
    // The data is wrapped so that a success with empty data still differs from a refusal, which is
    // plain null.
    return isPlainObject(reply) && reply.errno === 0 ? { data: reply.data } : null
  }

  return {
    async loadAiWinRate(levelId: number) {
      const reply = await ask('do=chess&op=ai_win_rate', { level_id: levelId })
      if (!reply) return null
      const data = record(reply.data)
      return { win: number(data.win), lose: number(data.lose), draw: number(data.draw), pass: number(data.pass) }
    },

    async loadAiRankSelf(levelId: number): Promise<AiRanks | null> {
      // A refusal and a success without a paiming object both end as null here.
      const ranks = record((await ask('do=chess&op=ai_rank_self', { level_id: levelId }))?.data).paiming
      if (!isPlainObject(ranks)) return null
      const text = (field: keyof AiRanks) => String(ranks[field] ?? '')
      return {
        nationalitypaihang: text('nationalitypaihang'),
        resideprovince: text('resideprovince'),
        resideprovincepaihang: text('resideprovincepaihang'),
        residecity: text('residecity'),
        residecitypaihang: text('residecitypaihang'),
      }
    },

    /** Among all (1), in the user's province (2) or city (3); null when the service refuses. */
    async loadAiRankList(levelId: number, page: number, type: number): Promise<AiRankRow[] | null> {
      const reply = await ask('do=chess&op=ai_rank_data', { level_id: levelId, page, type })
      const rows = record(reply?.data).list
      // A refusal stays null, while a success without a list becomes an empty page; a caller can
      // tell the two apart.
      return reply && (Array.isArray(rows) ? rows.map(toRankRow) : [])
    },

    async submitAiRank(result: number, levelId: number, gid = ''): Promise<unknown> {
      // With a gid the result is left out of the request and the game alone identifies what is
      // submitted; without one the result is sent.
      const reply = await ask('do=chess&op=ai_rank_set', gid ? { gid, level_id: levelId } : { result, level_id: levelId })
      return reply?.data ?? null
    },

    async loadRobotSettings(): Promise<RobotSettings> {
      const reply = await ask('do=chess&op=rebot_set').catch(() => null)
      const data = record(reply?.data)
      // The default covers undefined alone. A field sent as null or as unreadable text becomes 0,
      // except that retry_time turns a 0 back into 60 below.
      const value = (field: keyof RobotSettings) => (data[field] === undefined ? robotSettingsDefaults[field] : number(data[field]))
      return {
        draw_step: value('draw_step'),
        draw_score: value('draw_score'),
        retry_time: value('retry_time') || robotSettingsDefaults.retry_time,
        draw_min_plies: value('draw_min_plies'),
        draw_ai_score: value('draw_ai_score'),
        mm_referee: value('mm_referee') === 1 ? 1 : 0,
      }
    },

    /** The whole answer. */
    loadQvxVipInit: () => api.callApiAsUser('do=vip&op=qvx_init'),

    async loadRobotLayout(): Promise<PlainObject> {
      return record((await ask('do=mylesson&op=robotLayout').catch(() => null))?.data)
    },

    async loadQvxVipLevel(): Promise<number> {
      const reply = await api.callApiAsUser('do=data&op=init').catch(() => null)
      // errno isn't looked at: a refusal without data, like a rejected call, reads as level 0.
      return number(record(record(reply).data).qvxVip)
    },
  }
}

function toRankRow(value: unknown): AiRankRow {
  const row = record(value)
  return {
    uid: String(row.uid ?? ''),
    avatar: profileAvatar(row.avatar),
    isLogin: Boolean(number(row.isLogin)),
    strengthname: String(row.strengthname ?? ''),
    nickname: String(row.nickname ?? '') || '—',
    win: number(row.win),
    lose: number(row.lose),
    draw: number(row.draw),
  }
}

/**
 * Numeric text is converted, so '12' gives 12; null, undefined, NaN and infinite values give 0.
 */
function number(value: unknown): number {
  const read = Number(value ?? 0)
  return Number.isFinite(read) ? read : 0
}
