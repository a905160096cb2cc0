/*
 * Supplies the buttons under the report's board, the menu and the navigation that open from them,
 * and the jump from the chart. Autoplay, a compared line and an exercise compete for one board,
 * and `board.owner` says who has it. That owner decides which set of step buttons is shown and
 * which position is passed on. Autoplay has to take the board before it starts and gives it back
 * through `release`.
 */
import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import { buttonsAfter } from '@/components/bars/buttons-after'
import type { Collect } from '@/components/collections/collect'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import { useAutoPlay } from '@/components/tree/auto-play'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { TreeGame } from '@/components/tree/move-tree'
import { useTreeNavigation } from '@/components/tree/navigation'
import { toast } from '@/kit/dialogs'
import { onPage } from '@/kit/pages'
import { shareSheet } from '@/page-services'
import { handoffToAnalyse } from '@/utils/handoff'
import { navigateBackOrHome, navigatePage } from '@/utils/navigation'
import { appDisplayName } from '@/utils/product'
import type { BoardOwner } from './board-owner'
import type { ComparedLines } from './compared-lines'
import type { Exercises } from './exercises'
import type { Review } from './review'

interface Parts {
  game: TreeGame
  review: Review
  board: BoardOwner
  forks: BranchForks
  lines: ComparedLines
  exercises: Exercises
  collectPosition: Collect
  collectRecord: Collect
  turned: Ref<boolean>
  /** Of the reviewed record; 0 when only this device has the game. */
  chessid: Ref<number>
}

/** The buttons under the board, what opens from them, and what they do. */
export function useReportBars({ game, review, board, forks, lines, exercises, collectPosition, collectRecord, turned, chessid }: Parts) {
  const { tree } = game
  const menuOpen = ref(false)
  // The callback gives the board back from autoplay's side, so the owner doesn't stay 'autoPlay'
  // after playing is over.
  const auto = useAutoPlay(game, () => board.release(), 'wait')
  // Autoplay starts only if `take` grants the board. `auto.stop` is handed over with the request,
  // so the board's owner logic has a way to end the playing.
  const navigation = useTreeNavigation(game, forks, {
    start: () => void (board.take('autoPlay', auto.stop) && auto.start()),
    stop: board.release,
  })
  // It ends with the page's time on screen, and gives the board back.
  onPage({ onHide: () => void (board.owner === 'autoPlay' && board.release()) })

  /** Where a line on the board stands, else the game, also under an exercise. */
  const currentFen = () => (board.owner === 'line' ? lines.position : game.position)

  // Used in both sets of steps, so the menu can be reached during an exercise too.
  const menuItem: StepBarItem = {
    label: '菜单',
    icon: 'icon-menu-2',
    run() {
      // Only autoplay is ended here. An unconditional release would also take the board from a
      // line or an exercise whenever the menu opens.
      if (auto.playing) board.release()
      menuOpen.value = true
    },
  }

  function analyse(): void {
    // Written before navigating, so it is there when the analysis page looks for it. It carries a
    // position and no game, so that page starts a new tree from the position, without the moves
    // that led to it.
    handoffToAnalyse({ fen: currentFen(), flip: turned.value })
    void navigatePage('/pages/analyse/index')
  }

  const steps = computed((): StepBarItem[] => {
    const { ready, stepIndex, maxStep } = game.state
    // Stepping waits while a compared line is playing. The pause button ignores this, so autoplay
    // can be stopped at any time.
    const isBlocked = !ready || lines.playing
    // Steps run from 0 to `maxStep`: in a game of 40, back is disabled at 0 and forward at 40.
    // Forward goes through `forks`, since a position may have several continuations, while back
    // goes straight to the tree.
    return [
      menuItem,
      auto.playing
        ? { label: '暂停', icon: 'icon-player-pause-f', run: board.release }
        : { label: '棋谱导航', icon: 'icon-compass', disabled: isBlocked, run: () => void (navigation.open = true) },
      ...buttonsAfter(board.release, [
        { label: '上一步', icon: 'icon-caret-left-f', repeats: true, disabled: isBlocked || stepIndex <= 0, run: () => void tree.prev() },
        { label: '下一步', icon: 'icon-caret-right-f', repeats: true, disabled: isBlocked || stepIndex >= maxStep, run: () => void forks.tryNext() },
      ]),
      { label: '局面分析', icon: 'icon-chart-dots', disabled: !ready || review.state.analysing, run: analyse },
    ]
  })

  const retrySteps = computed((): StepBarItem[] => {
    const { answer, active, list } = exercises
    // The comparison with true covers every unfinished stage: no answer, no judgement or no grade
    // all count as unsolved.
    const isSolved = answer?.judgement?.grade?.isCorrect === true
    // Hint and solution are open only until there is an answer. Retry is the reverse: it needs an
    // answer, and one that is no longer being judged. Once solved, retry gives way to the next
    // exercise, disabled on the last one: index 2 in a list of 3.
    return [
      menuItem,
      { label: '提示', icon: 'icon-bulb', disabled: answer !== null, run: exercises.toggleHint },
      { label: '答案', icon: 'icon-key', disabled: answer !== null, run: exercises.showAnswer },
      isSolved
        ? { label: '下一个', icon: 'icon-player-track-next', disabled: active === list.length - 1, run: exercises.next }
        : { label: '重试', icon: 'icon-reload', disabled: !answer || answer.judging, run: exercises.redo },
    ]
  })

  function share(): void {
    // An id of 0 spreads to nothing, so a game that only this device has is shared without a
    // `chessid`.
    shareSheet.shareWithFallback({ type: 'analyse', ...(chessid.value && { chessid: chessid.value }) }, { title: `${appDisplayName} · AI 复盘` })
  }

  // Collecting the position works for any game, as it takes the position on the board. Collecting
  // the record refers to it by id, so it is disabled while that is 0.
  const menu = computed((): MenuItem[] => [
    { name: '退出', icon: 'icon-player-skip-back', run: () => void navigateBackOrHome() },
    { name: '翻转', icon: 'icon-switch-vertical', run: () => void (turned.value = !turned.value) },
    { name: '收藏局面', icon: 'icon-star', run: () => collectPosition.start({ type: 'fen', fen: currentFen(), reverse: turned.value }) },
    { name: '收藏棋谱', icon: 'icon-bookmark', disabled: !chessid.value, run: () => collectRecord.start({ type: 'chess', id: `${chessid.value}` }) },
    { name: '分享棋谱', icon: 'icon-share-3', run: share },
  ])

  return proxyRefs({
    menuOpen,
    menu,
    navigation,
    steps: computed(() => (board.owner === 'exercise' ? retrySteps.value : steps.value)),
    onChart(step: number): void {
      // During the analysis a tap on the chart only gives a notice, and the game stays at its
      // step.
      if (review.state.analysing) toast('局势图加载中，请稍后')
      else tree.jumpTo(step)
    },
  })
}
