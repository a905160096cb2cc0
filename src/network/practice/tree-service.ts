import * as routes from '@/core/protocol/routes'
import { asker, type SendMessage } from '@/network/connection/send-message'

export type TreeService = ReturnType<typeof createTreeService>

/** How openings are played and taught, and what his games say about a player. */
export function createTreeService({ sendMessage }: { sendMessage: SendMessage }) {
  const ask = asker(sendMessage)
  return {
    getUserTree: ask(routes.routeGetUserTree),
    getChessesByFen: ask(routes.routeGetChessesByFen),
    getQpzj: ask(routes.routeGetQpzj),
    getUserKjCategories: ask(routes.routeGetUserKjCategories),
    getChessesByCid: ask(routes.routeGetChessesByCid),
    getLessonsByCid: ask(routes.routeGetLessonsByCid),
    getUserStatistics: ask(routes.routeGetUserStatistics),
    getProgress: ask(routes.routeGetProgress),
  }
}
