/*
 * Connects a MistakeDrillController to the board and the step bar. The page calls ask with a list
 * and an index, the controller publishes a state for each change, and the position, arrows, badge
 * and buttons are computed from the latest one. Moves, retries and requests for the answer go back
 * to the controller, while the hint and the place in the list are kept here.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef, watch } from 'vue'
import type { BoardArrow } from '@/board/board-view'
import { bestColor, gradeBadge } from '@/components/analysis/grade-badge'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import { createStepAnalyser } from '@/components/play/ai-game-parts'
import { openLessonPractice } from '@/components/practice/lesson-practice'
import { useReload } from '@/components/reload'
import { systemClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { normalizeIccsMove, parseMoveCoords, type MovePoints } from '@/rules/move-text'
import { stepToChinese } from '@/rules/notation'
import { formatPosition, parsePosition, positionAfter } from '@/rules/position'
import { MistakeDrillController } from '@/services/practice/mistake-drill-controller'
import { sideOfQuestion, type DrillArgs } from './questions'

const replyColor = '#333333'

/** One question after the other, each with what the board and the bar below it need. */
export function useMistakeDrill() {
  // Owns the run of a question, and is destroyed with the scope that called this function.
  const ctrl = new MistakeDrillController({
    clock: systemClock,
    createAnalyser: (onStep) => createStepAnalyser(onStep, { backfill: false }),
  })
  // The state is read once here because the listener below only brings later changes. The ref is
  // shallow, so its readers follow when the whole state object is replaced.
  const state = shallowRef(ctrl.getState())
  ctrl.onStateChange((next) => void (state.value = next))
  onScopeDispose(() => ctrl.destroy())
  // Reloading retries the question, on condition that the phase is 'error'.
  useReload(() => ctrl.retry(), () => state.value.phase === 'error')

  const questions = shallowRef<DrillArgs>({ list: [], index: 0, title: '' })
  const hintShown = ref(false)
  const best = computed(() => parseMoveCoords(normalizeIccsMove(state.value.bestStep)))
  const played = computed(() => parseMoveCoords(state.value.userMove))
  // With three questions, index 2 is the last, as 2 >= 2. The empty list at the start gives 0 >=
  // -1, so the button for the next question is disabled then too.
  const isLast = computed(() => questions.value.index >= questions.value.list.length - 1)

  watch(() => state.value.phase, (phase) => {
    // A hint belongs to the thinking time: it goes as soon as the phase is no longer 'ready'.
    if (phase !== 'ready') hintShown.value = false
    if (phase !== 'done') return
    // A pass is tested before the grade. A move that did not pass but is graded correct gets no
    // toast, and a missing grade is shown as a dash.
    const { passed, grade } = state.value
    if (passed) toast('答对了！')
    else if (!grade?.isCorrect) toast(`评级「${grade?.grade || '—'}」，看看正解`)
  })

  function ask(args: DrillArgs): void {
    // Replaced as a whole, since the ref is shallow. The index has to lie within the list, because
    // the question found there is used at once.
    questions.value = args
    hintShown.value = false
    const question = args.list[args.index]
    // The question knows better than its text whose move is looked for.
    ctrl.start({ ...parsePosition(question.fen), side: sideOfQuestion(question) })
  }

  function playOn(): void {
    // Continues from the question itself, not from the position after the user's move.
    void openLessonPractice({ lessonId: '', fen: formatPosition(state.value.question), title: '失误局面续弈', isBuy: false, freeOnly: false })
  }

  return proxyRefs({
    state,
    questions,
    ask,
    position: computed(() => {
      // The board shows the question until a move is made, then the position after that move.
      // Setting userMove back in the state is enough to take it back; before the first question
      // there is no position.
      const { phase, question, userMove } = state.value
      return phase === 'idle' ? '' : formatPosition(userMove ? positionAfter(question, userMove) : question)
    }),
    lastMove: played,
    mover: computed(() => (state.value.phase === 'ready' ? state.value.question.side : null)),
    play: (move: MovePoints) => ctrl.userMove(move),
    badge: computed(() => gradeBadge(played.value, state.value.grade)),
    /** The engine's move, when the question is over or the user has asked for it, and what his own leads to. */
    arrows: computed((): BoardArrow[] => {
      const { phase, grade, answerShown, passed, reply } = state.value
      // Once the question is done, the best move is drawn unless the grade is correct, even if the
      // answer was never asked for. While it is still open, the arrow depends on answerShown.
      const isTold = phase === 'done' ? !grade?.isCorrect : phase === 'ready' && answerShown
      // The reply is drawn only for a move that has not passed.
      const answer = passed ? null : parseMoveCoords(normalizeIccsMove(reply))
      // Both arrows may appear together, the best move first; a move that couldn't be parsed adds
      // none.
      return [...(best.value && isTold ? [{ ...best.value, color: bestColor }] : []), ...(answer ? [{ ...answer, color: replyColor, label: '应' }] : [])]
    }),
    /** The piece to move, not where. */
    halo: computed(() => (hintShown.value ? best.value?.from ?? null : null)),
    bestMove: computed(() => stepToChinese(state.value.question.board, state.value.bestStep) || normalizeIccsMove(state.value.bestStep)),
    dockItems: computed((): StepBarItem[] => {
      // The phase decides which buttons work: the hint needs 'ready' and a known best move, the
      // answer only the move, and retrying or playing on any phase but 'idle'.
      const { phase } = state.value
      return [
        {
          label: hintShown.value ? '提示开' : '提示关',
          icon: hintShown.value ? 'icon-bulb-f' : 'icon-bulb-off',
          disabled: !best.value || phase !== 'ready',
          // Only the local flag changes; the controller doesn't hear of a hint, unlike a request
          // for the answer.
          run: () => void (hintShown.value = !hintShown.value),
        },
        { label: '答案', icon: 'icon-eye', disabled: !best.value, run: () => ctrl.showAnswer() },
        { label: phase === 'error' ? '重评' : '重试', icon: 'icon-reload', disabled: phase === 'idle', run: () => ctrl.retry() },
        { label: '下一题', icon: 'icon-caret-right-f', disabled: isLast.value, run: () => ask({ ...questions.value, index: questions.value.index + 1 }) },
        { label: '续弈', icon: 'icon-swords', disabled: phase === 'idle', run: playOn },
      ]
    }),
  })
}

