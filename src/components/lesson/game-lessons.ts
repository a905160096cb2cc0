import { computed, proxyRefs, shallowRef } from 'vue'
import { Newest } from '@/core/late'
import { dataOf } from '@/network/api/api-reply'
import { readGameLessons } from '@/network/lessons/game-lessons'
import { featureFlags } from '@/utils/feature-flags'
import { recordService } from '@/wiring'
import { openLesson } from './lesson-page'

export type GameLessons = ReturnType<typeof useGameLessons>

/** The course that explains a recorded game, if there is one. */
export function useGameLessons() {
  const found = shallowRef(readGameLessons(null))
  const newest = new Newest()
  const lesson = computed(() => found.value.lessons[0])

  return proxyRefs({
    lesson,
    /** The opening that was played, "" for none with a name. */
    opening: computed(() => found.value.opening),
    async load(chessid: number | string): Promise<void> {
      if (!featureFlags.lesson) return
      const isNewest = newest.begin()
      const reply = await recordService.getGameEndInfo({ chessid }).catch(() => null)
      if (isNewest()) found.value = readGameLessons(reply && dataOf(reply).lessonInfo)
    },
    /** At the section that shows the game. */
    open(): void {
      if (!lesson.value) return
      const { id, sid } = lesson.value
      openLesson(id, { sid })
    },
  })
}
