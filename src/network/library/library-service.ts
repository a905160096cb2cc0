/*
 * Asks the game server for recorded games, players, computer players and the results between
 * players. Paged lists go through socketLists and throw on a refusal, while single requests read
 * the reply themselves and may pass its message on. Several lists are filtered afterwards to
 * remove rows that can't be identified, which leaves their `finished` untouched.
 */
import { isPlainObject, numberOf, textOf } from '@/core/json'
import type { OpponentSort, PlayerClass } from '@/core/protocol/library'
import { succeeded } from '@/core/protocol/result'
import * as routes from '@/core/protocol/routes'
import { dataOf } from '@/network/api/api-reply'
import type { SendMessage } from '@/network/connection/send-message'
import { asSent, rowsOf, socketLists } from '@/network/list-page'
import { buildRecordSearchQuery, type RecordSearchForm } from '@/network/records/record-search'
import { normalizeAiPlayerRow, normalizeOpponentRow, normalizePlayerRow } from './library-rows'

const psize = 30

/** `cat` "" is for those whom many follow. */
export interface PlayerFilter {
  cat: PlayerClass | ''
  keyword: string
}

export type LibraryService = ReturnType<typeof createLibraryService>

/** The library: games of masters, and the masters themselves. */
export function createLibraryService({ sendMessage }: { sendMessage: SendMessage }) {
  const list = socketLists(sendMessage)

  return {
    /** What many look for. */
    async getHotKeywords(): Promise<string[]> {
      const { keywordlist } = dataOf(await sendMessage(routes.routeSearchInit))
      const entries: unknown[] = Array.isArray(keywordlist) ? keywordlist : []
      // An entry is plain text or an object with the text in `value`; blank ones are dropped after
      // trimming.
      return entries.map((entry) => textOf(isPlainObject(entry) ? entry.value : entry).trim()).filter(Boolean)
    },

    /** Newest first. */
    async searchChess(form: RecordSearchForm) {
      const games = await list(routes.routeSearchChess, buildRecordSearchQuery(form), asSent)
      // A game may carry its id as `chessid` or as `id`. The rows themselves stay unread, so
      // whoever uses them must cope with both.
      return { ...games, rows: games.rows.filter(({ id, chessid }) => textOf(chessid ?? id)) }
    },

    async getPlayers(page: number, { cat, keyword }: PlayerFilter) {
      const players = await list(routes.routeGetPlayers, { page, psize, cat, keyword }, normalizePlayerRow)
      // Rows without an id go, but `finished` still rests on the number that was sent; a shortened
      // page doesn't end the list.
      return { ...players, rows: players.rows.filter(({ id }) => id) }
    },

    getAiPlayers: (page: number) => list(routes.routeGetAIplayerList, { page, psize }, normalizeAiPlayerRow),

    /** `player` is null when the service has none, and says why. */
    async getPlayer(id: string) {
      const reply = await sendMessage(routes.routeGetPlayer, { id })
      const { player, isFollow } = dataOf(reply)
      // The message goes along in both cases, so the caller can show it when `player` is null.
      return { player: isPlainObject(player) ? normalizePlayerRow(player) : null, isFollow: Boolean(isFollow), message: reply.message }
    },

    /** Follows the player, or no longer. */
    async followPlayer(id: string) {
      const reply = await sendMessage(routes.routeUpdateCollect, { type: 'player', id })
      // The request doesn't say whether to follow or to stop, so the new state must be taken from
      // the reply: 1 means followed.
      return { ok: succeeded(reply), isFollow: numberOf(dataOf(reply).result) === 1, message: reply.message }
    },

    /** Whom a player has met, and how he did. */
    async getOpponents(playerid: string, page: number, sort: OpponentSort) {
      const opponents = await list(routes.routeGetPlayerVs, { playerid: Number(playerid), sort, page, psize }, normalizeOpponentRow)
      // Number() gives 0 for an empty id and NaN for one that isn't numeric; both are falsy and
      // drop the row, as does a total of 0 games.
      return { ...opponents, rows: opponents.rows.filter(({ oppid, total }) => Number(oppid) && total) }
    },

    async getHeadToHead(playerid: string, vsPlayerid: string) {
      // The same route as the list of opponents, narrowed to one of them by `vsPlayerid`, so a
      // single row is enough.
      const reply = await sendMessage(routes.routeGetPlayerVs, { playerid: Number(playerid), vsPlayerid: Number(vsPlayerid), psize: 1 })
      // rowsOf gives no rows for a refusal instead of throwing, so a refusal, an unusable row and
      // a pair without games all end as null.
      return rowsOf(reply).map(normalizeOpponentRow).find(({ oppid, total }) => Number(oppid) && total) ?? null
    },
  }
}
