/*
 * Lets the user pick the computer's level and shows how he has done at it. loadLevels fetches the
 * levels and the membership together and picks the last level or the suggested one. Each pick goes
 * through pickLevel, which also starts refreshStats, where only the newest request may write its
 * answer. allowPicked guards the levels for members: it moves a denied pick to a permitted level
 * and opens the paywall.
 */
import { markRaw } from 'vue'
import { systemClock } from '@/core/clock'
import { Newest, pause } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { pageMixin } from '@/kit/pages'
import type { AiRanks, ComputerApi } from '@/network/computer-api'
import { toUserErrorText } from '@/network/user-error-text'
import { clampLevelIndex, resolveVipLevel, type LevelRow } from '@/rules/ai-level'
import { readAiLevels } from '@/services/ai/ai-levels'
import { showAiVipPaywall } from '@/services/membership/ai-vip-paywall'
import { gateAiSetupExpired, gateAiSetupLevel } from '@/services/membership/purchase-gate'
import { aiMemberProductName } from '@/utils/product'
import { getSessionUid } from '@/utils/session'
import { stored } from '@/utils/stored'
import { computerApi, engineService, ensureSocketConnected, memberService } from '@/wiring'
import type { SetupPage } from './setup-page'

/** The level of the game that was started last; null before the first. */
export const lastLevel = stored('aiLevelIndex', {
  read: (value) => (/^\d+$/.test(String(value)) ? Number(value) : null),
  write: String,
})

export const neededText = `开通${aiMemberProductName}后可使用该电脑级别`
const expiredText = `${aiMemberProductName}已到期，续费后可继续使用该电脑级别`

/** While the knob moves, the levels that it passes aren't asked about. */
const restMs = 150

/** How the user has done at a level. */
interface LevelStats {
  level: number
  record: Awaited<ReturnType<ComputerApi['loadAiWinRate']>>
  ranks: AiRanks | null
}

export interface SetupLevel {
  levels: LevelRow[]
  /** From the start: before the login nothing can be loaded. */
  levelsLoading: boolean
  /**
   * Index into `levels`, and also the level number that the statistics are asked for.
   */
  pickedIndex: number
  qvxVip: boolean
  /** null while they are on their way. */
  stats: LevelStats | null
  /**
   * Raw, as it is bookkeeping for overlapping requests and nothing that the page renders.
   */
  statsRequests: Newest
  readonly currentName: string
  readonly currentVip: boolean
  readonly passRateText: string
  readonly statsLine: string
  readonly rankNational: string
  loadLevels(): Promise<void>
  /** Whether the server has told. */
  refreshQvxVip(): Promise<boolean>
  refreshStats(): Promise<void>
  pickLevel(index: number): void
  /** False, and the highest free level, for a level that the user may not play: `text` tells him why. */
  allowPicked(text: string, gate: string): boolean
  /** The knob has been let go. */
  onSlide(): void
}

export const levelMixin = pageMixin<SetupPage, SetupLevel>({
  data: () => ({
    levels: [],
    levelsLoading: true,
    pickedIndex: 0,
    qvxVip: false,
    stats: null,
    statsRequests: markRaw(new Newest()),
  }),

  computed: {
    currentName() {
      return this.levels[this.pickedIndex]?.name ?? (this.levelsLoading ? '…' : '默认')
    },
    currentVip() {
      return this.levels[this.pickedIndex]?.vip ?? false
    },
    passRateText() {
      return this.stats?.record ? `${this.stats.record.pass}%` : '—'
    },
    statsLine() {
      // The dots mean that an answer is on its way. Once stats are there without a record, or when
      // there are no levels, the text says that there are no results.
      if (!this.stats?.record) return this.levels.length > 0 && !this.stats ? '…' : '暂无战绩'
      const { win, lose, draw } = this.stats.record
      // 3 wins, 1 loss and 2 draws give 300 / 6, so 50%. The minimum of 1 avoids 0 / 0 when no
      // game has been played.
      return `${Math.round((win * 100) / Math.max(1, win + lose + draw))}%(胜${win}负${lose}和${draw})`
    },
    rankNational() {
      return this.stats?.ranks?.nationalitypaihang || '未上榜'
    },
  },

  onUnload() {
    // An answer that comes after the page is gone is no longer taken up.
    this.statsRequests.cancel()
  },

  methods: {
    async loadLevels() {
      this.levelsLoading = true
      try {
        await ensureSocketConnected()
        // Both are awaited together, so the membership has been asked for before the picked level
        // is judged.
        const [reply, vipKnown] = await Promise.all([engineService.getManMachine({}), this.refreshQvxVip()])
        if (succeeded(reply)) {
          const { rows, suggested } = readAiLevels(reply.data)
          const last = lastLevel.read()
          this.levels = rows
          // The list may have become shorter: a stored 7 with 5 rows falls back to the suggested
          // level.
          this.pickLevel(last !== null && last < rows.length ? last : suggested)
          // Skipped when the membership couldn't be learned, so that a failed request doesn't take
          // a member's level away.
          if (vipKnown) this.allowPicked(expiredText, gateAiSetupExpired)
        } else toast(reply.message || '等级配置加载失败')
      } catch (error) {
        toast(toUserErrorText(error))
      }
      this.levelsLoading = false
    },

    /** What can't be learned stays as it was. */
    async refreshQvxVip() {
      const uid = getSessionUid()
      if (uid === null) return false
      const member = await memberService.getMyQvxVip(uid).catch(() => null)
      if (member === null) return false
      // Only the change from member to non-member counts. Someone who never was one isn't told
      // that his membership has run out.
      const expired = this.qvxVip && !member
      this.qvxVip = member
      if (expired) this.allowPicked(expiredText, gateAiSetupExpired)
      return true
    },

    async refreshStats() {
      const isNewest = this.statsRequests.begin()
      const level = this.pickedIndex
      // Numbers of another level must not stand under this one; those of the same level stay
      // visible while they are renewed.
      if (this.stats?.level !== level) this.stats = null
      if (this.levels.length === 0) return
      await pause(systemClock, restMs)
      // While the knob moves, each pick begins a newer request, so only the level where it rests
      // for 150 ms is asked about.
      if (!isNewest()) return
      const [record, ranks] = await Promise.all([
        computerApi.loadAiWinRate(level).catch(() => null),
        computerApi.loadAiRankSelf(level).catch(() => null),
      ])
      // Checked again, because the pick may have changed during loading. If one of the two
      // requests failed, its earlier value for this level is kept.
      if (isNewest()) this.stats = { level, record: record ?? this.stats?.record ?? null, ranks: ranks ?? this.stats?.ranks ?? null }
    },

    pickLevel(index) {
      // Clamped first, since refreshStats reads `pickedIndex` at once.
      this.pickedIndex = clampLevelIndex(this.levels, index)
      void this.refreshStats()
    },

    allowPicked(text, gate) {
      const { index, denied } = resolveVipLevel(this.levels, this.pickedIndex, this.qvxVip)
      if (!denied) return true
      // The pick is moved before the paywall opens, so the denied level isn't left selected if the
      // user just closes it.
      this.pickLevel(index)
      void showAiVipPaywall(text, gate)
      return false
    },

    onSlide() {
      this.allowPicked(neededText, gateAiSetupLevel)
    },
  },
})
