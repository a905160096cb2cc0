/*
 * Binds each engine route to a function that sends its request, and lets callers listen to two
 * engine pushes. Requests are built with asker, except stopHighData, which is built with teller.
 * The service keeps no state.
 */
import type { Handler } from '@/core/event-emitter'
import * as routes from '@/core/protocol/routes'
import { asker, teller, type SendMessage } from '@/network/connection/send-message'
import type { PushEvents, SocketClient } from '@/network/connection/socket-client'

export type EngineService = ReturnType<typeof createEngineService>

/** The server's engines: moves, scores, analyses, and the referee of games against them. */
export function createEngineService({ sendMessage, client }: { sendMessage: SendMessage; client: Pick<SocketClient, 'on'> }) {
  // Both builders share the same sendMessage, so all requests take the same way out.
  const [ask, tell] = [asker(sendMessage), teller(sendMessage)]
  return {
    getManMachine: ask(routes.routeGetManMachine),
    getBestMove: ask(routes.routeGetBestMove),
    getScore: ask(routes.routeGetScore),
    getData: ask(routes.routeGetData),
    stopHighData: tell(routes.routeStopHighData),
    mmStart: ask(routes.routeMmStart),
    mmEnd: ask(routes.routeMmEnd),
    // Subscribes straight to the socket client, with no emitter between. What client.on returns is
    // handed back, so whoever listens also has to see to ending it.
    onBestMoveData: (handler: Handler<PushEvents[typeof routes.pushBestMoveData]>) => client.on(routes.pushBestMoveData, handler),
    onAnalyseAnalyseData: (handler: Handler<PushEvents[typeof routes.pushAnalyseAnalyseData]>) =>
      client.on(routes.pushAnalyseAnalyseData, handler),
  }
}
