import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue'
import { systemClock } from '@/core/clock'
import { Newest, pause } from '@/core/late'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import type { AiRanks, ComputerApi } from '@/network/play/computer-api'
import { toUserErrorText } from '@/network/user-error-text'
import { clampLevelIndex, resolveVipLevel, type LevelRow } from '@/rules/ai-level'
import { aiOpponentFace, readAiLevels } from '@/services/ai/ai-levels'
import { offerAiVip } from '@/services/membership/offer-ai-vip'
import { gateAiSetupExpired, gateAiSetupLevel } from '@/services/membership/purchase-gate'
import { aiMemberProductName } from '@/utils/product'
import { stored } from '@/utils/stored'
import { aiMembership, computerApi, engineService, ensureSocketConnected } from '@/wiring'

/** The level of the game that was started last; null before the first. */
const lastLevel = stored('aiLevelIndex', {
  read: (value) => (/^\d+$/.test(String(value)) ? Number(value) : null),
  write: String,
})

const neededText = `开通${aiMemberProductName}后可使用该电脑级别`
const expiredText = `${aiMemberProductName}已到期，续费后可继续使用该电脑级别`

/** While the knob moves, the levels that it passes aren't asked about. */
const restMs = 150

/** How the user has done at a level. */
interface LevelStats {
  level: number
  record: Awaited<ReturnType<ComputerApi['loadAiWinRate']>>
  ranks: AiRanks | null
}

/** The computer's strength, and how the user stands against it. */
export function useLevel() {
  const levels = shallowRef<LevelRow[]>([])
  /** From the start: before the login nothing can be loaded. */
  const loading = ref(true)
  const pickedIndex = ref(0)
  /** null while they are on their way. */
  const stats = shallowRef<LevelStats | null>(null)
  const statsRequests = new Newest()
  onScopeDispose(() => statsRequests.cancel())

  const current = computed(() => levels.value[pickedIndex.value])

  async function load(): Promise<void> {
    loading.value = true
    try {
      await ensureSocketConnected()
      const [reply, memberKnown] = await Promise.all([engineService.getManMachine({}), refreshMembership()])
      if (succeeded(reply)) {
        const { rows, suggested } = readAiLevels(reply.data)
        const last = lastLevel.read()
        levels.value = rows
        pick(last !== null && last < rows.length ? last : suggested)
        if (memberKnown) allowPicked(expiredText, gateAiSetupExpired)
      } else toast(reply.message || '等级配置加载失败')
    } catch (error) {
      toast(toUserErrorText(error))
    }
    loading.value = false
  }

  /** Whether the server has told; what can't be learned stays as it was. */
  async function refreshMembership(): Promise<boolean> {
    const before = aiMembership.isMember
    const member = await aiMembership.hasMemberVipLevel()
    if (member === null) return false
    if (before && !member) allowPicked(expiredText, gateAiSetupExpired)
    return true
  }

  async function refreshStats(): Promise<void> {
    const isNewest = statsRequests.begin()
    const level = pickedIndex.value
    if (stats.value?.level !== level) stats.value = null
    if (levels.value.length === 0) return
    await pause(systemClock, restMs)
    if (!isNewest()) return
    const [record, ranks] = await Promise.all([
      computerApi.loadAiWinRate(level).catch(() => null),
      computerApi.loadAiRankSelf(level).catch(() => null),
    ])
    const known = stats.value
    if (isNewest()) stats.value = { level, record: record ?? known?.record ?? null, ranks: ranks ?? known?.ranks ?? null }
  }

  function pick(index: number): void {
    pickedIndex.value = clampLevelIndex(levels.value, index)
    void refreshStats()
  }

  /** False, and the highest free level, for a level that the user may not play: `text` tells him why. */
  function allowPicked(text = neededText, gate = gateAiSetupLevel): boolean {
    const asked = pickedIndex.value
    const { index, denied } = resolveVipLevel(levels.value, asked, aiMembership.isMember === true)
    if (!denied) return true
    pick(index)
    void aiMembership.know().then((isMember) => offerAiVip(isMember, text, gate) && pick(asked))
    return false
  }

  return proxyRefs({
    levels,
    loading,
    pickedIndex,
    load,
    pick,
    allowPicked: () => allowPicked(),
    /** What may have changed while the user was elsewhere. */
    refresh(): void {
      if (levels.value.length === 0) return
      void refreshMembership()
      void refreshStats()
    },
    refreshStats,
    remember: () => void lastLevel.write(pickedIndex.value),
    row: computed(() => current.value ?? null),
    name: computed(() => current.value?.name ?? (loading.value ? '…' : '默认')),
    face: computed(() => (loading.value && !current.value ? '' : aiOpponentFace(current.value))),
    /** For what is known of the picked level. */
    waiting: computed(() => loading.value || (levels.value.length > 0 && !stats.value)),
    passRateText: computed(() => (stats.value?.record ? `${stats.value.record.pass}%` : '—')),
    statsLine: computed(() => {
      const { win = 0, lose = 0, draw = 0 } = stats.value?.record ?? {}
      const games = win + lose + draw
      return games === 0 ? '暂无战绩' : `${Math.round((win * 100) / games)}%(胜${win}负${lose}和${draw})`
    }),
    rankNational: computed(() => stats.value?.ranks?.nationalitypaihang || '未上榜'),
  })
}
