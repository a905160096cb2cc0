import { reactive } from 'vue'
import type { Clock } from '@/core/clock'
import { network, onNetwork } from '@/kit/device'
import { usageEventSocketReconnect, usageEventSocketReconnected } from '@/utils/usage/usage-events'
import type { ConnectionHooks } from './connection-manager'

/** After so long without a connection the user is asked, however often it was tried: no tunnel takes so long. */
const quietMs = 30_000

export const connectionUiState = reactive({
  reconnecting: false,
  /** Nothing is answered, though the connection may look open. */
  silent: false,
  /** Since the connection was last there. */
  attempts: 0,
  /** When the first of them was made that had a network. */
  triedSince: null as number | null,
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
  Object.assign(connectionUiState, { offline, triedSince: null })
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
  clock: Clock
  /** Sends a usage event. */
  track(event: typeof usageEventSocketReconnect | typeof usageEventSocketReconnected, fields?: { n: number }): void
  onResumed(): void
}

/** How the connection manager reads and writes the state that the views show. */
export function connectionHooks({ clock, track, onResumed }: ConnectionHookOptions): ConnectionHooks {
  const state = connectionUiState
  return {
    noteReconnectAttempt() {
      state.reconnecting = true
      state.attempts++
      if (state.attempts === 1) track(usageEventSocketReconnect)
      if (state.offline) return
      state.triedSince ??= clock.now()
      if (clock.now() - state.triedSince >= quietMs && !state.dialogShown) state.lostConnection = state.dialogShown = true
    },
    noteReconnected() {
      if (state.attempts > 0) track(usageEventSocketReconnected, { n: state.attempts })
      Object.assign(state, {
        reconnecting: false,
        attempts: 0,
        triedSince: null,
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
