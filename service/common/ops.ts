/*
 * Answers what belongs to no single game: rule texts, socket addresses, start data, a health
 * check, the newest version, usage events and media files. The operations come in three groups, by
 * the way that a request arrives: over the socket, through the API or at a web path. The handlers
 * take their settings and the usage log from the service, and input that breaks a limit is refused
 * before it is stored. The one state made here is the tally of events.
 */
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { isPlainObject } from '@/core/json'
import { serverLines } from '../core/addresses'
import { badRequest } from '../core/refusal'
import { Tally } from '../core/tally'
import type { Operations, Service } from '../service'
import { folderHandler } from '../wire/files'
import { needed, text } from '../wire/input'
import { apiOps, socketOps, tooMuch } from '../wire/registry'
import { json, readJson } from '../wire/web'
import { agreement, rulesOf } from './agreements'
import { drawnAvatar } from './avatar'
import { chessInitData } from './chess-data'
import { drawnPictures } from './drawn-pictures'
import { uploadName } from './uploads'

/** How long an app in the background may keep its socket. */
const backgroundMs = 600_000
const longestEvent = 16 * 1024
const mostEventsAnHour = 5000
const mostRules = 10

export function commonOperations({ clock, settings, usage }: Service): Operations {
  // Made once and shared by all calls of "/track"; made inside the handler, it would count from
  // nothing for each event.
  const events = new Tally(clock, 3_600_000)

  return {
    socket: socketOps({
      'ws.wsHandler.getDescription': {
        who: 'any',
        run(_call, { type }) {
          // Ten kinds pass and eleven are refused, before one of them is read. An empty list gives
          // an empty object.
          if (!Array.isArray(type) || type.length > mostRules) throw badRequest()
          // The first pass checks every kind before the second looks up rules, so one bad kind
          // refuses the whole request. A kind named twice gives one key.
          return Object.fromEntries(type.map((kind) => needed(kind, 40)).map((kind) => [kind, rulesOf(kind)]))
        },
      },
    }),
    api: apiOps({
      'common/getWsServer': {
        who: 'any',
        run({ address }) {
          const lines = serverLines(settings, address)
          return { servers: { web: lines, qlcp: lines }, tempTime: backgroundMs }
        },
      },
      /** 1 while a store reviews the app. */
      'common/getShenhe': { who: 'any', run: () => 0 },
      'common/initChessData': { who: 'any', run: () => chessInitData },
      'common/getText': { who: 'any', run: (_call, body) => agreement(text(body.type, 40)) },
    }),
    web: {
      '/healthz': () => json({ errno: 0, message: '', data: null }),
      '/discover': ({ address }) => json({ errno: 0, message: '', data: { lesson_url: `${address}/api?i=23` } }),
      /** The newest version as the file names it; without one the app finds nothing to update. */
      async '/update'() {
        // Read anew for each request, so a changed file counts without a restart. A file that
        // can't be read becomes the text "null", which parses to null like any other content.
        const newest = await readFile(settings.updateFile, 'utf8').catch(() => 'null')
        return json({ errno: 0, message: '', data: JSON.parse(newest) as unknown })
      },
      async '/track'(request) {
        // Counted before the body is read, so an event that is refused afterwards has used up its
        // share too.
        if (!events.take(request.asker, mostEventsAnHour)) return json(tooMuch)
        const event = await readJson(request, longestEvent)
        if (!isPlainObject(event)) throw badRequest()
        // What is left beside the name and the uid is kept as the event's fields: { event: 'open',
        // uid: '7', page: 'a' } leaves { page: 'a' }.
        const { event: name, uid, ...fields } = event
        usage.add(needed(name, 60), text(uid, 20), fields)
        return json({ errno: 0, message: '', data: null })
      },
      '/media/': folderHandler(path.join(settings.dataDir, 'media'), '/media', uploadName),
      '/media/gen/avatar/': drawnPictures((_kind, id) => drawnAvatar(id)),
    },
  }
}
