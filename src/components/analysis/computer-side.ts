/*
 * Keeps the settings of the computer opponent and passes them to the analysis session. Levels come
 * from the engine service once the socket is connected; until then the other settings work without
 * a level. Changes to level, rule or time first update the refs and then go through one shared
 * apply step, while the side it plays is set on the session directly.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { Analysis } from '@/components/tree/analysis'
import { succeeded } from '@/core/protocol/result'
import { toast } from '@/kit/dialogs'
import { clampLevelIndex, resolveVipLevel, type LevelRow } from '@/rules/ai-level'
import type { Side } from '@/rules/board'
import { readAiLevels } from '@/services/ai/ai-levels'
import { gateAnalyseLevel } from '@/services/membership/purchase-gate'
import { stored } from '@/utils/stored'
import { engineService, ensureSocketConnected } from '@/wiring'
import type { AiMember } from './member'

const startLevel = stored('analyseStartLevelIndex', {
  // Accepts plain digits alone, so a missing value, "-1" or "2.5" reads as null. The upper limit
  // can't be checked until the levels are loaded.
  read: (value) => (/^\d+$/.test(String(value)) ? Number(value) : null),
  write: String,
})

/**
 * In seconds, as the upper limit of the time per move.
 */
const longestMove = 30
const noticeMs = 1000

/** The computer that plays a side of the analysed game, and how it plays. */
export function useComputerSide({ session }: Pick<Analysis, 'session'>, member: AiMember) {
  const levels = shallowRef<LevelRow[]>([])
  const levelIndex = ref(0)
  const rule = ref<0 | 1 | 2>(0)
  /** In seconds; 0 leaves it to the level. */
  const movetime = ref(5)

  // Sends the settings together, so the refs must be updated before it is called. Without a loaded
  // row the level's part is left out instead of being sent empty.
  function apply(): void {
    const row = levels.value[levelIndex.value]
    session.aiPlay.settings({ rule: rule.value, movetime: movetime.value, ...(row && { manMachine: manMachineOf(row) }) })
  }

  return proxyRefs({
    levels,
    levelIndex,
    rule,
    movetime,
    levelName: computed(() => levels.value[levelIndex.value]?.name ?? '加载中…'),
    /** Until the levels are there; it may be called again. */
    async load(): Promise<void> {
      // A failed attempt leaves the list empty, and that is what lets a later call try again.
      if (levels.value.length) return
      try {
        await ensureSocketConnected()
        const reply = await engineService.getManMachine({})
        if (!succeeded(reply)) return
        const { rows, suggested } = readAiLevels(reply.data)
        const last = startLevel.read()
        levels.value = rows
        // A stored index counts if the list still reaches that far: with 8 rows, 9 gives way to
        // the suggested level. The result is then resolved against the membership, without
        // changing what is stored.
        levelIndex.value = resolveVipLevel(rows, last !== null && last < rows.length ? last : suggested, member.isMember).index
        apply()
      } catch {
        // The settings ask again when they are opened.
      }
    },
    async changeLevel(wanted: number): Promise<void> {
      const rows = levels.value
      if (!rows.length) return
      const index = clampLevelIndex(rows, wanted)
      // Membership is asked about just for levels that need it, so the others change without a
      // wait.
      const isAllowed = !rows[index].vip || (await member.allows(gateAnalyseLevel))
      levelIndex.value = isAllowed ? index : resolveVipLevel(rows, index, false).index
      // The level that replaces a refused one isn't stored, so the user's last permitted choice
      // survives.
      if (isAllowed) startLevel.write(index)
      apply()
    },
    changeRule(wanted: 0 | 1 | 2): void {
      rule.value = wanted
      apply()
    },
    changeMovetime(wanted: number): void {
      // Rounds to whole seconds from 0 to 30: 12.6 becomes 13, 45 becomes 30, and a negative
      // number or NaN becomes 0.
      movetime.value = Math.max(0, Math.min(Math.round(wanted) || 0, longestMove))
      apply()
    },
    /** It takes this side, or stops playing it. */
    toggle(side: Side): void {
      // Choosing the side it already plays switches it off, without a notice. Choosing the other
      // side moves it there in one step.
      const isOff = session.getState().aiSide === side
      if (!isOff) toast(side === 'red' ? '电脑执红' : '电脑执黑', { ms: noticeMs })
      session.setAiSide(isOff ? null : side)
    },
  })
}

/**
 * Puts a level row into the shape that the session's settings take: the flag for members becomes
 * "1" or "0", and the row's index travels as the value.
 */
function manMachineOf({ index, name, level, caltime, kaiju, Cjk, vip }: LevelRow) {
  return { name, level, caltime, kaiju, vip: vip ? ('1' as const) : ('0' as const), Cjk: Cjk ?? '0', strength: '0' as const, value: index }
}
