import { computed, proxyRefs, ref, shallowRef } from 'vue'
import { memberOf, numberOf, records } from '@/core/json'
import { succeeded } from '@/core/protocol/result'
import type { LevelProgress } from '@/core/protocol/room'
import { toast } from '@/kit/dialogs'
import { toUserErrorText } from '@/network/user-error-text'
import { matchService } from '@/page-services'
import { aiGuankaLevel } from '@/rules/ai-level'
import { accountService, ensureSocketConnected } from '@/wiring'

export interface GuankaLevel {
  num: number
  /** How many have passed it. */
  successsum: number
  state: 'passed' | 'current' | 'locked'
  /** With one colour it is won already. */
  won?: 'red' | 'black'
}

const sides = ['red', 'black'] as const

/** So many open the match for all who have passed them. */
export const matchFromLevels = 5

/** The stage that the user has reached: every level below it is passed. */
async function loadStage(): Promise<number> {
  await ensureSocketConnected()
  return aiGuankaLevel({ data: await accountService.getSelfMemberInfo() })
}

/** The AI levels as the user stands to them. */
export function useGuankaLevels() {
  const progress = shallowRef<LevelProgress>({ list: [], tongguan: 0 })
  const stage = ref(1)
  /** Also before the first answer. */
  const loading = ref(true)
  const error = ref('')

  const levels = computed(() =>
    progress.value.list.map(({ num, successsum }): GuankaLevel => {
      const state = num < stage.value ? 'passed' : num === stage.value ? 'current' : 'locked'
      return { num, successsum, state, ...(state === 'current' && { won: progress.value.won }) }
    }),
  )

  /** Without levels it stands in their place. */
  function fail(text: string): void {
    if (levels.value.length > 0) toast(text)
    else error.value = text
  }

  async function refresh(): Promise<void> {
    loading.value = true
    error.value = ''
    try {
      await ensureSocketConnected()
      const [reply, reached] = await Promise.all([matchService.getGuankaList(), loadStage()])
      stage.value = reached
      if (succeeded(reply)) progress.value = readProgress(reply.data)
      else fail(reply.message || '关卡列表加载失败')
    } catch (fault) {
      fail(toUserErrorText(fault))
    } finally {
      loading.value = false
    }
  }

  return proxyRefs({ levels, stage, loading, error, tongguan: computed(() => progress.value.tongguan), passed: computed(() => Math.max(0, stage.value - 1)), refresh })
}

function readProgress({ list, tongguan, won }: LevelProgress): LevelProgress {
  const rows = records<LevelProgress['list'][0]>(list).map(({ num, successsum }) => ({ num: numberOf(num), successsum: numberOf(successsum) }))
  return { list: rows.filter(({ num }) => num > 0).sort((one, other) => one.num - other.num), tongguan: numberOf(tongguan), won: memberOf(sides, won) }
}
