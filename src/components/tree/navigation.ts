import { computed, proxyRefs, ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import { buttonsAfter } from '@/components/bars/buttons-after'
import type { BranchForks } from './branch-choice'
import type { TreeGame } from './move-tree'

interface AutoPlay {
  start(): void
  /** Before every other way through the game. */
  stop(): void
}

/** The long ways through a game, for a `ChessNavPopup`: by itself, to its ends, and from fork to fork. */
export function useTreeNavigation(game: TreeGame, forks: BranchForks, auto: AutoPlay) {
  const { tree } = game
  const open = ref(false)

  const items = computed((): StepBarItem[] => {
    const { ready, stepIndex, maxStep } = game.state
    const isAtEnd = !ready || stepIndex >= maxStep
    return [
      { label: '播放', icon: 'icon-player-play-f', disabled: isAtEnd, run: play },
      ...buttonsAfter(auto.stop, [
        { label: '开局', icon: 'icon-player-skip-back', disabled: stepIndex <= 0, run: () => tree.jumpTo(0) },
        { label: '终局', icon: 'icon-player-skip-forward', disabled: isAtEnd, run: () => tree.jumpTo(game.state.maxStep) },
        { label: '上一变', icon: 'icon-arrow-up', disabled: !tree.canBranchPrev(), run: () => goToFork(() => tree.branchPrev()) },
        { label: '下一变', icon: 'icon-arrow-down', disabled: !tree.canBranchNext(), run: () => goToFork(() => tree.branchNext()) },
      ]),
    ]
  })

  function play(): void {
    open.value = false
    auto.start()
  }

  /** At a fork the user is asked at once which way to go on. */
  function goToFork(find: () => boolean): void {
    open.value = false
    if (find()) forks.tryNext()
  }

  return proxyRefs({ open, items })
}
