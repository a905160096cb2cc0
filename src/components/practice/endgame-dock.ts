/*
 * Builds the bar under a practised game and wires its buttons to the neighbours passed in: hints,
 * saving, the result, leaving, collecting and, where given, a list of positions. The bar is
 * computed from the state of the game, the hint and the list, so labels and disabled buttons
 * follow them. Menu and settings share one `open` value, which a tap sets and which is cleared by
 * `close` or by the arrival of a result.
 */
import { computed, proxyRefs, ref, watch } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { Collect } from '@/components/collections/collect'
import type { AiGame } from '@/components/play/ai-game'
import type { AiHint } from '@/components/play/ai-hint'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import { toast } from '@/kit/dialogs'
import { featureFlags } from '@/utils/feature-flags'
import { handoffToAnalyse } from '@/utils/handoff'
import { navigatePage } from '@/utils/navigation'
import type { PracticeLeaving } from './practice-leaving'
import type { PracticeResult } from './practice-result'
import type { PracticeSave } from './practice-save'

/** Positions that are practised one after the other. */
interface Positions {
  /** The ways to the others keep their places until these have come. */
  readonly loading: boolean
  readonly count: number
  /** -1 when the present one isn't among them. */
  readonly index: number
  /**
   * Called by the 上一局 button: the position before the present one, not the end of the list.
   */
  goToLast(): void
  goToNext(): void
}

interface Neighbours {
  hint: AiHint
  saved: PracticeSave
  result: PracticeResult
  leaving: PracticeLeaving
  collect: Collect
  /** The game is lost already: there is nothing to hint at. */
  isSealed?(): boolean
  positions?: Positions
}

export type EndgameDock = ReturnType<typeof useEndgameDock>

/** The bar under a practised game, its menu and its settings. */
export function useEndgameDock(game: AiGame, { hint, saved, result, leaving, collect, isSealed = () => false, positions }: Neighbours) {
  const { ctrl } = game
  // One value for both popups, so opening one closes the other; "" means neither is open.
  const open = ref<'' | 'menu' | 'settings'>('')

  const dockItems = computed((): StepBarItem[] => {
    // Decides whether both neighbour buttons are there at all; the index then only disables them.
    // With 5 positions, index 0 disables 上一局 and index 4 disables 下一局. A single position, or index
    // -1 once loading is over, removes both.
    const isListed = positions !== undefined && (positions.loading || (positions.count > 1 && positions.index >= 0))
    return [
      { label: '菜单', icon: 'icon-menu-2', run: () => void (open.value = 'menu') },
      {
        label: hint.shown ? '提示开' : '提示关',
        icon: hint.shown ? 'icon-bulb-f' : 'icon-bulb-off',
        disabled: !game.mover || isSealed(),
        run: hint.toggle,
      },
      ...(isListed ? [{ label: '上一局', icon: 'icon-caret-left-f', repeats: true, disabled: positions.index <= 0, run: () => positions.goToLast() }] : []),
      { label: '悔棋', icon: 'icon-arrow-back-up', repeats: true, disabled: !game.mover || game.state.movesIndex < 1, run: () => ctrl.undo() || toast('当前不能悔棋') },
      ...(isListed ? [{ label: '下一局', icon: 'icon-caret-right-f', repeats: true, disabled: positions.index >= positions.count - 1, run: () => positions.goToNext() }] : []),
      { label: '设置', icon: 'icon-adjustments-horizontal', run: () => void (open.value = 'settings') },
    ]
  })

  async function save(): Promise<void> {
    // A game without moves is turned away before `save` is asked. Otherwise the answer is a
    // record's id, or "" when there is none, which picks the words.
    if (game.state.movesIndex === 0) toast('暂无棋谱可保存')
    else toast((await saved.save()) ? '棋谱已保存' : '棋谱保存失败，请稍后再试')
  }

  function analyse(): void {
    // Position and orientation are handed over before the page opens, since the address carries
    // neither.
    handoffToAnalyse({ fen: game.position, flip: game.turned })
    void navigatePage('/pages/analyse/index')
  }

  // Built once, so the analysis flag counts as it stood at setup; position and orientation are
  // read when an entry is tapped.
  const settingMenuItems: MenuItem[] = [
    { name: '退出', icon: 'icon-player-skip-back', run: leaving.ask },
    { name: '保存棋谱', icon: 'icon-device-floppy', run: () => void save() },
    { name: '收藏局面', icon: 'icon-star', run: () => collect.start({ type: 'fen', fen: game.position, reverse: game.turned }) },
    ...(featureFlags.analyse ? [{ name: 'AI分析', icon: 'icon-chart-dots', run: analyse }] : []),
    { name: '重来', icon: 'icon-reload', run: () => ctrl.restart() },
    { name: '分享', icon: 'icon-share-3', run: result.share },
  ]

  // Nothing stands over the end of a game.
  watch(() => result.settle, (settle) => {
    if (settle) open.value = ''
  })

  return proxyRefs({
    open,
    close: () => void (open.value = ''),
    dockItems,
    settingMenuItems,
  })
}
