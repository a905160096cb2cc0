/*
 * Connects the library's routes with the objects that answer them. Each handler reads the fields
 * of the request through the input helpers, fills in defaults and passes plain values on; the
 * queries themselves are made elsewhere. Absent numbers become 0 and absent classes '', which the
 * search and the list of players take as no condition.
 */
import { opponentSorts, playerClasses, type EventsQuery, type GameSearch, type LibraryGame } from '@/core/protocol/library'
import type { Operations, Service } from '../service'
import { entryOf, oneOf, page, text, uid as readId, whole, type Asked } from '../wire/input'
import { socketOps } from '../wire/registry'

const longestWords = 80

export function libraryOperations({ aiPlayers, events, gameSearch, players }: Service): Operations {
  const words = (value: unknown): string => text(value, longestWords)

  function search(body: Asked<GameSearch>): LibraryGame[] {
    // Here the client's names turn into those of the filter: redName into red, competeName into
    // event, chessName into title, overTime into until.
    return gameSearch.page({
      keyword: words(body.keyword), red: words(body.redName), black: words(body.blackName), names: [words(body.name1), words(body.name2)],
      event: words(body.competeName), title: words(body.chessName), from: whole(body.beginTime, { or: 0 }), until: whole(body.overTime, { or: 0 }),
      eventId: whole(body.eventid, { or: 0 }), group: words(body.group), round: words(body.round),
      player: whole(body.playerid, { or: 0 }), opponent: whole(body.vsPlayerid, { or: 0 }),
    }, page(body, 20))
  }

  return {
    socket: socketOps({
      'ws.wsHandler.searchInit': { who: 'any', run: () => ({ keywordlist: gameSearch.hotWords() }) },
      'ws.wsHandler.searchChess': { who: 'any', run: (_call, body) => search(body) },
      'ws.wsHandler.getPlayers': {
        who: 'any',
        // A missing class becomes '', which asks for players of every class.
        run: ({ uid }, body) => players.page(uid, { cat: oneOf(body.cat ?? '', ['', ...playerClasses]), words: words(body.keyword) }, page(body, 30)),
      },
      'ws.wsHandler.getPlayer': {
        who: 'any',
        run({ uid }, { id }) {
          // need() refuses an unknown id, so there is a player on the next line.
          const player = players.need(readId(id), uid)
          return { player, isFollow: player.isFollow }
        },
      },
      'ws.wsHandler.getPlayerVs': {
        who: 'any',
        run(_call, body) {
          const sort = oneOf(body.sort ?? 'games', opponentSorts)
          // 0 must become undefined here: opponents() would take 0 for the id of one opponent and
          // find nobody.
          return players.opponents(readId(body.playerid), sort, page(body, 30), whole(body.vsPlayerid, { or: 0 }) || undefined)
        },
      },
      'ws.wsHandler.getEventList': {
        who: 'any',
        run({ uid }, body) {
          const rows = page(body, 20)
          // Functions rather than results, so that just the chosen question reaches the database.
          // The satisfies below makes the compiler demand an entry for each op.
          const answers = {
            init: () => events.totals(),
            newEventList: () => events.newest(rows),
            getList: () => events.inFolder(whole(body.pid, { or: 0 }), rows),
            getGroup: () => events.groups(readId(body.pid), rows),
            getRound: () => events.rounds(readId(body.pid), words(body.group), rows),
            getEventPlayerList: () => players.ofEvent(readId(body.eventId), uid, rows),
            getEventChessList: () => gameSearch.page({ eventId: readId(body.eventId) }, rows),
          } satisfies Record<EventsQuery['op'], () => unknown>
          return entryOf(answers, body.op)()
        },
      },
      'tree.treeHandler.getAIplayerList': { who: 'any', run: (_call, body) => aiPlayers.page(words(body.keyword), page(body, 30)) },
    }),
  }
}
