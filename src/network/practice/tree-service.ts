/*
 * Offers the questions about opening trees, lessons, statistics and progress. Those whose answer
 * is a single thing are bound with asker; those that give games or positions row by row go through
 * socketLists, with the rows left as sent. No state is kept.
 */
import * as routes from '@/core/protocol/routes'
import type { StatisticsQuery } from '@/core/protocol/trees'
import { asker, type SendMessage } from '@/network/connection/send-message'
import { asSent, socketLists, type Asked } from '@/network/list-page'

export type TreeService = ReturnType<typeof createTreeService>

/** How openings are played and taught, and what his games say about a player. */
export function createTreeService({ sendMessage }: { sendMessage: SendMessage }) {
  const ask = asker(sendMessage)
  const list = socketLists(sendMessage)
  return {
    getUserTree: ask(routes.routeGetUserTree),
    // The caller supplies the whole request, paging included, since nothing is added to asked
    // here.
    getChessesByFen: (asked: Asked<typeof routes.routeGetChessesByFen>) => list(routes.routeGetChessesByFen, asked, asSent),
    getQpzj: ask(routes.routeGetQpzj),
    getUserKjCategories: ask(routes.routeGetUserKjCategories),
    // Same shape as getChessesByFen, but it looks games up by category and not by position.
    getChessesByCid: (asked: Asked<typeof routes.routeGetChessesByCid>) => list(routes.routeGetChessesByCid, asked, asSent),
    getLessonsByCid: ask(routes.routeGetLessonsByCid),
    getUserStatistics: ask(routes.routeGetUserStatistics),
    // Shares its route with getUserStatistics; Extract narrows the query to the getFens variant,
    // so no other op can be read as a list.
    getMistakes: (asked: Extract<StatisticsQuery, { op: 'getFens' }>) => list(routes.routeGetUserStatistics, asked, asSent),
    getProgress: ask(routes.routeGetProgress),
  }
}
