/*
 * Builds the step buttons and the menu for a board on which a new record is entered. Both lists
 * are computed from the game's state, so labels and disabled buttons follow the moves. The actions
 * are passed on to the parts handed in: the tree and its forks for stepping, saving for keeping
 * and leaving, setup for another first position. One auto player is shared by the buttons and the
 * navigation, so the pause button shows whichever of them started it.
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
import type { Notes } from '@/components/tree/notes'
import { shareSheet } from '@/page-services'
import { appDisplayName } from '@/utils/product'
import type { CreateSaving } from './saving'
import type { RecordSetup } from './setup'

interface Parts {
  game: TreeGame
  forks: BranchForks
  notes: Notes
  setup: RecordSetup
  saving: CreateSaving
  positions: Collect
  /**
   * Belongs to the caller and is changed here by the menu; a collected position is stored with it
   * as its reverse.
   */
  turned: Ref<boolean>
}

/** The buttons below the board, and what they do. */
export function useCreateBars({ game, forks, notes, setup, saving, positions, turned }: Parts) {
  const { tree } = game
  const menuOpen = ref(false)
  const auto = useAutoPlay(game)
  const navigation = useTreeNavigation(game, forks, auto)

  const steps = computed((): StepBarItem[] => {
    // Read inside the computed, so that a new step or a longer line builds the buttons anew.
    const { stepIndex, maxStep } = game.state
    return buttonsAfter(auto.stop, [
      { label: '菜单', icon: 'icon-menu-2', run: () => void (menuOpen.value = true) },
      auto.playing
        ? { label: '暂停', icon: 'icon-player-pause-f', run: auto.stop }
        : { label: '棋谱导航', icon: 'icon-compass', run: () => void (navigation.open = true) },
      {
        ...(stepIndex > 0 ? { label: '删除招法', icon: 'icon-trash' } : { label: '设置局面', icon: 'icon-edit' }),
        // One action serves both labels: the setup opens when regret returns something falsy. The
        // tree decides this and not the label.
        run: () => void (tree.regret() || (setup.open = true)),
      },
      { label: '上一步', icon: 'icon-caret-left-f', repeats: true, disabled: stepIndex <= 0, run: () => void tree.prev() },
      { label: '下一步', icon: 'icon-caret-right-f', repeats: true, disabled: stepIndex >= maxStep, run: () => void forks.tryNext() },
    ])
  })

  // Passes on the position now on the board, without the moves that led to it.
  function share(): void {
    shareSheet.shareWithFallback({ type: 'analyse', fen: game.position }, { title: `${appDisplayName} · 摆棋` })
  }

  const menu = computed((): MenuItem[] => [
    { name: '退出', icon: 'icon-player-skip-back', run: () => void saving.leave() },
    { name: '翻转', icon: 'icon-switch-vertical', run: () => void (turned.value = !turned.value) },
    { name: '保存', icon: 'icon-device-floppy', disabled: game.state.maxStep === 0, run: saving.keep },
    { name: '分享', icon: 'icon-share-3', run: share },
    { name: '编辑标签', icon: 'icon-tag', run: saving.editTags },
    { name: '收藏局面', icon: 'icon-star', run: () => positions.start({ type: 'fen', fen: game.position, reverse: turned.value }) },
    { name: '注释', icon: 'icon-notebook', run: notes.write },
  ])

  // The page reads and sets menuOpen without .value; taking the result apart would cut that link
  // to the ref.
  return proxyRefs({
    steps,
    menu,
    menuOpen,
    navigation,
  })
}
