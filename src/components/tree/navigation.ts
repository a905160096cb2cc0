import { computed, proxyRefs, ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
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
      { key: 'play', label: '播放', icon: 'iconplay-circle-fill', disabled: isAtEnd },
      { key: 'first', label: '开局', icon: 'iconstep-backward', disabled: stepIndex <= 0 },
      { key: 'last', label: '终局', icon: 'iconstep-forward', disabled: isAtEnd },
      { key: 'branch-prev', label: '上一变', icon: 'icon-arrow-up', disabled: !tree.canBranchPrev() },
      { key: 'branch-next', label: '下一变', icon: 'icon-arrow-down', disabled: !tree.canBranchNext() },
    ]
  })

  /** At a fork the user is asked at once which way to go on. */
  function goToFork(find: () => boolean): void {
    open.value = false
    if (find()) forks.tryNext()
  }

  const ways: Record<string, () => void> = {
    first: () => tree.jumpTo(0),
    last: () => tree.jumpTo(game.state.maxStep),
    'branch-prev': () => goToFork(() => tree.branchPrev()),
    'branch-next': () => goToFork(() => tree.branchNext()),
  }

  return proxyRefs({
    open,
    items,
    select(key: string): void {
      if (key === 'play') {
        open.value = false
        return auto.start()
      }
      auto.stop()
      ways[key]?.()
    },
  })
}
