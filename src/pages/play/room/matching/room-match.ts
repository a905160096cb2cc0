import { computed, onScopeDispose, proxyRefs, shallowRef } from 'vue'
import type { FieldsOf } from '@/core/json'
import type { MemberCard } from '@/core/protocol/members'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { isNewcomer, newcomerPath, newcomerQuestion } from '@/pages/play/newcomer'
import { createMatchController } from '@/pages/play/room-objects'
import type { Side } from '@/rules/board'
import { defaultMatchTimeRule, normalizeMatchTimeRule } from '@/services/play/clock/time-rule'
import { matchKinds, type FoundRoom } from '@/services/play/matching/match-controller'
import { normalizeRoomPlayer } from '@/services/play/players/room-player'
import { ratedRoomFlag, roomTypeFriend, roomTypeRated, type RoomMode } from '@/services/play/room-mode'
import { activeRoomUrl, checkActiveRoom } from '@/services/play/ways/active-room'
import { roomUrl } from '@/services/play/ways/room-args'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { navigatePage } from '@/utils/navigation'
import { getSessionUid } from '@/utils/session'
import { woodConfirm } from '@/utils/wood-confirm'
import { ensureSocketConnected, loadCommonData, memberService, roomService } from '@/wiring'

/** What matching has to know of the room page, and gives to it. */
interface RoomToFind {
  readonly roomMode: RoomMode
  /** "" until there is a room. */
  readonly roomID: string
  /** The user sits in this room: the page makes it its own and enters it. */
  enterFound(room: { roomID: string; sideHint: Side; seated: boolean }): void
}

/**
 * A rated game, or a match against the computer, begins on the room page without a room. While `matchMode` holds the
 * page shows the card with the rule, and with `matchActive` the search in its place. `autostart` begins it at once.
 */
export function useRoomMatch(room: RoomToFind, { autostart = false } = {}) {
  const matchMode = computed(() => room.roomID === '' && room.roomMode !== roomTypeFriend)
  const matchEntered = matchMode.value
  const kind = matchKinds[room.roomMode]
  const controller = createMatchController(applyMatched)
  const search = shallowRef(controller.getState())
  const matchRule = shallowRef(defaultMatchTimeRule)
  const member = shallowRef<Awaited<ReturnType<typeof memberService.getMemberInfo>>>(null)
  let isStarting = false
  let isGone = false

  const matchMySlot = computed(() => {
    const own: FieldsOf<MemberCard> = member.value ?? { uid: getSessionUid() }
    const isRated = kind.ruleType === 'qlcp'
    return normalizeRoomPlayer(isRated ? own : { ...own, strengthname: own.integralname, strength: own.integral }, '我')
  })

  function applyMatched({ roomID, side, seated }: FoundRoom): void {
    if (isGone || !matchMode.value) return
    if (kind.writeRated) ratedRoomFlag.write(String(roomID))
    room.enterFound({ roomID: String(roomID), sideHint: side, seated: seated === 1 })
  }

  async function loadRule(): Promise<void> {
    const { rule } = await loadCommonData({ requireRule: true })
    matchRule.value = normalizeMatchTimeRule((kind.ruleType === 'AI' ? rule.integral : rule.strength)?.[0])
    if (autostart && !isGone) await onMatchStart()
  }

  async function loadMember(): Promise<void> {
    const uid = getSessionUid()
    if (uid !== null) member.value = await memberService.getMemberInfo(uid).catch(() => null)
  }

  async function owesAiTest(): Promise<boolean> {
    if (kind.type !== 'qlcp' || !(await isNewcomer()) || isGone) return false
    const isWanted = await woodConfirm({
      message: newcomerQuestion,
      confirmImg: '/static/velk-popup/button_define.png',
      cancelImg: '/static/velk-popup/button_cancel.png',
    })
    if (isWanted) void navigatePage(newcomerPath)
    return true
  }

  async function onMatchStart(): Promise<void> {
    if (isStarting) return
    isStarting = true
    try {
      await ensureSocketConnected()
      if ((await owesAiTest()) || isGone) return
      const reply = await controller.startMatch({ type: kind.type, time_rule: matchRule.value })
      if (reply && !succeeded(reply)) await openActiveRoom()
    } catch (error) {
      toast(toUserErrorText(error))
    } finally {
      isStarting = false
    }
  }

  async function onMatchCancel(): Promise<void> {
    const reply = await controller.cancelMatch()
    if (reply && !succeeded(reply)) await openActiveRoom()
  }

  /** The service refuses whoever is in a room already. */
  async function openActiveRoom(): Promise<void> {
    const active = await checkActiveRoom(roomService)
    if (isGone || !matchMode.value || active.status === 'free' || active.status === 'error') return
    await openRoomPage(activeRoomUrl(active), 'redirectTo')
  }

  /** Another game of the same kind, on a page of its own. */
  function matchRematchNav(isAtOnce = false): Promise<void> {
    return openRoomPage(roomUrl({ mode: room.roomMode, match: '1', ...(isAtOnce && { autostart: '1' }) }), 'redirectTo')
  }

  /** Whoever leaves looks for nobody any more. */
  function matchTeardown(): void {
    isGone = true
    if (search.value.matching) void controller.cancelMatch()
    controller.unbind()
  }

  if (matchEntered) {
    controller.onStateChange((state) => {
      if (state.error && state.error !== search.value.error) toast(state.error)
      search.value = state
    })
    if (kind.viaPush) controller.bind()
    void loadRule()
    void loadMember()
    onScopeDispose(matchTeardown)
  }

  return proxyRefs({
    matchMode,
    matchEntered,
    matchActive: computed(() => search.value.matching),
    matchTitle: kind.title,
    matchRule,
    matchMySlot,
    /** Whether a rematch is another search, and not the way back to the list of levels. */
    matchRematchInPlace: computed(() => room.roomMode === roomTypeRated || (matchEntered && room.roomMode !== roomTypeFriend)),
    onMatchStart,
    onMatchCancel,
    matchRematchNav,
  })
}
