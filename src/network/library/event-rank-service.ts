/*
 * Asks the game server for events, their games and players, and the rank lists. Paged requests go
 * through socketLists, which reads each row and works out whether the list has ended; the others
 * send their message directly. Several requests share one route and differ by `op`.
 */
import { numberOf } from '@/core/json'
import type { EventsQuery } from '@/core/protocol/library'
import type { RankingQuery, RankList } from '@/core/protocol/ranks'
import { routeGeSelfRank, routeGetDescription, routeGetEventList, routeGetPaihangList } from '@/core/protocol/routes'
import type { RuleName } from '@/core/protocol/texts'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import { asSent, socketLists } from '@/network/list-page'
import { normalizeEventNode, normalizeEventRow, normalizeRankRow } from './event-rank-rows'
import { normalizePlayerRow } from './library-rows'

/**
 * Sent with the event lists, and also the measure of a full page: where a list has no end code of
 * its own, fewer rows than this finish it.
 */
const psize = 20

interface RankListOptions {
  paihangType?: RankingQuery['paihangType']
  /** By games against the computer. */
  ai?: boolean
}

export type EventRankService = ReturnType<typeof createEventRankService>

/** Events with their games and players, and the rank lists. */
export function createEventRankService({ sendMessage }: { sendMessage: SendMessage }) {
  const list = socketLists(sendMessage)

  return {
    getEventList: (page = 1) => list(routeGetEventList, { op: 'newEventList', page, psize }, normalizeEventRow),

    async getEventStats() {
      const { eventNums, playerNums } = dataOf(await sendMessage(routeGetEventList, { op: 'init' }))
      return { eventNums: numberOf(eventNums), playerNums: numberOf(playerNums) }
    },

    // The group is added only for 'getRound' and only when it is set; otherwise the condition
    // yields a falsy value, and spreading that adds no field. A group of 0 or "" is therefore left
    // out too.
    getHotEvents: (op: EventsQuery['op'], { pid, page = 1, group }: { pid?: string | number; page?: number; group?: string | number }) =>
      list(routeGetEventList, { op, pid, page, psize, ...(op === 'getRound' && group && { group }) }, normalizeEventNode),

    // The games are passed on unread, as asSent returns each row as it came.
    getEventChessList: (eventId: string | number, page = 1) => list(routeGetEventList, { op: 'getEventChessList', eventId, page, psize }, asSent),

    getEventPlayerList: (eventId: string | number, page = 1) =>
      list(routeGetEventList, { op: 'getEventPlayerList', eventId, page, psize }, normalizePlayerRow),

    /** The rules of ranks and games, as HTML. */
    getDescription: (type: RuleName[]) => sendMessage(routeGetDescription, { type }),

    getSelfRank: async (type: RankList) => dataOf(await sendMessage(routeGeSelfRank, { type })),

    // Sends no page size, so a list without an end code of its own ends only with an empty page.
    getPaihangList: (type: RankingQuery['type'], page = 1, { paihangType = '', ai = false }: RankListOptions = {}) =>
      list(routeGetPaihangList, { paihangType, page, type, AI: ai ? 1 : 0 }, normalizeRankRow),
  }
}
