/*
 * Builds the button bar and the menu entries for an analysed board from parts that the page
 * already owns. The page's arrange function receives the common entries by name and returns the
 * final menu. Buttons act on those parts directly, so the one state created here is whether the
 * menu is open.
 */
import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { Collect } from '@/components/collections/collect'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { TreeGame } from '@/components/tree/move-tree'
import type { Notes } from '@/components/tree/notes'
import type { PositionEdit } from '@/components/tree/position-edit'
import { isSameBoard } from '@/rules/board'
import { startPosition } from '@/rules/position'
import type { Leaving } from './leaving'

type CommonEntries = Record<'exit' | 'importPosition' | 'importFen' | 'collect' | 'note' | 'save', MenuItem>

/**
 * The parts belong to the caller. The orientation is a shared ref: the flip button writes it, and
 * collecting a position reads it.
 */
export interface BoardBarParts {
  game: TreeGame
  forks: BranchForks
  edit: PositionEdit
  notes: Notes
  collect: Collect
  leaving: Leaving
  turned: Ref<boolean>
  /** Among the user's records. */
  keep(): void
}

/** The bar below an analysed board, and its menu: a page puts the entries that all boards have among its own. */
export function useBoardBars(
  { game, forks, edit, notes, collect, leaving, turned, keep }: BoardBarParts,
  arrange: (common: CommonEntries) => MenuItem[],
) {
  const { tree } = game
  const menuOpen = ref(false)

  // Runs inside the computed menu, so the disabled flags are worked out again when the reactive
  // state read here changes. Collecting is barred for the start position and saving for a game
  // without moves.
  function commonEntries(): CommonEntries {
    const { ready, maxStep } = game.state
    return {
      exit: { name: '退出', icon: 'icon-player-skip-back', run: () => void leaving.ask() },
      importPosition: { name: '导入局面', icon: 'icon-table-import', run: () => void (edit.collectedOpen = true) },
      importFen: { name: '输入FEN', icon: 'icon-keyboard', run: () => void (edit.fenOpen = true) },
      collect: {
        name: '收藏局面',
        icon: 'icon-star',
        disabled: !ready || isSameBoard(game.state.position.board, startPosition.board),
        // Position and orientation are read at the press, not when the menu was built, so the
        // board is collected as it stands then.
        run: () => collect.start({ type: 'fen', fen: game.position, reverse: turned.value }),
      },
      note: { name: '注释', icon: 'icon-notebook', run: notes.write },
      save: { name: '保存棋谱', icon: 'icon-device-floppy', disabled: maxStep === 0, run: keep },
    }
  }
  const menu = computed(() => arrange(commonEntries()))

  // Stepping is barred at both ends: at step 0 there is no way back, at the last step none
  // forward. Back goes straight to the tree, while forward goes through the fork handling.
  const steps = computed((): StepBarItem[] => {
    const { ready, stepIndex, maxStep } = game.state
    return [
      { label: '菜单', icon: 'icon-menu-2', run: () => void (menuOpen.value = true) },
      { label: '翻转', icon: 'icon-switch-vertical', run: () => void (turned.value = !turned.value) },
      { label: '编辑局面', icon: 'icon-edit', disabled: !ready, run: () => void edit.open() },
      { label: '上一步', icon: 'icon-caret-left-f', repeats: true, disabled: !ready || stepIndex <= 0, run: () => void tree.prev() },
      { label: '下一步', icon: 'icon-caret-right-f', repeats: true, disabled: !ready || stepIndex >= maxStep, run: () => void forks.tryNext() },
    ]
  })

  // The proxy lets callers read and set the refs without .value. Destructuring the result would
  // take plain values that no longer follow changes.
  return proxyRefs({ menuOpen, menu, steps })
}
