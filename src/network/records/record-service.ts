import type { CollectsChange, CollectsQuery } from '@/core/protocol/collections'
import type { SaveChessBody } from '@/core/protocol/records'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import { emit } from '@/kit/events'
import { asker, type SendMessage } from '@/network/connection/send-message'
import { asSent, socketLists, type Asked } from '@/network/list-page'
import { dropAnalyseCache } from '@/utils/kept/analyse-cache'

/** One of the user's records is new, or has other moves. */
export const eventRecordSaved = 'record:saved'
/** The user has collected something, filed it elsewhere or given it up. */
export const eventCollected = 'record:collected'

declare module '@/kit/events' {
  interface AppEvents {
    'record:saved': undefined
    'record:collected': undefined
  }
}

export type RecordService = ReturnType<typeof createRecordService>

/** Game records on the server. */
export function createRecordService({ sendMessage }: { sendMessage: SendMessage }) {
  const ask = asker(sendMessage)
  const list = socketLists(sendMessage)
  return {
    /** A review of the record as it was is of no use any more. */
    async saveChess(body: SaveChessBody) {
      const reply = await sendMessage(routes.routeSaveChess, body)
      if (succeeded(reply)) {
        dropAnalyseCache([body.chessid, reply.data.chessid])
        emit(eventRecordSaved, undefined)
      }
      return reply
    },
    editChess: ask(routes.routeEditChess),
    async deleteChess(chessid: string[]) {
      const reply = await sendMessage(routes.routeDeleteChess, { chessid })
      if (succeeded(reply)) dropAnalyseCache(chessid)
      return reply
    },
    getChess: ask(routes.routeGetChess),
    getAnalyse: ask(routes.routeGetAnalyse),
    /** The lessons that explain it. */
    getGameEndInfo: ask(routes.routeGetGameEndInfo),
    getSelfChesses: (asked: Asked<typeof routes.routeGetSelfChesses>, failure?: string) => list(routes.routeGetSelfChesses, asked, asSent, failure),
    getCollects: (asked: CollectsQuery, failure?: string) => list(routes.routeGetCollects, asked, asSent, failure),
    async updateCollect(change: CollectsChange) {
      const reply = await sendMessage(routes.routeUpdateCollect, change)
      if (succeeded(reply)) emit(eventCollected, undefined)
      return reply
    },
    /** Collects the record in folder 0, or gives it up. */
    userCollect: ask(routes.routeUserCollect),
    dealCat: ask(routes.routeDealCat),
    dealFenTag: ask(routes.routeDealFenTag),
  }
}
