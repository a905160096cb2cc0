/*
 * Asks over HTTP for what games against the computer need: win rates, rankings, engine settings,
 * the robot layout and help texts. Every call goes through callApiAsUser with a group and an
 * action name. Failures are treated by how much the page depends on the answer: settings, layout
 * and help catch a rejected request and give defaults, {} or "", while the win rate and ranking
 * calls let it reject. Nothing is stored between calls.
 */
import { isPlainObject, numberOf, record, textOf, type FieldsOf } from '@/core/json'
import type { RobotLayout } from '@/core/protocol/practice'
import type { LevelRankRow, LevelRanks, RankScope } from '@/core/protocol/ranks'
import { succeeded } from '@/core/protocol/result'
import type { ApiClient } from '@/network/api/api-client'
import { dataOf } from '@/network/api/api-reply'
import { readPage } from '@/network/list-page'
import type { ListPage } from '@/utils/paged-list'
import { profileAvatar } from '@/utils/pictures/avatar'

/**
 * Serves three ends: the value for each field the server leaves out, the whole result when the
 * request fails, and the source of the RobotSettings type. A new setting needs an entry here and a
 * line in loadRobotSettings.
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
  /**
   * Ranks are kept as texts, beside the names of the province and city they belong to.
   */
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
  return {
    async loadAiWinRate(levelId: number) {
      const reply = await api.callApiAsUser('chess', 'ai_win_rate', { level_id: levelId })
      // null means refused, so it can't be mistaken for a level with no games, which has zeros.
      if (!succeeded(reply)) return null
      const { win, lose, draw, pass } = dataOf(reply)
      return { win: numberOf(win), lose: numberOf(lose), draw: numberOf(draw), pass: numberOf(pass) }
    },

    async loadAiRankSelf(levelId: number): Promise<AiRanks | null> {
      const { paiming } = dataOf(await api.callApiAsUser('chess', 'ai_rank_self', { level_id: levelId }))
      // There is no separate check for success: an answer without a paiming object, for whatever
      // reason, gives null.
      if (!isPlainObject(paiming)) return null
      const ranks = record<LevelRanks>(paiming)
      const text = (field: keyof LevelRanks) => textOf(ranks[field])
      return {
        nationalitypaihang: text('nationalitypaihang'),
        resideprovince: text('resideprovince'),
        resideprovincepaihang: text('resideprovincepaihang'),
        residecity: text('residecity'),
        residecitypaihang: text('residecitypaihang'),
      }
    },

    /** Among all (1), in the user's province (2) or city (3). */
    async loadAiRankList(level_id: number, page: number, type: RankScope): Promise<ListPage<AiRankRow>> {
      // Kept in one object so that readPage is told exactly what was asked.
      const asked = { level_id, page, type }
      const reply = await api.callApiAsUser('chess', 'ai_rank_data', asked)
      // The rows lie one level deeper, under data.list, so the reply is copied with the list in
      // place of its data before readPage takes it.
      return readPage({ ...reply, data: dataOf(reply).list }, toRankRow, { name: 'chess/ai_rank_data', asked, failure: '排行加载失败，请重试' })
    },

    submitAiRank: (result: 1 | 2 | 3, levelId: number, gid = '') =>
      api.callApiAsUser('chess', 'ai_rank_set', { level_id: levelId, ...(gid ? { gid } : { result }) }),

    async loadRobotSettings(): Promise<RobotSettings> {
      // A rejected request becomes null and then an empty object, so each field falls back to its
      // default and this method doesn't reject over it.
      const reply = await api.callApiAsUser('chess', 'rebot_set').catch(() => null)
      const data = reply ? dataOf(reply) : {}
      // Only undefined takes the default, so a draw_score of 0 stays 0. Two fields are stricter
      // below: a retry_time of 0 becomes 60, and mm_referee is 1 only for exactly 1, else 0.
      const value = (field: keyof RobotSettings) => (data[field] === undefined ? robotSettingsDefaults[field] : numberOf(data[field]))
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
    loadQvxVipInit: () => api.callApiAsUser('vip', 'qvx_init'),

    async loadRobotLayout(): Promise<FieldsOf<RobotLayout>> {
      // A failed request gives {} like an empty answer, so callers must expect each field of the
      // layout to be missing.
      const reply = await api.callApiAsUser('mylesson', 'robotLayout').catch(() => null)
      return reply ? dataOf(reply) : {}
    },

    /** What the tutor of a user, a player or a level of the computer tells, as HTML; "" when nobody says so. */
    async loadTutorHelp(whose: 'info_user' | 'info_player' | 'info_ai'): Promise<string> {
      // The request is the same whichever text is wanted; whose only picks the field from the
      // answer.
      const reply = await api.callApiAsUser('data', 'init').catch(() => null)
      return reply ? textOf(dataOf(reply)[whose]) : ''
    },
  }
}

/**
 * An empty nickname is shown as a dash, so a row in the ranking never lacks a name. The login flag
 * goes through numberOf before it becomes a boolean.
 */
function toRankRow(row: FieldsOf<LevelRankRow>): AiRankRow {
  return {
    uid: textOf(row.uid),
    avatar: profileAvatar(row.avatar),
    isLogin: Boolean(numberOf(row.isLogin)),
    strengthname: textOf(row.strengthname),
    nickname: textOf(row.nickname) || '—',
    win: numberOf(row.win),
    lose: numberOf(row.lose),
    draw: numberOf(row.draw),
  }
}
