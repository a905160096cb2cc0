/*
 * Builds, once at module load, the services that several pages share, from the clients and
 * functions in ./wiring. Some are created from `api`, others from `sendMessage` alone, and the
 * chat controllers also take the socket client and a way to make sure it is connected. What
 * differs per page, such as a login or chat controller, comes from a factory function instead of a
 * shared constant. A message given to the outbox is checked if it is text, sent through a
 * controller picked by the chat's name, and then announced as a change. The last statement raises
 * a flag once everything above it exists.
 */
import { systemClock } from '@/core/clock'
import { messageTypes } from '@/core/protocol/chat'
import { toast } from '@/kit/dialogs'
import { userAtRest } from '@/kit/pages'
import { LoginController, type LoginNavigator } from '@/platform/auth/login-controller'
import { PhoneHints } from '@/platform/auth/phone-hints'
import { ProviderLogin } from '@/platform/auth/provider-login'
import { ScanLogin } from '@/platform/auth/scan-login'
import { canRateApp, openStoreReview } from '@/platform/update/app-store'
import { resolveAppVersion } from '@/platform/update/app-version'
import { RatingPrompt } from '@/platform/update/rating-prompt'
import { parseChatName } from '@/services/chat/chat-name'
import type { ChatSource } from '@/services/chat/chat-session'
import { GroupChatController, type ChatGroup } from '@/services/chat/group-chat-controller'
import { Outbox } from '@/services/chat/outbox'
import { PrivateChatController } from '@/services/chat/private-chat-controller'
import { emitMessagesChanged } from '@/services/chat/unread-messages'
import { createEndingProgress } from '@/services/practice/ending-progress'
import { BoardRecognition } from '@/services/recognition/board-recognition'
import { loadShareFriends } from '@/services/share/share-friends'
import { createFetchShareInfo } from '@/services/share/share-info'
import { createShareSheet, type ShareSheet } from '@/services/share/share-sheet'
import { queueModal } from '@/utils/modal-queue'
import { getSessionUid } from '@/utils/session'
import { getRuntimeConfig } from './network/connection/runtime-config'
import { createDeskApi } from './network/lessons/desk-api'
import { createLearnApi } from './network/lessons/learn-api'
import { createLessonApi } from './network/lessons/lesson-api'
import { createTeacherApi } from './network/lessons/teacher-api'
import { createEventRankService, type EventRankService } from './network/library/event-rank-service'
import { createLibraryService } from './network/library/library-service'
import { createClubService } from './network/members/club-service'
import { createMatchService } from './network/play/match-service'
import { createTreeService } from './network/practice/tree-service'
import { createCommentApi } from './network/talk/comment-api'
import { createEvaluationApi } from './network/talk/evaluation-api'
import { createForumApi } from './network/talk/forum-api'
import { createRewardApi } from './network/wallet/reward-api'
import { createWalletApi } from './network/wallet/wallet-api'
import { arePageServicesHere } from './utils/page-services-here'
import { pickImage } from './utils/pictures/image-source'
import { trackEvent } from './utils/usage/track'
import {
  accountService, api, authService, checkTextModeration, connectionManager, ensureSocketConnected, logoutAndClear, memberService, messageService,
  relaunchToLogin, requireLogin, sendMessage, socketClient,
} from './wiring'

// What only pages ask for that open later: the first of them brings it, and the first screen needn't load it.
export const commentApi = createCommentApi(api)
export const evaluationApi = createEvaluationApi(api)
export const learnApi = createLearnApi(api)
export const lessonApi = createLessonApi(api)
export const teacherApi = createTeacherApi(api)
export const deskApi = createDeskApi(api)
export const rewardApi = createRewardApi(api)
export const walletApi = createWalletApi(api)
export const forumApi = createForumApi(api)
export const libraryService = createLibraryService({ sendMessage })
export const clubService = createClubService({ sendMessage })
export const endingProgress = createEndingProgress(api)
export const matchService = createMatchService({ sendMessage })
export const treeService = createTreeService({ sendMessage })
export const eventRankService: EventRankService = createEventRankService({ sendMessage })

export const boardRecognition = new BoardRecognition({
  // The config is read at each call, so the addresses are not fixed at load time.
  bases() {
    const { recognizeApiBase, recognizeApiBaseFallback } = getRuntimeConfig()
    // Unset addresses are dropped first, then duplicates. A Set keeps insertion order, so the main
    // address stays ahead of the fallback: 'a' and 'b' give ['a', 'b'], 'a' and 'a' give ['a'],
    // and two empty ones give an empty list.
    return [...new Set([recognizeApiBase, recognizeApiBaseFallback].filter(Boolean))]
  },
  // Asked for at each call, since the user can change while this object lives on. Without a
  // session the result is '' and not the text 'null' or 'undefined'.
  uid: () => String(getSessionUid() ?? ''),
  pick: pickImage,
})

/** Every share button opens it. */
export const shareSheet: ShareSheet = createShareSheet({
  requireLogin,
  fetchShareInfo: createFetchShareInfo({ sendMessage, ensureConnected: ensureSocketConnected }),
  // Wrapped in a function, so loading this module fetches no friends; that waits until the sheet
  // calls it.
  loadFriends: () => loadShareFriends({ messages: messageService, members: memberService, ensureConnected: ensureSocketConnected }),
  checkTextModeration,
  chatWith: createPrivateChatController,
  track: trackEvent,
})

export const ratingPrompt = new RatingPrompt({
  clock: systemClock,
  canRate: canRateApp,
  getVersion: resolveAppVersion,
  // The wrapper binds the clock, so the prompt can call this without arguments and both use the
  // same time source.
  openReview: () => openStoreReview(systemClock),
  userAtRest,
  ask: queueModal,
  toast,
  track: trackEvent,
})

/**
 * Must stand above `providerLogin`, which takes it as a constructor argument: a const read before
 * its own line has run throws. The controllers from `createLoginController` get this same
 * instance, so all of them share its state.
 */
export const scanLogin = new ScanLogin({ api, clock: systemClock })
export const providerLogin = new ProviderLogin({ scanLogin, clock: systemClock })
export const phoneHints = new PhoneHints({
  account: accountService,
  // Whoever meant to sign in as somebody else.
  loginAnew() {
    // The logout is called before the login page is opened, so that page does not start ahead of
    // it. Neither call is awaited.
    logoutAndClear()
    relaunchToLogin()
  },
})

/**
 * Each call gives a new controller tied to the caller's navigator, while the clock, auth service,
 * connection and scan login behind it are the shared ones.
 */
export function createLoginController(navigator: LoginNavigator): LoginController {
  return new LoginController({ clock: systemClock, authService, connection: connectionManager, scanLogin, navigator })
}

/** For a chat page's `ChatSession`, and for whoever sends without opening the chat. */
export function createPrivateChatController(friendid: string): PrivateChatController {
  // A new object at each call: two controllers for the same friend share the socket client, but
  // not what they hold themselves.
  return new PrivateChatController(friendid, { sendMessage, client: socketClient, ensureConnected: ensureSocketConnected })
}

/**
 * Unlike the private controller, this one needs a callback that takes the text of a refusal, so a
 * caller with nothing to show must pass an empty function, as `chatNamed` does.
 */
export function createGroupChatController(group: ChatGroup, onRefused: (message: string) => void): GroupChatController {
  return new GroupChatController(group, { sendMessage, client: socketClient, ensureConnected: ensureSocketConnected, onRefused })
}

function chatNamed(name: string): ChatSource {
  // Only the type 'user' leads to a private chat, with the channel as the friend's id. Any other
  // type becomes a group and keeps its type beside the channel, so a new kind of one-to-one chat
  // would need its own branch here.
  const { type, channel } = parseChatName(name)
  return type === 'user' ? createPrivateChatController(channel) : createGroupChatController({ type, channel }, () => {})
}

/** What the user writes in any chat. */
export const outbox = new Outbox(async ({ chat, content, type, sendid }) => {
  // Only text goes through moderation; other types are sent straight away. The check is awaited
  // before the send, so refused text never reaches the chat, and if the check itself throws,
  // nothing is sent either.
  if (type === messageTypes.text) {
    const { pass, message } = await checkTextModeration(content)
    // An empty reason falls back to the general text, because '' as a fault means success: `{
    // pass: false, message: '' }` still has to come out as a failure.
    if (!pass) return { fault: message || '内容含敏感信息', message: null }
  }
  // The controller is made for this one message and not kept, so sending doesn't depend on the
  // chat being open.
  const { ok, envelope, message } = await chatNamed(chat).send(content, type, sendid)
  // Returns before `emitMessagesChanged`, so listeners hear only of messages that were sent.
  if (!ok) return { fault: envelope.message || '发送失败', message: null }
  emitMessagesChanged()
  return { fault: '', message }
})

// Has to stay the last statement: if anything above throws while loading, the flag isn't raised,
// and readers don't take half-built services for ready ones.
arePageServicesHere.value = true
