import { numberOf } from '@/core/json'
import type { EventsQuery } from '@/core/protocol/library'
import type { RankingQuery } from '@/core/protocol/ranks'
import { routeGeSelfRank, routeGetDescription, routeGetEventList, routeGetPaihangList } from '@/core/protocol/routes'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import { pageUntilEmpty, pageUntilRefusal, pageUntilShort } from '@/network/list-page'
import { normalizeEventNode, normalizeEventRow, normalizeRankRow } from './event-rank-rows'
import { normalizePlayerRow } from './library-rows'

const eventPageSize = 20

interface RankListOptions {
  paihangType?: RankingQuery['paihangType']
  /** By games against the computer. */
  ai?: boolean
}

export type EventRankService = ReturnType<typeof createEventRankService>

/** Events with their games and players, and the rank lists. */
export function createEventRankService({ sendMessage }: { sendMessage: SendMessage }) {
  const askEvents = (op: EventsQuery['op'], fields: Omit<EventsQuery, 'op'> = {}) => sendMessage(routeGetEventList, { op, ...fields })
  const askPage = (op: EventsQuery['op'], fields: Omit<EventsQuery, 'op'>) => askEvents(op, { ...fields, psize: eventPageSize })

  return {
    getEventList: async (page = 1) => pageUntilRefusal(await askPage('newEventList', { page }), normalizeEventRow),

    async getEventStats() {
      const { eventNums, playerNums } = dataOf(await askEvents('init'))
      return { eventNums: numberOf(eventNums), playerNums: numberOf(playerNums) }
    },

    async getHotEvents(op: EventsQuery['op'], { pid, page = 1, group }: { pid?: string | number; page?: number; group?: string | number }) {
      const fields = { pid, page, ...(op === 'getRound' && group && { group }) }
      return pageUntilShort(await askPage(op, fields), normalizeEventNode, eventPageSize)
    },

    getEventChessList: async (eventId: string | number, page = 1) =>
      pageUntilShort(await askPage('getEventChessList', { eventId, page }), (game) => game, eventPageSize),

    getEventPlayerList: async (eventId: string | number, page = 1) =>
      pageUntilShort(await askPage('getEventPlayerList', { eventId, page }), normalizePlayerRow, eventPageSize),

    /** The rules of ranks and games, as HTML. */
    getDescription: (type: string[]) => sendMessage(routeGetDescription, { type }),

    getSelfRank: async (type: 1 | 2 | 3) => dataOf(await sendMessage(routeGeSelfRank, { type })),

    getPaihangList: async (type: RankingQuery['type'], page = 1, { paihangType = '', ai = false }: RankListOptions = {}) =>
      pageUntilEmpty(await sendMessage(routeGetPaihangList, { paihangType, page, type, AI: ai ? 1 : 0 }), normalizeRankRow),
  }
}
