/*
 * Sends three lobby requests and relays one kind of server push to local handlers. Handlers
 * subscribe to a private emitter, not to the socket, so they can be added before or after binding.
 * They hear nothing until bindPushEvents has run, and again nothing after unbindPushEvents.
 */
import { EventEmitter, type Handler } from '@/core/event-emitter'
import { pushMatchTable, routeCancelGame, routeGetTableList, routeMatchTable } from '@/core/protocol/routes'
import type { SocketOps } from '@/core/protocol/socket-ops'
import type { SendMessage } from './send-message'
import type { PushEvents, SocketClient } from './socket-client'

type MatchTable = PushEvents[typeof pushMatchTable]

export type MatchService = ReturnType<typeof createMatchService>

/** The lobby of rated games. */
export function createMatchService({ sendMessage, client }: { sendMessage: SendMessage; client: Pick<SocketClient, 'on'> }) {
  const events = new EventEmitter<{ matchTable: MatchTable }>()
  let unsubscribe: (() => void) | null = null
  return {
    bindPushEvents(): void {
      // The right side runs only while unsubscribe is null, so a second bind adds no second socket
      // listener, which would emit each payload twice.
      unsubscribe ??= client.on(pushMatchTable, (payload) => events.emit('matchTable', payload))
    },
    unbindPushEvents(): void {
      unsubscribe?.()
      // Back to null so that a later bind subscribes anew; without this ??= would skip it.
      unsubscribe = null
    },
    onMatchTable: (handler: Handler<MatchTable>) => events.on('matchTable', handler),
    getTableList: (body?: SocketOps[typeof routeGetTableList]['req']) => sendMessage(routeGetTableList, body),
    matchTable: (body?: SocketOps[typeof routeMatchTable]['req']) => sendMessage(routeMatchTable, body),
    cancelGame: (body?: SocketOps[typeof routeCancelGame]['req']) => sendMessage(routeCancelGame, body),
  }
}
