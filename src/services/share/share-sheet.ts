/*
 * Holds the state of the share sheet and runs everything a user can do on it. An opening shows at
 * once with a card built from the page's own words, then the service's answer fills in the rest. A
 * channel choice waits for that same answer, while friends can be sent the card straight away.
 * Since openings can overtake one another, each one gets a check that tells whether it is still
 * the newest, and late results are dropped by it. Login is asked for before a sheet opens or a
 * card is sent.
 */
import { reactive, shallowRef } from 'vue'
import { Newest } from '@/core/late'
import type { ShareCard, SharePayload } from '@/core/protocol/share-card'
import { shareCardTarget } from '@/core/protocol/share-card'
import { toast } from '@/kit/dialogs'
import type { Page } from '@/kit/pages'
import type { CheckTextModeration } from '@/network/talk/moderation'
import { getTopPage, navigatePage } from '@/utils/navigation'
import { currentUid } from '@/utils/stored'
import { usageEventShareChannel, usageEventShareOpen } from '@/utils/usage/usage-events'
import type { UsageFields } from '@/utils/usage/usage-tracker'
import { runShareAction, type ShareOverlay } from './share-actions'
import { getShareEnvironment, resolveShareChannel, shareChannels, type ShareChannel } from './share-channels'
import type { ShareFriend } from './share-friends'
import { buildShareCard, type CardOverrides, type FetchShareInfo, type ShareFallback, type ShownShare } from './share-info'
import { deliverCard, type ChatWith } from './share-sending'

/** What a page offers beside the channels. */
export interface ShareTool {
  icon: string
  name: string
  run(): void
}

export interface ShareOptions {
  fallback?: ShareFallback
  card?: CardOverrides
  tools?: readonly ShareTool[]
  /** A tap on a friend sends it, without a note. */
  atOnce?: boolean
}

interface ShareSheetDependencies {
  requireLogin(request?: { resume(): void }): boolean
  fetchShareInfo: FetchShareInfo
  loadFriends(): Promise<ShareFriend[]>
  checkTextModeration: CheckTextModeration
  chatWith(uid: string): ChatWith
  track(event: typeof usageEventShareOpen | typeof usageEventShareChannel, fields: UsageFields): void
}

interface ShareSheetState {
  show: boolean
  /** What friends get. It outlives the sheet: the page that picks friends reads it. */
  card: ShareCard | null
  info: ShownShare | null
  friends: ShareFriend[]
  /** Their uids. */
  selected: string[]
  note: string
  sending: boolean
  /** Waits for the service's words, or for another app. */
  choosing: ShareChannel['key'] | ''
  channels: readonly ShareChannel[]
  tools: readonly ShareTool[]
  atOnce: boolean
  overlay: ShareOverlay | ''
}

/**
 * Wherever this is spread into the state, a fresh selected array follows, so the read-only one
 * here isn't shared with it.
 */
const closed = { show: false, selected: [], note: '', overlay: '' } as const

export type ShareSheet = ReturnType<typeof createShareSheet>

/** The one sheet of the app that shares things: with friends as a card, with everybody else as an address. */
export function createShareSheet(dependencies: ShareSheetDependencies) {
  const { fetchShareInfo, track } = dependencies
  const state: ShareSheetState = reactive({
    ...closed, selected: [], card: null, info: null, friends: [], sending: false, choosing: '', channels: shareChannels, tools: [],
    atOnce: false,
  })
  /** The sheet stands over this one alone. */
  const host = shallowRef<Page | null>(null)
  const openings = new Newest()
  // False until the first opening, so a channel chosen before that does nothing.
  let isCurrent = () => false
  /** Whose friends the row shows. */
  let owner = ''
  let pending: Promise<ShownShare | null> = Promise.resolve(null)

  function openShareSheet(payload: SharePayload, options: ShareOptions = {}): void {
    // When login is needed this call ends here, and resume repeats it with the same arguments.
    if (!dependencies.requireLogin({ resume: () => openShareSheet(payload, options) })) return
    const isNewest = openings.begin()
    isCurrent = isNewest
    host.value = getTopPage()
    // Built without the service's words, so that friends can get the card before the answer is
    // there.
    const card = buildShareCard(payload, null, options.card)
    // choosing is cleared too: a choice still waiting from the last opening would otherwise block
    // the channels of this one.
    Object.assign(state, { ...closed, selected: [], show: true, card, info: null, sending: false, choosing: '', tools: options.tools ?? [], atOnce: options.atOnce ?? false })
    track(usageEventShareOpen, { kind: card.kind, type: payload.type })

    pending = fetchShareInfo(payload, options.fallback)
    void pending.then((info) => {
      if (isNewest()) Object.assign(state, { info, card: buildShareCard(payload, info, options.card) })
    })
    // Another opening by the same user reuses the row. An empty row is loaded again, also when an
    // earlier load is still under way, as that one's result will be dropped.
    if (owner === currentUid() && state.friends.length > 0) return
    owner = currentUid()
    // Cleared before loading, or the row would show the previous user's friends meanwhile.
    state.friends = []
    dependencies.loadFriends().then(
      (friends) => {
        if (isNewest()) state.friends = friends
      },
      // The row stays empty; all friends can still be picked from their own page.
      () => undefined,
    )
  }

  /** The user's own name card. */
  function shareMyCard({ nickname, avatar }: { nickname: string; avatar: string }): void {
    if (!dependencies.requireLogin({ resume: () => shareMyCard({ nickname, avatar }) })) return
    // The card carries the bare name, while the longer fallback title is for shares outside the
    // app when the service gives none.
    const [id, title] = [currentUid(), nickname || '棋友']
    openShareSheet({ type: 'self_page', infoUid: id }, {
      fallback: { title: `${title} 的名片` }, card: { kind: 'user', id, title, desc: `uid ${id}`, image: avatar },
    })
  }

  function closeShareSheet(): void {
    Object.assign(state, { ...closed, selected: [] })
  }

  // Unlike closing, this keeps the selection and the note.
  function hideShareSheet(): void {
    state.show = false
  }

  /** The page with all friends. */
  function openSharePicker(): void {
    if (!dependencies.requireLogin({ resume: openSharePicker })) return
    hideShareSheet()
    void navigatePage('/pages/messages/share-pick')
  }

  async function chooseShareChannel(key: ShareChannel['key']): Promise<void> {
    if (key === 'dm') return openSharePicker()
    if (state.choosing) return
    // Taken before the first await, because a new opening replaces isCurrent while this one waits.
    const isWanted = isCurrent
    state.choosing = key
    try {
      const info = await pending
      // Closed while it waited.
      if (!isWanted() || !state.show) return
      const { ok, overlay } = await runShareAction(resolveShareChannel(key, getShareEnvironment(), info), info)
      // Counted even if another sheet has opened meanwhile, since the share itself did take place.
      track(usageEventShareChannel, { kind: state.card?.kind ?? 'app', channel: key, ok })
      if (!isWanted()) return
      // closeShareSheet won't do here: it would empty the overlay as well. Without overlay and ok
      // the sheet just stays open.
      if (overlay) Object.assign(state, { show: false, overlay })
      else if (ok) closeShareSheet()
    } finally {
      // After a new opening, choosing belongs to that one and may already hold its own channel.
      if (isWanted()) state.choosing = ''
    }
  }

  /** Shares through one channel at once. */
  async function shareDirect(payload: SharePayload, key: ShareChannel['key'], options: ShareOptions = {}): Promise<void> {
    if (!dependencies.requireLogin({ resume: () => void shareDirect(payload, key, options) })) return
    // Friends have to be picked first, so this channel needs the sheet.
    if (key === 'dm') return openShareSheet(payload, options)
    host.value = getTopPage()
    const info = await fetchShareInfo(payload, options.fallback)
    const { ok, overlay } = await runShareAction(resolveShareChannel(key, getShareEnvironment(), info), info)
    track(usageEventShareChannel, { kind: shareCardTarget(payload).kind, channel: key, ok, direct: 1 })
    // Just an overlay needs the state, as it shows info or card without the sheet having been
    // opened.
    if (overlay) Object.assign(state, { info, card: buildShareCard(payload, info, options.card), overlay })
  }

  /** True when at least one friend has it; the user hears how it went. */
  async function sendShareCardToFriends(uids: readonly string[] = state.selected, note = state.note): Promise<boolean> {
    // Held in a constant, so that all friends get the same card even if the state's card is
    // replaced during the awaits.
    const { card } = state
    // sending stops a second tap from delivering twice. Login comes last, so that nobody is asked
    // for it when there is nothing to send.
    if (!card || state.sending || uids.length === 0 || !dependencies.requireLogin()) return false
    state.sending = true
    try {
      const text = note.trim()
      // A refused note stops the card too: without it, the card might say something else.
      const { pass, message } = text ? await dependencies.checkTextModeration(text) : { pass: true, message: '' }
      if (!pass) {
        toast(message || '留言含敏感信息')
        return false
      }
      // sent counts the cards that arrived; a friend whose note failed is in both sent and
      // failures.
      const { sent, failures } = await deliverCard(card, text, uids, dependencies.chatWith)
      track(usageEventShareChannel, { kind: card.kind, channel: 'dm', ok: sent > 0, n: sent })
      const others = failures.length > 1 ? `（等 ${failures.length} 人）` : ''
      // The first failure speaks for all: one success and two refusals show the first reason with
      // （等 2 人）, and the sheet still closes because sent is 1.
      toast(failures[0] ? failures[0] + others : uids.length > 1 ? `已发送给 ${sent} 位好友` : '已发送')
      if (sent > 0) closeShareSheet()
      return sent > 0
    } finally {
      state.sending = false
    }
  }

  return {
    state,
    host,
    openShareSheet,
    // The fallback argument comes after the spread, so it wins over one inside options.
    shareWithFallback: (payload: SharePayload, fallback: ShareFallback = {}, options: ShareOptions = {}) =>
      openShareSheet(payload, { ...options, fallback }),
    shareDirect,
    shareMyCard,
    closeShareSheet,
    hideShareSheet,
    openSharePicker,
    chooseShareChannel,
    sendShareCardToFriends,
    toggleFriend(uid: string): void {
      const { selected } = state
      // The empty note is passed on purpose: leaving it out would send state.note through the
      // default.
      if (state.atOnce) return void sendShareCardToFriends([uid], '')
      state.selected = selected.includes(uid) ? selected.filter((one) => one !== uid) : [...selected, uid]
    },
    chooseTool(tool: ShareTool): void {
      // Closed first, because a tool that opens the sheet again would otherwise have it shut at
      // once.
      closeShareSheet()
      tool.run()
    },
    closeOverlay(): void {
      state.overlay = ''
    },
  }
}
