/*
 * Runs the practice of one position and lets the user step through the others of its lesson. start
 * plays the given position at once and fetches the lesson's list beside it; when that comes, the
 * current position is exchanged for its twin in the list, from which index and the steps are
 * worked out.
 */
import { computed, proxyRefs, ref, shallowRef } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import type { LessonPractice } from '@/components/practice/lesson-practice'
import { lessonApi } from '@/page-services'
import { lessonAiLevelRow } from '@/rules/ai-level'
import { startPosition } from '@/rules/position'
import { readPositionText } from '@/rules/position-text'

type Position = Pick<LessonPractice, 'title' | 'fen'>

/** The practised position, and the others of its lesson. */
export function usePracticePositions({ ctrl }: Pick<AiGame, 'ctrl'>) {
  const list = shallowRef<readonly Position[]>([])
  const current = shallowRef<Position>({ title: '', fen: '' })
  const loading = ref(false)
  // Compares by identity, so it is -1 until loadOthers has made current one of the list's own
  // objects.
  const index = computed(() => list.value.indexOf(current.value))

  /** Whoever is to move is the user. */
  function play(position: Position | undefined): void {
    // A step beyond either end finds no entry and leaves the running game alone.
    if (!position) return
    current.value = position
    const start = readPositionText(position.fen, 'black') ?? startPosition
    ctrl.start({ levelRow: lessonAiLevelRow, userSide: start.side, start })
  }

  async function loadOthers({ lessonId, isBuy, freeOnly }: LessonPractice): Promise<void> {
    // Someone who hasn't bought the lesson gets others only in the free mode.
    if (!lessonId || !(isBuy || freeOnly)) return
    loading.value = true
    // Without the others this one can still be practised.
    const chapters = await lessonApi.fetchLessonCatalog(lessonId).catch(() => [])
    loading.value = false
    // Sections without a numeric tid other than 0 are left out; without a purchase only the free
    // ones stay.
    const open = chapters.flatMap(({ sections }) => sections).filter(({ tid, isFree }) => Number(tid) && (isBuy || isFree === 1))
    const { title, fen } = current.value
    list.value = open
    // Title and position together come first, since two sections may share a position. With no
    // match at all the game goes on outside the list, and hasNext stays false.
    current.value = open.find((other) => other.fen === fen && other.title === title) ?? open.find((other) => other.fen === fen) ?? current.value
  }

  return proxyRefs({
    title: computed(() => current.value.title),
    count: computed(() => list.value.length),
    loading,
    index,
    hasNext: computed(() => index.value >= 0 && index.value < list.value.length - 1),
    start(practice: LessonPractice): void {
      play(practice)
      void loadOthers(practice)
    },
    goToLast: () => play(list.value[index.value - 1]),
    goToNext: () => play(list.value[index.value + 1]),
  })
}
