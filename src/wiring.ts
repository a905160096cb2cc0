import { systemClock, type Clock } from '@/core/clock'
import { device, onNetwork } from '@/kit/device'
import { toast } from '@/kit/dialogs'
import { relaunch } from '@/kit/pages'
import { createAccountService, type AccountService } from '@/network/account-service'
import { ApiClient } from '@/network/api-client'
import { createBootstrapNetwork } from '@/network/bootstrap'
import { createLoadCommonData, type LoadCommonData } from '@/network/common-data'
import { createComputerApi, type ComputerApi } from '@/network/computer-api'
import { ConfigHint } from '@/network/config-hint'
import { ConnectionManager } from '@/network/connection-manager'
import { connectionHooks } from '@/network/connection-state'
import { createEnterStep } from '@/network/enter-step'
import { createEventRankService, type EventRankService } from '@/network/event-rank-service'
import { createGameService, type GameService } from '@/network/game-service'
import { createLineRefetch } from '@/network/line-refetch'
import { createMatchService, type MatchService } from '@/network/match-service'
import { createMemberService, type MemberService } from '@/network/member-service'
import { createMessageService, type MessageService } from '@/network/message-service'
import { netLog } from '@/network/net-log'
import { openSocket } from '@/network/open-socket'
import { emitResumed } from '@/network/resumed'
import { getRuntimeConfig } from '@/network/runtime-config'
import { createSendMessage, type SendMessage } from '@/network/send-message'
import { createServerSwitch } from '@/network/server-switch'
import { SocketClient } from '@/network/socket-client'
import { SocketTransport } from '@/network/socket-transport'
import { storeChosenLines } from '@/network/stored-config'
import { AuthService } from '@/platform/auth/auth-service'
import { SessionExpiry } from '@/platform/auth/session-expiry'
import { clientConfig, type ClientConfig } from '@/utils/client-config'
import { getSessionUid, hasStoredLogin, sessionState } from '@/utils/session'

// The objects that live as long as the app. main.ts builds them before the first page exists.

export let api: ApiClient
export let socketClient: SocketClient
export let sendMessage: SendMessage
export let authService: AuthService
export let connectionManager: ConnectionManager
export let sessionExpiry: SessionExpiry

export let gameService: GameService
export let matchService: MatchService
export let messageService: MessageService
export let memberService: MemberService
export let eventRankService: EventRankService
export let accountService: AccountService

export let computerApi: ComputerApi
export let loadCommonData: LoadCommonData
export let bootstrapNetwork: () => void

export interface WiringOptions {
  config?: ClientConfig
  clock?: Clock
}

/** Builds everything, in order; nothing dials yet. */
export function buildSharedObjects({ config = clientConfig, clock = systemClock }: WiringOptions = {}): void {
  const startupRuntimeConfig = getRuntimeConfig()
  const native = device.runtime === 'app'
  api = new ApiClient({ config, preferWebLines: !native })
  const lineSource = { clock, fetchWsLines: () => api.fetchWsLines(), getUid: getSessionUid }
  const hint = new ConfigHint(clock)

  const socketTransport = new SocketTransport({
    ...startupRuntimeConfig,
    clock,
    native,
    open: openSocket,
    onIoDisconnect: (reason) => connectionManager.onIoDisconnect(reason),
  })
  socketClient = new SocketClient(socketTransport, {
    onConnectionChange(connected) {
      sessionState.connected = connected
    },
  })

  sessionExpiry = new SessionExpiry({ clock, toast, relaunch, onLocalLogout: () => connectionManager.disconnectConnector() })
  sendMessage = createSendMessage({
    clock,
    client: socketClient,
    getTenant: getRuntimeConfig,
    getUid: getSessionUid,
    onUserSessionLost: () => connectionManager.recoverUserSession(),
    onUnrecoverableSessionLoss: () => sessionExpiry.endLostSession(),
    onSwitchServer: () => void switchServer(),
  })
  authService = new AuthService({ api, sendMessage, onEnterSuccess: () => connectionManager.markEnterSuccess() })
  connectionManager = new ConnectionManager({
    clock,
    client: socketClient,
    getRuntimeConfig,
    performEnter: createEnterStep({
      clock,
      client: socketClient,
      enterByStoredUser: () => authService.enterByStoredUser(),
      getTenant: getRuntimeConfig,
      onLoginGone: () => sessionExpiry.endLostSession(),
    }),
    isRedirectPending: () => sessionExpiry.isExpiring(),
    hasStoredSession: hasStoredLogin,
    checkSessionOrRedirect: () => sessionExpiry.checkSessionOrRedirect(),
    waitWsConfigHint: (ms) => hint.wait(ms),
    refetchWsLine: createLineRefetch(lineSource),
    storeChosenLines,
    onNetwork,
    hooks: connectionHooks({ track: (name, fields) => netLog(name, fields), onResumed: emitResumed }),
  })
  const switchServer = createServerSwitch({ ...lineSource, connection: connectionManager })
  sessionExpiry.watchKicks(socketClient)

  gameService = createGameService({ sendMessage, client: socketClient })
  matchService = createMatchService({ sendMessage, client: socketClient })
  messageService = createMessageService({ sendMessage })
  memberService = createMemberService({ sendMessage })
  eventRankService = createEventRankService({ sendMessage })
  accountService = createAccountService({ sendMessage })

  computerApi = createComputerApi(api)
  loadCommonData = createLoadCommonData(api)
  bootstrapNetwork = createBootstrapNetwork({ api, hint, loadCommonData, getUid: getSessionUid })
}

/** What pages wait for before they ask the game server. */
export function ensureSocketConnected(): Promise<void> {
  return connectionManager.ensureConnected()
}

export function dropSocketConnection(): void {
  connectionManager.disconnectConnector()
}

/** For a page that hears nothing: a dead connection is replaced. */
export async function probeConnectionFromPage(timeoutMs = 3000): Promise<'offline' | 'dead' | 'ok'> {
  const state = await connectionManager.probeConnection(timeoutMs)
  if (state === 'dead') connectionManager.forceReconnectNow({ dropCurrent: true })
  return state
}
