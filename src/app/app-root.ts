import { watch } from 'vue'
import { systemClock } from '@/core/clock'
import { joined, pause } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import { pushUpdateRoom } from '@/core/protocol/routes'
import { lockOrientation, onNetwork } from '@/kit/device'
import { toast } from '@/kit/dialogs'
import { emit, on } from '@/kit/events'
import { callEach } from '@/kit/faults'
import { native } from '@/kit/native'
import { firstPageSeen, relaunch, type AppHooks } from '@/kit/pages'
import { bringPartsAhead } from '@/kit/parts'
import { idle } from '@/kit/screen/frames'
import { backgroundLimitMs } from '@/network/connection/background-limit'
import { setAppBackground, watchConnectivity } from '@/network/connection/connection-state'
import { toUserErrorText } from '@/network/user-error-text'
import { authorising } from '@/platform/auth/authorising'
import { promptLegacyGuestSwitch } from '@/platform/auth/legacy-switch'
import type { AppUpdate } from '@/platform/update/app-update'
import { hasKeptMessages } from '@/services/chat/kept-messages'
import { sameId } from '@/services/play/players/room-player'
import { installGameStartJump } from '@/services/play/ways/game-start-jump'
import { isAtBoard, navigateToRoom } from '@/services/play/ways/room-navigation'
import { eventAppHidden, eventAppResumed } from '@/utils/app-events'
import { featureFlags, socketFeaturesOn } from '@/utils/feature-flags'
import { subscribeLineBack } from '@/utils/line-back'
import { renewFailedImages } from '@/utils/pictures/failed-images'
import { homeRoute } from '@/utils/product'
import { installPushHandler } from '@/utils/push-messages'
import { followSafeTop } from '@/utils/safe-top'
import { getSessionUid, isStoredLoginValid, readStoredUserinfo, sessionState, setSessionUser } from '@/utils/session'
import { untilTaken } from '@/utils/until-there'
import { clearForegroundMark, followForegroundRoute, markForegroundRoute } from '@/utils/usage/foreground-mark'
import { reportError } from '@/utils/usage/report-error'
import { trackEvent } from '@/utils/usage/track'
import { usageEventBoardInitFail } from '@/utils/usage/usage-events'
import { followStaleChunks } from '@/utils/web/stale-chunk'
import {
  bootstrapNetwork, connectionManager, dropSocketConnection, ensureSocketConnected, guestAccount, inviteManager, lessonDownloads,
  roomResume, sessionExpiry, socketClient, storeReceipts,
} from '@/wiring'
import { reportLaunch } from './launch-report'
import { prepareLetters } from './letters'
import { keepOwnBar } from './own-bar'

/**
 * In this order; one that fails is reported and stops none of the others. Nothing here is waited for, and nothing asks the
 * network before the first page stands.
 */
const launchSteps = [
  followSafeTop,
  followStaleChunks,
  () => bootstrapNetwork(),
  followConnection,
  restoreSession,
  () => void finishLogin(),
  reportLaunch,
  followForegroundRoute,
  () => void on('board:init-fail', ({ canvas, msg }) => trackEvent(usageEventBoardInitFail, { canvas, msg })),
]

/** The same for what waits until the first page has been seen. */
const laterSteps = [
  () => lockOrientation(false),
  installPushHandler,
  () => void withUpdates((appUpdate) => void appUpdate.runInBackground()),
  bringPagesAhead,
  followGames,
  followDownloads,
  remindGuest,
  followSignIns,
  () => void subscribeLineBack(renewFailedImages),
]

export function finishLaunch(): void {
  callEach(laterSteps)
}

let cancelBackgroundDisconnect = () => {}

/** By then the first page stands, and has asked for all that it shows. */
const aheadMs = 2000
const busyMs = 500

export const appRoot: AppHooks = {
  onLaunch() {
    callEach(launchSteps)
  },

  onShow() {
    emit(eventAppResumed, undefined)
    markForegroundRoute()
    setAppBackground(false)
    void withUpdates((appUpdate) => appUpdate.resumeForced())
    cancelBackgroundDisconnect()
    if (!sessionExpiry.checkSessionOrRedirect()) return
    storeReceipts.sendAll()
    // The window that fetched them may have been closed.
    if (featureFlags.lesson) lessonDownloads.resumeDownloadQueue()
    if (socketFeaturesOn) void firstPageSeen().then(() => connectionManager.verifyAndResumeConnection())
  },

  onHide() {
    emit(eventAppHidden, undefined)
    keepOwnBar()
    clearForegroundMark()
    setAppBackground(true)
    const limit = socketFeaturesOn ? backgroundLimitMs.read() : 0
    if (limit === 0) return
    cancelBackgroundDisconnect()
    cancelBackgroundDisconnect = systemClock.after(limit, dropSocketConnection)
  },

  onError(error, kind) {
    console.error(error)
    reportError(kind, error)
  },
}

/** Where the phone can take an update. */
async function withUpdates(run: (appUpdate: AppUpdate) => void): Promise<void> {
  if (native('Updates')) run((await import('@/platform/update/device-update')).appUpdate)
}

function followConnection(): void {
  if (socketFeaturesOn) connectionManager.initNetworkResumeReconnect()
  watchConnectivity()
}

/** Whatever page is open: challenges, and games that begin. */
function followGames(): void {
  if (!featureFlags.play) return
  inviteManager.install()
  socketClient.on(pushUpdateRoom, ({ data }) => {
    if (data && 'status' in data && !sameId(data.uid, getSessionUid())) void roomResume.callBack()
  })
  installGameStartJump({ clock: systemClock, client: socketClient, isAtBoard, navigateToRoom, notice: toast })
}

function followDownloads(): void {
  if (featureFlags.lesson) onNetwork(lessonDownloads.resumeDownloadQueue)
}

/** What a user wrote without a line goes out as soon as he is back, whatever page is open. */
function followSignIns(): void {
  const sendKept = async () => {
    if (hasKeptMessages()) (await untilTaken(() => import('@/page-services')))?.outbox.sendAll()
  }
  watch(() => sessionState.uid, () => void sendKept(), { immediate: true })
}

/** A test would do it for each of its hundreds of profiles. */
function bringPagesAhead(): void {
  if (__TEST_HOOKS__) return
  const rest = followRest()
  const bringAll = joined(() => bringPartsAhead(rest))
  systemClock.after(aheadMs, () => {
    void prepareLetters(rest)
    // Where the line breaks, it goes on with the next, until all are here.
    const stop = subscribeLineBack(() => begin())
    const begin = () => void bringAll().then(stop, () => {})
    begin()
  })
}

/** Answers what settles when there is time for a moment's work: nobody touches the screen or waits for what he has tapped, and no game runs. */
function followRest(): () => Promise<void> {
  let fingers = 0
  let touchedAt = 0
  window.addEventListener('pointerdown', () => void (touchedAt = systemClock.now()), { capture: true, passive: true })
  for (const event of ['touchstart', 'touchend', 'touchcancel'] as const) {
    window.addEventListener(event, ({ touches }) => void (fingers = touches.length), { capture: true, passive: true })
  }
  return async () => {
    while (fingers > 0 || systemClock.now() - touchedAt < busyMs || isAtBoard()) await pause(systemClock, busyMs)
    await idle()
  }
}

function remindGuest(): void {
  const createLogin = async () => (await import('@/page-services')).createLoginController({ toLobby: () => void relaunch(homeRoute) })
  void promptLegacyGuestSwitch({ clock: systemClock, guestAccount, createLogin })
}

/** The app was loaded anew while the user proved himself elsewhere. */
async function finishLogin(): Promise<void> {
  if (!authorising.read().provider) return
  const before = getSessionUid()
  try {
    const { createLoginController, providerLogin } = await import('@/page-services')
    const payload = await providerLogin.goOn()
    if (!payload || getSessionUid() !== before) return
    const reply = await createLoginController({ toLobby: () => void relaunch(homeRoute) }).submitLogin(payload)
    if (!succeeded(reply)) toast(reply.message || '登录失败，请重试', { ms: 2500 })
  } catch (error) {
    toast(toUserErrorText(error, '登录失败，请重试'), { ms: 2500 })
  }
}

/** An expired login is left to the show that follows: it tells the user. */
function restoreSession(): void {
  const user = readStoredUserinfo()
  if (!isStoredLoginValid(user)) return
  setSessionUser(user)
  if (socketFeaturesOn) void firstPageSeen().then(ensureSocketConnected).catch(() => {})
}
