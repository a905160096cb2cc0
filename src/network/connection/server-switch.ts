/*
 * Fetches a fresh list of lines, hands it to the connection in the shape of an HTTP login's
 * answer, waits until the connection stands and then announces that it is back. If one of these
 * steps fails, an empty list included, the connection is told to reconnect at once instead.
 */
import type { Clock } from '@/core/clock'
import type { ConnectionManager } from './connection-manager'
import { errorText, netLog } from './net-log'
import type { Line } from './server-lines'

const restMs = 15_000

interface ServerSwitchOptions {
  clock: Clock
  connection: Pick<ConnectionManager, 'reconnectAfterHttpLogin' | 'ensureConnected' | 'forceReconnectNow' | 'announceResumed'>
  fetchWsLines(): Promise<Line[]>
  getUid(): number | null
}

/** Takes the connection to the line that the service names now; at most one switch in 15 seconds. */
export function createServerSwitch({ clock, connection, fetchWsLines, getUid }: ServerSwitchOptions): () => Promise<void> {
  let running = false
  let lastStart = -Infinity

  async function change(): Promise<void> {
    const wsServers = await fetchWsLines()
    if (wsServers.length === 0) throw new Error('未拉到线路')
    await connection.reconnectAfterHttpLogin({ data: { wsServers, uid: getUid() } })
    await connection.ensureConnected()
    connection.announceResumed()
  }

  return async () => {
    // The rest counts from the start of a switch, a failed one included; `running` covers a switch
    // that lasts longer than that.
    if (running || clock.now() - lastStart < restMs) return
    running = true
    lastStart = clock.now()
    netLog('[switchServer] errno 70000 → 重拉 getWsServer 换线路')
    try {
      await change()
      netLog('[switchServer] 换服完成')
    } catch (error) {
      netLog('[switchServer] 换服失败，退化为原线重连', errorText(error))
      connection.forceReconnectNow()
    } finally {
      running = false
    }
  }
}
