/*
 * Opens a level on the given game controller and counts it once it is passed. Entering checks the
 * number, loads the table and compares the level with the stored progress before the place is
 * replaced and the game starts with the user as red. The title, the next level and what pass
 * reports are all read from that place, so a level has to be entered before it can be passed.
 */
import { computed, proxyRefs, shallowRef } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { Newest } from '@/core/late'
import { toast } from '@/kit/dialogs'
import { ratingPrompt } from '@/page-services'
import { endgameAiLevelRow } from '@/rules/ai-level'
import { parsePosition } from '@/rules/position'
import { globalLevelNumber, isLevelUnlocked, levelOfGlobalNumber } from '@/rules/endings/endgame-series'
import { seriesDisplay } from '@/services/practice/endgame-names'
import { reportEndgamePass, storedPassedForUser, storeEndgameProgress, syncEndgameProgress } from '@/services/practice/endgame-progress'
import { api } from '@/wiring'
import { loadSeriesLevels, type EndgameRow } from '../endgame-tables/endgame-table'

interface Place {
  seriesId: number
  level: number
  row: EndgameRow | undefined
}

/** The level of the endgame challenge that is played. */
export function useEndgameLevel({ ctrl }: Pick<AiGame, 'ctrl'>) {
  const place = shallowRef<Place>({ seriesId: 0, level: 0, row: undefined })
  const number = computed(() => globalLevelNumber(place.value.seriesId, place.value.level))
  const entries = new Newest()
  let counted = false

  /** Answers why it can't be played, or "". */
  async function open(seriesId: number, level: number, isWanted: () => boolean): Promise<string> {
    const wanted = globalLevelNumber(seriesId, level)
    if (!wanted) return '关卡参数错误'
    // Started before the table is loaded, so that both run side by side. It is awaited only if the
    // stored progress doesn't unlock the level, and the store is then read once more.
    const synced = syncEndgameProgress(api)
    const table = await loadSeriesLevels(seriesId).catch(() => null)
    if (!table) return '关卡数据加载失败'
    // Who has come this far here needn't wait for the service.
    if (!isLevelUnlocked(storedPassedForUser(), wanted)) await synced
    // Another level may have been entered during the waits; the older call must not replace its
    // place or restart the board.
    if (!isWanted()) return ''
    if (!isLevelUnlocked(storedPassedForUser(), wanted)) return '请先通过前面的关卡'
    // Levels count from 1, rows from 0: level 1 is table[0].
    const row = table[level - 1]
    place.value = { seriesId, level, row }
    counted = false
    if (row) ctrl.start({ levelRow: endgameAiLevelRow, userSide: 'red', start: parsePosition(row[0]) })
    else toast('关卡局面缺失')
    return ''
  }

  return proxyRefs({
    seriesId: computed(() => place.value.seriesId),
    level: computed(() => place.value.level),
    row: computed(() => place.value.row),
    next: computed(() => levelOfGlobalNumber(number.value + 1)),
    title: computed(() => {
      const { seriesId, level } = place.value
      return level ? `${seriesDisplay(seriesId).name || '残局闯关'}·第 ${level} 关` : '残局闯关'
    }),
    /** False when it can't be played; the user has been told. */
    async enter(seriesId: number, level: number): Promise<boolean> {
      const fault = await open(seriesId, level, entries.begin())
      if (fault) toast(fault)
      return !fault
    },
    /** Once for each time that a level was entered. */
    async pass(): Promise<void> {
      if (counted) return
      // Set before the report is awaited, so a second call in the meantime does nothing.
      counted = true
      // Progress moves by one level at a time: with 12 stored, passing 13 stores 13, while passing
      // 5 again leaves 12 and is still reported.
      if (number.value === storedPassedForUser() + 1) storeEndgameProgress(number.value)
      ratingPrompt.schedule('endgame_pass')
      await reportEndgamePass(api, number.value)
    },
  })
}
