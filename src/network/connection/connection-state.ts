import { reactive } from 'vue'
import { network, onNetwork } from '@/kit/device'
import { usageEventSocketReconnect, usageEventSocketReconnected } from '@/utils/usage/usage-events'
import type { ConnectionHooks } from './connection-manager'

/** After more attempts than this without a connection the user is asked. No tunnel takes so long: half a minute. */
const quietAttempts = 5

export const connectionUiState = reactive({
  reconnecting: false,
  /** Nothing is answered, though the connection may look open. */
  silent: false,
  /** Attempts since the connection was last there, and those of them that had a network. */
  attempts: 0,
  onlineAttempts: 0,
  /** The lost-connection dialog is due; it comes once in an outage. */
  lostConnection: false,
  dialogShown: false,
  offline: false,
  background: false,
  manualBusy: false,
})

export function setAppBackground(background: boolean): void {
  connectionUiState.background = background
}

export function dismissConnectionLost(): void {
  connectionUiState.lostConnection = false
}

export function setOffline(offline: boolean): void {
  if (connectionUiState.offline === offline) return
  Object.assign(connectionUiState, { offline, onlineAttempts: 0 })
  if (offline) connectionUiState.lostConnection = false
}

let watching = false

export function watchConnectivity(): void {
  if (watching) return
  watching = true
  setOffline(!network().online)
  onNetwork(({ online }) => setOffline(!online))
}

interface ConnectionHookOptions {
  /** Sends a usage event. */
  track(event: typeof usageEventSocketReconnect | typeof usageEventSocketReconnected, fields?: { n: number }): void
  onResumed(): void
}

/** How the connection manager reads and writes the state that the views show. */
export function connectionHooks({ track, onResumed }: ConnectionHookOptions): ConnectionHooks {
  const state = connectionUiState
  return {
    noteReconnectAttempt() {
      state.reconnecting = true
      state.attempts++
      if (state.attempts === 1) track(usageEventSocketReconnect)
      if (state.offline) return
      state.onlineAttempts++
      if (state.onlineAttempts > quietAttempts && !state.dialogShown) state.lostConnection = state.dialogShown = true
    },
    noteReconnected() {
      if (state.attempts > 0) track(usageEventSocketReconnected, { n: state.attempts })
      Object.assign(state, {
        reconnecting: false,
        attempts: 0,
        onlineAttempts: 0,
        lostConnection: false,
        dialogShown: false,
        manualBusy: false,
      })
    },
    isManualBusy: () => state.manualBusy,
    setManualBusy(busy) {
      state.manualBusy = busy
    },
    isOffline: () => state.offline,
    isBackground: () => state.background,
    onResumed,
  }
}
