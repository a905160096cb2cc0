import * as routes from '@/core/protocol/routes'
import { asker, type SendMessage } from '@/network/connection/send-message'

export type MatchService = ReturnType<typeof createMatchService>

/** The lobby: opponents to find, and games to watch. */
export function createMatchService({ sendMessage }: { sendMessage: SendMessage }) {
  const ask = asker(sendMessage)
  return {
    getTableList: ask(routes.routeGetTableList),
    matchTable: ask(routes.routeMatchTable),
    cancelGame: ask(routes.routeCancelGame),
    /** Opens an AI level; its room comes by itself. */
    inGuanka: ask(routes.routeInGuanka),
    getGuankaList: ask(routes.routeGetGuankaList),
    /** Whether the user may play rated games yet. */
    getCreditScoreSetting: ask(routes.routeGetCreditScoreSetting),
  }
}
