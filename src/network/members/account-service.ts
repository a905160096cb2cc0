/*
 * Reads and changes what belongs to the signed-in user, all through the one sendMessage it is
 * given. Lists go through socketLists with a normalizer for each row, changes are reduced by
 * outcome to a flag and a message, and the settings are picked out of the common data. Nothing is
 * cached here, so each call sends its own request.
 */
import { numberOf, record } from '@/core/json'
import { succeeded, type ResultRecord } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import type { SelfSettings, SettingName } from '@/core/protocol/settings'
import type { CommonData } from '@/core/protocol/start'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import { socketLists } from '@/network/list-page'
import { normalizeCollectRow, normalizeFeedbackRow, normalizeReportRecord, normalizeScoreRecord } from './account-rows'

/**
 * Shared by the score, report and feedback lists; getCollects sends no page size at all.
 */
const psize = 20

export type AccountService = ReturnType<typeof createAccountService>

/** The signed-in user's own records and settings. */
export function createAccountService({ sendMessage }: { sendMessage: SendMessage }) {
  const list = socketLists(sendMessage)
  return {
    getScoreRecord: (type: number | string, page = 1) => list(routes.routeGetScoreRecord, { type, page, psize }, normalizeScoreRecord),

    getCollects: (type: 'lesson' | 'teacher', page = 1) => list(routes.routeGetCollects, { type, page }, normalizeCollectRow),

    getReports: (type = 1, page = 1) => list(routes.routeGetReports, { type, page, psize }, normalizeReportRecord),

    async submitFeedback(feedback: { category: string; content: string; images?: { content: string }[]; contact?: string; attempt: string }) {
      // The defaults stand before the spread, so given images or contact replace them. A key
      // passed explicitly as undefined replaces its default too.
      return outcome(await sendMessage(routes.routeFeedback, { images: [], contact: '', ...feedback }))
    },

    getFeedback: (page = 1) => list(routes.routeGetFeedback, { page, psize }, normalizeFeedbackRow),

    updateSetting: async (type: SettingName | 'gender', value: number) =>
      outcome(await sendMessage(routes.routeUpdateSetting, { type, value })),

    // Goes over the same route as updateSetting, but apart from it because the value here is a
    // text and not a number.
    updateNickname: async (value: string) => outcome(await sendMessage(routes.routeUpdateSetting, { type: 'nickname', value })),

    // The nationality is fixed to CN; only province and city come from the caller.
    updateLocation: async (resideprovince: string, residecity: string) =>
      outcome(await sendMessage(routes.routeUpdateLocation, { nationality: 'CN', resideprovince, residecity })),

    /** Switches that the server doesn't send are missing. */
    async getSelfSetting(): Promise<Partial<Record<SettingName, number>>> {
      // The settings are one field of the common data, the same request that getSelfMemberInfo
      // sends for another field.
      const settings = record<SelfSettings>(dataOf(await sendMessage(routes.routeGetCommonData)).self_setting)
      // Converts just the entries that came, so a caller can tell a missing switch from one that
      // is 0. Names pass through unchecked against SettingName.
      return Object.fromEntries(Object.entries(settings).map(([name, value]) => [name, numberOf(value)]))
    },

    getSelfMemberInfo: async () => record<CommonData['member_info']>(dataOf(await sendMessage(routes.routeGetCommonData)).member_info),

    getMemberPopupInfo: async (uid: number | string) => dataOf(await sendMessage(routes.routeGetMemberInfos, { uid })),
  }
}

/**
 * Hides the reply's data from callers of the changes; the message is handed on for success as well
 * as for refusal.
 */
function outcome(reply: ResultRecord): { ok: boolean; message: string } {
  return { ok: succeeded(reply), message: reply.message }
}
