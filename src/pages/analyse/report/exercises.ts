import { computed, onScopeDispose, proxyRefs, ref, shallowReactive } from 'vue'
import type { BoardArrow } from '@/board/board-view'
import { gradeBadge } from '@/components/analysis/grade-badge'
import type { TreeGame } from '@/components/tree/move-tree'
import { toast } from '@/kit/dialogs'
import type { MoveGrade } from '@/rules/analysis/move-grade'
import type { RetryItem } from '@/rules/analysis/retry-item'
import type { Side } from '@/rules/board'
import { formatIccsMove, normalizeIccsMove, parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { stepToChinese } from '@/rules/notation'
import { formatPosition, positionAfter } from '@/rules/position'
import type { BoardOwner } from './board-owner'
import type { Review } from './review'

export type Exercises = ReturnType<typeof useExercises>

/** The user's answer to an exercise. */
export interface RetryAnswer {
  step: string
  /** In words. */
  move: string
  /** The engine is still thinking about it. */
  judging: boolean
  /** Null when nobody could tell. */
  judgement: { score: number; grade: MoveGrade | null } | null
}

const playedColor = '#ff4444'

/** The faults of one side as exercises: the position before each is on the board again, and the user finds a better move. */
export function useExercises(game: TreeGame, review: Review, board: BoardOwner) {
  const { session } = review
  const side = ref<Side>('red')
  const active = ref(-1)
  const hinted = ref(false)
  const answers = shallowReactive(new Map<RetryItem, RetryAnswer>())
  const list = computed(() => review.retryLists[side.value])
  const item = computed(() => list.value[active.value] ?? null)
  const answer = computed(() => (item.value && answers.get(item.value)) ?? null)
  const isJudging = computed(() => [...answers.values()].some(({ judging }) => judging))

  // With a new report come new exercises.
  session.onDone(() => answers.clear())
  // Nobody is to hear what becomes of a late judgement.
  onScopeDispose(() => answers.clear())

  function close(): void {
    active.value = -1
    hinted.value = false
  }

  function open(index: number): void {
    if (!list.value[index] || isJudging.value || !board.take('exercise', close)) return
    game.tree.showMainLine()
    active.value = index
  }

  async function judge(asked: RetryItem, step: string): Promise<void> {
    const given: RetryAnswer = { step, move: stepToChinese(asked.position.board, step) || step, judging: true, judgement: null }
    hinted.value = false
    answers.set(asked, given)
    const judgement = await session.retryProbe(asked, step)
    if (answers.get(asked) !== given) return
    answers.set(asked, { ...given, judging: false, judgement })
    if (!judgement) toast('网络异常，请重试')
  }

  return proxyRefs({
    side,
    list,
    answers,
    active,
    answer,
    position: computed(() => {
      if (!item.value) return ''
      const { position } = item.value
      return formatPosition(answer.value ? positionAfter(position, answer.value.step) : position)
    }),
    lastMove: computed(() => parseMoveCoords(answer.value?.step)),
    /** Who is to find a move; null when he has. */
    mover: computed(() => (item.value && !answer.value && !isJudging.value ? item.value.side : null)),
    score: computed(() => answer.value?.judgement?.score ?? item.value?.score ?? null),
    /** The move that was played, until there is an answer. */
    arrows: computed((): BoardArrow[] => {
      const move = answer.value ? null : parseMoveCoords(item.value?.step)
      return move ? [{ ...move, color: playedColor }] : []
    }),
    badge: computed(() => gradeBadge(parseMoveCoords(answer.value?.step), answer.value?.judgement?.grade)),
    /** The piece that the engine would move. */
    halo: computed(() => (hinted.value ? parseMoveCoords(item.value?.correctStep)?.from ?? null : null)),
    open,
    play({ from, to }: MovePoints): boolean {
      if (!item.value) return false
      void judge(item.value, formatIccsMove(from, to))
      return true
    },
    toggleHint(): void {
      hinted.value = !hinted.value
    },
    /** Has the engine's own move played. */
    showAnswer(): void {
      const step = normalizeIccsMove(item.value?.correctStep)
      if (item.value && step && !isJudging.value) void judge(item.value, step)
    },
    redo(): void {
      if (item.value) answers.delete(item.value)
    },
    next: () => open((active.value + 1) % list.value.length),
    showSide(next: Side): void {
      if (board.owner === 'exercise') board.release()
      side.value = next
    },
  })
}
