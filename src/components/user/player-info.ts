/*
 * Turns the raw card of a player into texts and permitted actions, and runs the popup that shows
 * them. `showInfo` loads a card into a shallow ref, from which `view` and `actions` are computed;
 * the popup's buttons then act on that card. Requests made through `trying` wait for the
 * connection first and show their failures as toasts. Closing hides the popup but keeps the card,
 * which the handlers still read afterwards.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { RatingHistory } from '@/charts/rating-line'
import { numberOf, records, textOf, type FieldsOf } from '@/core/json'
import type { Grade } from '@/core/protocol/game-rules'
import type { DayAmount, MemberCard } from '@/core/protocol/members'
import type { ReportCategory } from '@/core/protocol/reports'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { readQvxVipFlag, regionText } from '@/network/members/member-rows'
import { toUserErrorText } from '@/network/user-error-text'
import { eventRankService } from '@/page-services'
import { sameId } from '@/services/play/players/room-player'
import { roomModeOf } from '@/services/play/room-mode'
import { activeRoomUrl } from '@/services/play/ways/active-room'
import { openRoomPage } from '@/services/play/ways/room-navigation'
import { getSessionUid } from '@/utils/session'
import { winRateText } from '@/utils/stat-number'
import { ensureSocketConnected, inviteManager, loadCommonData, memberService } from '@/wiring'
import { openChat, openProfile } from './user-pages'

type Card = FieldsOf<MemberCard>

/** A player as his card shows him. */
export interface UserInfoView {
  uid: string
  nickname: string
  avatar: string
  idText: string
  strengthname: string
  integralname: string
  isQvxVip: boolean
  /** He has played the computer for a grade. */
  hasAi: boolean
  /**
   * Both axes have the same length and order, oldest day first.
   */
  grades: RatingHistory
  currentDate: string
  /**
   * The newest rating, or 1500 when the card has no rating history.
   */
  currentScore: number
  /**
   * The newest entry of the integral list; `hasAi` tells whether there is one.
   */
  currentScore2: number
  /** Words and values, line by line. */
  statistics: [name: string, value: string][]
  facts: [name: string, value: string][]
}

/** What the user can do with a player from his card. */
export interface PlayerInfoActions {
  isSelf: boolean
  canFollow: boolean
  canChat: boolean
  canFight: boolean
  /** "" when there is no room of his to go to. */
  joinLabel: '' | '加入房间' | '旁观'
}

const ratingAtFirst = 1500

/** Long ids are a number behind a leading "1" and zeros. */
export function shortUidText(uid: unknown): string {
  const text = textOf(uid)
  // 10000123 becomes "123", while 9999999 is under the limit and stays. A long id that doesn't
  // begin with "1" isn't shortened either.
  return Number(text) >= 10_000_000 ? text.replace(/^10*/, '') : text
}

/** "1.5" in this year, "2026.12.31" in another one. */
export function formatGradeDay(day: string, year = new Date().getFullYear()): string {
  // Text that doesn't begin with eight digits gives no match; the empty array then leaves the
  // parts undefined, and the text is returned unchanged.
  const [, itsYear, month, date] = /^(\d{4})(\d\d)(\d\d)/.exec(day) ?? []
  if (!itsYear) return day
  // `Number` drops leading zeros: "20200205" gives "2.5" within 2020 and "2020.2.5" in other
  // years.
  return [...(Number(itsYear) === year ? [] : [itsYear]), Number(month), Number(date)].join('.')
}

function dayInWords(day: string): string {
  // Reversed, the day comes first and a missing year is simply undefined: "2.5" gives 2月5日,
  // "2019.12.31" gives 2019年12月31日. Text without a dot has no month and stays as it is.
  const [date, month, year] = day.split('.').reverse()
  return month ? `${year ? `${year}年` : ''}${month}月${date}日` : day
}

/** In the country, the province and the city. */
function places(...ranks: unknown[]): string {
  // A missing rank keeps its place as "-", so the order of country, province and city stays
  // readable; if all are missing or 0, a single "-" stands for them.
  return ranks.some(Boolean) ? ranks.map((rank) => textOf(rank) || '-').join('/') : '-'
}

export function buildUserInfoView(card: Card): UserInfoView {
  const { realname, engine, integralStatic } = card
  // The strength list is read as newest first and reversed, so that the chart runs forward and
  // `at(-1)` is the latest rating. `map` has made a new array, so the card's own list keeps its
  // order.
  const grades = records<DayAmount>(card.strengthStatic).map(({ day, num }) => ({ day: formatGradeDay(textOf(day)), num: numberOf(num) })).reverse()
  // Unlike the strength list, this one is taken as oldest first and isn't reversed.
  const aiGrades = records<DayAmount>(integralStatic)
  const hasAi = aiGrades.length > 0
  const last = grades.at(-1)
  return {
    uid: textOf(card.uid),
    nickname: textOf(card.nickname),
    avatar: textOf(card.avatar),
    idText: shortUidText(card.uid),
    strengthname: textOf(card.strengthname) || '暂无级别',
    integralname: textOf(card.integralname),
    isQvxVip: readQvxVipFlag(card.isQvxVip),
    hasAi,
    grades: { dataX: grades.map(({ day }) => day), dataY: grades.map(({ num }) => num) },
    currentDate: last ? dayInWords(last.day) : '',
    currentScore: last?.num ?? ratingAtFirst,
    currentScore2: numberOf(aiGrades.at(-1)?.num),
    statistics: [
      [hasAi ? '纯人对局数' : '评测局数', textOf(numberOf(card.strengthnum))],
      [hasAi ? '纯人对局胜率' : '胜率', winRateText(card.winrate, card.strengthnum)],
      ...(hasAi ? [['AI对局数', textOf(numberOf(card.integralnum))], ['AI对局胜率', winRateText(card.wininterate, card.integralnum)]] satisfies [string, string][] : []),
      ['棋力', typeof engine === 'number' && engine !== -1 ? String(engine) : '-'],
    ],
    facts: [
      ['地区', regionText(card) || '-'],
      ['排名', places(card.nationalitypaihang, card.resideprovincepaihang, card.residecitypaihang)],
      ...(hasAi
        ? [['AI排名', places(card.integralnationalitypaihang, card.integralresideprovincepaihang, card.integralresidecitypaihang)]] satisfies [string, string][]
        : []),
      ['实名认证', realname && Number(realname) !== 0 ? textOf(realname) : '未认证'],
      ['信用分', textOf(card.creditscore)],
    ],
  }
}

export function playerInfoActions(card: Card, myUid: unknown): PlayerInfoActions {
  const isSelf = sameId(card.uid, myUid)
  const isFollowed = numberOf(card.isFollow) > 0
  // Only roles 1 and 2 hold a seat; somebody in a room with role 3, for example, doesn't count as
  // playing.
  const isSeated = (role: unknown) => role === 1 || role === 2
  // Needed for a fight as well as for joining: the other player is online and the user himself has
  // no seat.
  const isFree = !isSelf && numberOf(card.isLogin) === 1 && !isSeated(card.myRole)
  // `canFight` asks for a player without a seat and this for one with a seat, so a card never
  // offers both. A room in which the user already is isn't offered.
  const hasRoom = isFree && isSeated(card.role) && !sameId(card.roomID, card.myRoomID)
  return {
    isSelf,
    canFollow: !isSelf && !isFollowed,
    canChat: !isSelf && isFollowed,
    canFight: isFree && !isSeated(card.role),
    joinLabel: hasRoom ? (card.roomPlayersLength === 1 ? '加入房间' : '旁观') : '',
  }
}

/**
 * The keys are also the kinds that `openGradeRule` accepts, sends to the service and looks up in
 * its reply.
 */
const ruleTitles = { strength: '等级分规则', integral: 'AI 等级分规则' }

export type PlayerInfo = ReturnType<typeof usePlayerInfo>

/** The card of a player, wherever somebody taps his picture or his name. */
export function usePlayerInfo() {
  const card = shallowRef<Card | null>(null)
  const rule = shallowRef<{ title: string; html: string; list: readonly Grade[] } | null>(null)
  const view = computed(() => card.value && buildUserInfoView(card.value))
  const shown = ref(false)
  // The id asked for last, "" once the popup is closed. An answer for another id is out of date.
  let wanted = ''

  async function trying(act: () => Promise<unknown>): Promise<void> {
    try {
      await ensureSocketConnected()
      await act()
    } catch (error) {
      toast(toUserErrorText(error))
    }
  }

  async function showInfo(uid: unknown): Promise<void> {
    const id = textOf(uid)
    if (!id) return
    wanted = id
    await trying(async () => {
      const found = await memberService.getProfile(id)
      // If A is tapped and then B, a late answer for A finds B wanted and is dropped; without this
      // it would replace B's card. Closing meanwhile also keeps the popup from opening again.
      if (wanted !== id) return
      if (!found) return toast('获取资料失败')
      card.value = found
      shown.value = true
    })
  }

  // `card` is left in place, so the handlers can close first and still read `view` for the uid and
  // nickname.
  function closeUserInfo(): void {
    wanted = ''
    shown.value = false
  }

  return proxyRefs({
    shown,
    view,
    actions: computed(() => card.value && playerInfoActions(card.value, getSessionUid())),
    rule,
    showInfo,
    closeUserInfo,
    onInfoHome() {
      closeUserInfo()
      if (view.value) openProfile(view.value.uid)
    },
    onInfoChat() {
      closeUserInfo()
      if (view.value) openChat(view.value.uid, view.value.nickname)
    },
    onInfoFollow: () =>
      trying(async () => {
        // Remembered because another card may be loaded while the request runs.
        const asked = card.value
        const { ok, envelope } = await memberService.follow(textOf(asked?.uid))
        toast(envelope.message || (ok ? '已关注' : '操作失败'))
        // Compared by identity, so the follow is marked only on the card it was asked for. The ref
        // is shallow: a new object is needed for `view` and `actions` to be computed again, after
        // which chat is offered in place of follow.
        if (ok && asked && asked === card.value) card.value = { ...asked, isFollow: 1 }
      }),
    onInfoFight() {
      closeUserInfo()
      if (view.value) void inviteManager.sendInvite(view.value.uid)
    },
    /** He watches first; a free seat is his with one more tap. */
    onInfoJoin() {
      if (!card.value) return
      const { roomID, roomType } = card.value
      closeUserInfo()
      void openRoomPage(activeRoomUrl({ status: 'playing', rid: textOf(roomID), watch: true, mode: roomModeOf(roomType) }))
    },
    onInfoReport: (type: ReportCategory, content: string) =>
      trying(async () => {
        const reply = await memberService.report(textOf(card.value?.uid), type, content)
        toast(reply.message || (succeeded(reply) ? '举报已提交' : '操作失败'))
      }),
    openGradeRule: (kind: keyof typeof ruleTitles) =>
      trying(async () => {
        const { strengthList, integralList } = await loadCommonData({ requireStrengthList: true })
        const reply = await eventRankService.getDescription([kind])
        // Set only when both requests are back. A refused description leaves `html` empty, but the
        // grades are still listed.
        rule.value = {
          title: ruleTitles[kind],
          html: succeeded(reply) ? textOf(reply.data?.[kind]) : '',
          list: kind === 'strength' ? strengthList : integralList,
        }
      }),
    closeGradeRule: () => void (rule.value = null),
  })
}
