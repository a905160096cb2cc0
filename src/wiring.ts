import { watch } from 'vue'
import { systemClock, type Clock } from '@/core/clock'
import { device, network, onNetwork, vibrate } from '@/kit/device'
import { toast } from '@/kit/dialogs'
import { emit } from '@/kit/events'
import { alone } from '@/kit/locks'
import { createClip } from '@/kit/media'
import { firstPageSeen, preparePage, relaunch } from '@/kit/pages'
import { createBootstrapNetwork } from '@/network/bootstrap'
import { createLoadCommonData, type LoadCommonData } from '@/network/common-data'
import { AuthService } from '@/platform/auth/auth-service'
import { GuestAccount } from '@/platform/auth/guest-account'
import { LoginGate, reloadCurrentPage, type LoginGateRequest } from '@/platform/auth/login-gate'
import { SessionExpiry } from '@/platform/auth/session-expiry'
import { GameReports } from '@/services/ai/game-reports'
import { createUnreadMessages, type UnreadMessages } from '@/services/chat/unread-messages'
import { createLessonDownloads, type LessonDownloads } from '@/services/downloads/lesson-downloads'
import { createAiMembership, type AiMembership } from '@/services/membership/ai-membership'
import { balanceChangeEvent } from '@/services/pay/balance-change'
import { createStoreReceipts, type StoreReceipts } from '@/services/pay/store-receipts'
import { storedSettings, type AppSettings } from '@/services/sound/app-settings'
import { createServerSettings } from '@/services/sound/server-settings'
import { SoundPlayer } from '@/services/sound/sound-player'
import { clientConfig, type ClientConfig } from '@/utils/client-config'
import { featureFlags } from '@/utils/feature-flags'
import { queueModal } from '@/utils/modal-queue'
import { getTopPage } from '@/utils/navigation'
import { clearLocalSession, getSessionUid, hasStoredLogin, sessionState } from '@/utils/session'
import { currentUid } from '@/utils/stored'
import { download } from './kit/files/download'
import { files } from './kit/files/files'
import { ApiClient } from './network/api/api-client'
import { ConfigHint } from './network/connection/config-hint'
import { ConnectionManager } from './network/connection/connection-manager'
import { connectionHooks, connectionUiState } from './network/connection/connection-state'
import { createEnterStep } from './network/connection/enter-step'
import { createLineRefetch } from './network/connection/line-refetch'
import { LineWatch } from './network/connection/line-watch'
import { openSocket } from './network/connection/open-socket'
import { emitResumed } from './network/connection/resumed'
import { getRuntimeConfig } from './network/connection/runtime-config'
import { createSendMessage, type SendMessage } from './network/connection/send-message'
import { createServerSwitch } from './network/connection/server-switch'
import { ServiceTime } from './network/connection/service-time'
import { SocketClient } from './network/connection/socket-client'
import { SocketTransport } from './network/connection/socket-transport'
import { storeChosenLines } from './network/connection/stored-config'
import { createAccountService, type AccountService } from './network/members/account-service'
import { createMemberService, type MemberService } from './network/members/member-service'
import { createComputerApi, type ComputerApi } from './network/play/computer-api'
import { createEngineService, type EngineService } from './network/play/engine-service'
import { createRoomService, type RoomService } from './network/play/room-service'
import { createRecordService, type RecordService } from './network/records/record-service'
import { createMessageService, type MessageService } from './network/talk/message-service'
import { createTextModeration, type CheckTextModeration } from './network/talk/moderation'
import { createShopApi, type ShopApi } from './network/wallet/shop-api'
import { InviteManager } from './services/play/friends/invite-manager'
import { checkActiveRoom } from './services/play/ways/active-room'
import { createUntoldEndings, type UntoldEndings } from './services/play/result/untold-endings'
import { isBusyAtBoard, isInRoom, isRoomOpen, navigateToRoom, openRoomPage } from './services/play/ways/room-navigation'
import { createRoomResume, type RoomResume } from './services/play/ways/room-resume'
import { subscribeLineBack } from './utils/line-back'
import { trackEvent } from './utils/usage/track'
import { usageEventSfxError } from './utils/usage/usage-events'

// The objects that live as long as the app. main.ts builds them before the first page exists.

export let api: ApiClient
export let socketClient: SocketClient
export let serviceTime: ServiceTime
let lineWatch: LineWatch
export let sendMessage: SendMessage
export let authService: AuthService
export let connectionManager: ConnectionManager
export let sessionExpiry: SessionExpiry
export let loginGate: LoginGate
export let guestAccount: GuestAccount

export let engineService: EngineService
export let recordService: RecordService
export let roomService: RoomService
export let messageService: MessageService
export let memberService: MemberService
export let accountService: AccountService

export let computerApi: ComputerApi
export let lessonDownloads: LessonDownloads
export let gameReports: GameReports
export let shopApi: ShopApi
/** What a store was paid for and the service has yet to credit. */
export let storeReceipts: StoreReceipts
export let aiMembership: AiMembership
export let loadCommonData: LoadCommonData
export let checkTextModeration: CheckTextModeration
export let bootstrapNetwork: () => void

export let unreadMessages: UnreadMessages
export let roomResume: RoomResume
export let untoldEndings: UntoldEndings
export let inviteManager: InviteManager

export let soundPlayer: SoundPlayer
/** When a page with sound settings opens: the server's switches replace those of the device. */
export let loadSoundSettingsFromServer: () => Promise<AppSettings>
/** After each change of the settings, with the same change. */
export let pushSoundSettingsToServer: (change: Partial<AppSettings>) => void

export interface WiringOptions {
  config?: ClientConfig
  clock?: Clock
}

/** Builds everything, in order; nothing dials yet. */
export function buildSharedObjects({ config = clientConfig, clock = systemClock }: WiringOptions = {}): void {
  const startupRuntimeConfig = getRuntimeConfig()
  const inShell = device.runtime === 'app'
  api = new ApiClient({ config, preferWebLines: !inShell, watch: (call) => lineWatch.watch(call) })
  lineWatch = new LineWatch({ clock, isThere: () => api.isThere(), onNetwork, onSilence: (silent) => void (connectionUiState.silent = silent) })
  const lineSource = { clock, fetchWsLines: () => api.fetchWsLines(), getUid: getSessionUid }
  const hint = new ConfigHint(clock)

  serviceTime = new ServiceTime(clock)
  const socketTransport = new SocketTransport({
    ...startupRuntimeConfig,
    clock,
    serviceTime,
    native: inShell,
    open: openSocket,
    onIoDisconnect: (reason) => connectionManager.onIoDisconnect(reason),
  })
  socketClient = new SocketClient(socketTransport, {
    onConnectionChange(connected) {
      sessionState.connected = connected
    },
  })

  sessionExpiry = new SessionExpiry({
    clock,
    toast,
    relaunch,
    onLocalLogout: () => connectionManager.disconnectConnector(),
    onGuestNeedsLogin: () => loginGate.open({ src: 'guard', resume: reloadCurrentPage }),
  })
  loginGate = new LoginGate({
    clock,
    track: trackEvent,
    isRedirectPending: () => sessionExpiry.isExpiring(),
    relaunchToLogin,
  })
  guestAccount = new GuestAccount(api)
  sendMessage = createSendMessage({
    clock,
    client: { send: (route, body) => lineWatch.watch(socketClient.send(route, body)) },
    getTenant: getRuntimeConfig,
    getUid: getSessionUid,
    onUserSessionLost: () => connectionManager.recoverUserSession(),
    onUnrecoverableSessionLoss: () => sessionExpiry.endLostSession(),
    onSwitchServer: () => void switchServer(),
  })
  authService = new AuthService({ api, sendMessage, onEnterSuccess })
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
    hooks: connectionHooks({ clock, track: trackEvent, onResumed: tellResumed }),
  })
  const switchServer = createServerSwitch({ ...lineSource, connection: connectionManager })
  subscribeLineBack(() => connectionManager.hurry())
  sessionExpiry.watchKicks(socketClient)

  engineService = createEngineService({ sendMessage, client: socketClient })
  recordService = createRecordService({ sendMessage })
  roomService = createRoomService({ sendMessage })
  messageService = createMessageService({ sendMessage })
  memberService = createMemberService({ sendMessage })
  accountService = createAccountService({ sendMessage })

  computerApi = createComputerApi(api)
  lessonDownloads = createLessonDownloads({
    files,
    download,
    isOnline: () => network().online,
    alone,
    fetchSectionPlay: async (...section) => (await import('./network/lessons/lesson-api')).createLessonApi(api).fetchSectionPlay(...section),
    toast,
    emit,
    preparePages: () => ['my-cache', 'lesson-download', 'player'].forEach((name) => preparePage(`/pages/lesson/${name}`)),
  })
  gameReports = new GameReports({ clock, records: recordService, computerApi, ensureConnected: ensureSocketConnected })
  shopApi = createShopApi(api)
  storeReceipts = createStoreReceipts({
    clock,
    verify: (receipt) => shopApi.verifyReceipt(receipt),
    onLateCredit() {
      toast('充值已到账', { icon: 'success' })
      emit(balanceChangeEvent, undefined)
    },
  })
  aiMembership = createAiMembership({
    clock, members: memberService, computerApi, ensureConnected: ensureSocketConnected, getUid: getSessionUid,
  })
  loadCommonData = createLoadCommonData(api)
  bootstrapNetwork = createBootstrapNetwork({ api, hint, loadCommonData, getUid: getSessionUid, seen: firstPageSeen })

  checkTextModeration = createTextModeration(api)
  unreadMessages = createUnreadMessages({
    messages: messageService, client: socketClient, ensureConnected: ensureSocketConnected, isSignedIn: hasStoredLogin,
  })

  roomResume = createRoomResume({
    clock,
    rooms: roomService,
    getUid: currentUid,
    setAccountStatus: (status) => void Object.assign(sessionState.accountStatus, status),
    getTopRoute: () => getTopPage()?.route ?? '',
    isInRoom,
    showModal: askEverywhere,
    navigate: openRoomPage,
  })
  untoldEndings = createUntoldEndings({ rooms: roomService, isRoomOpen, showModal: askEverywhere })
  inviteManager = new InviteManager({
    clock,
    rooms: roomService,
    client: socketClient,
    ensureConnected: ensureSocketConnected,
    forceReconnect: () => connectionManager.forceReconnectNow({ dropCurrent: true }),
    getUid: getSessionUid,
    checkActiveRoom: () => checkActiveRoom(roomService),
    navigateToRoom,
    openRoom: (url) => void openRoomPage(url),
    isBusy: isBusyAtBoard,
    findPerson: (uid) => memberService.getMemberInfo(uid),
    notice: toast,
    fallbackInvite({ nickname, room }, signal) {
      const who = nickname || '棋友'
      const question = room
        ? { title: '对弈邀请', content: `${who} 邀请您对弈，房号 ${room.id}`, confirmText: '加入', cancelText: '稍后' }
        : { title: '约战邀请', content: `${who} 向您发起约战`, confirmText: '应战', cancelText: '拒绝' }
      return askEverywhere({ ...question, signal })
    },
  })

  soundPlayer = new SoundPlayer({
    clock,
    settings: storedSettings,
    createAudio: createClip,
    vibrateShort: vibrate,
    reportError: (failure) => trackEvent(usageEventSfxError, failure),
  })
  watch(() => sessionState.uid, () => soundPlayer.reloadSettings())
  const serverSettings = createServerSettings({ player: soundPlayer, account: accountService, toast })
  loadSoundSettingsFromServer = serverSettings.loadSoundSettingsFromServer
  pushSoundSettingsToServer = serverSettings.pushSoundSettingsToServer
}

/** Games and challenges come to the user, not to a page. */
function askEverywhere(question: Parameters<typeof queueModal>[0]): Promise<boolean> {
  return queueModal({ ...question, everywhere: true })
}

function tellResumed(): void {
  emitResumed()
  lineWatch.noteBack()
}

function onEnterSuccess(): void {
  connectionManager.markEnterSuccess()
  gameReports.sendAll()
  storeReceipts.sendAll()
  if (!featureFlags.play) return
  void roomResume.maybeResumePlayingGame()
  void untoldEndings.tell()
}

/**
 * True with a login. Else the caller stops: the user is asked to log in where he is, and `resume` goes on with what he
 * wanted.
 */
export function requireLogin(request?: LoginGateRequest): boolean {
  return loginGate.requireLogin(request)
}

/** For the load step of a page that shows nothing without a login; a user who doesn't log in leaves the page. */
export function requireLoginOnPage(resume: () => void, text?: string): boolean {
  return loginGate.requireLoginOnPage(resume, text)
}

/** Signs out here at once, and on the server as soon as it answers. Where the user goes next is the caller's matter. */
export function logoutAndClear(): void {
  void authService.logout()
  clearLocalSession()
  dropSocketConnection()
}

/** Closes every page and opens the login page. */
export function relaunchToLogin(): void {
  void sessionExpiry.relaunchToLogin()
}

/** What pages wait for before they ask the game server. */
export async function ensureSocketConnected(): Promise<void> {
  await sessionExpiry.refuse()
  return lineWatch.watch(connectionManager.ensureConnected())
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
