/*
 * Builds the step buttons and the menu for a stored record. Both are computed from the game, the
 * record and the feature flags, so entries appear, vanish or are disabled as these change.
 * Stepping goes to the tree and its forks, while saving, exporting and collecting go to the parts
 * handed in. Reports and analysis open on pages of their own, which get their input through a
 * handoff made before the navigation.
 */
import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { CenterToast } from '@/board/center-toast'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import { buttonsAfter } from '@/components/bars/buttons-after'
import type { Collect } from '@/components/collections/collect'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import { useAutoPlay } from '@/components/tree/auto-play'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { TreeGame } from '@/components/tree/move-tree'
import { useTreeNavigation } from '@/components/tree/navigation'
import type { Notes } from '@/components/tree/notes'
import { copyText } from '@/kit/clipboard'
import { toast } from '@/kit/dialogs'
import { featureFlags } from '@/utils/feature-flags'
import { handoffToAnalyse, handoffToReport } from '@/utils/handoff'
import { navigatePage } from '@/utils/navigation'
import type { DetailRecord } from './record'
import type { DetailSaving } from './saving'

interface Parts {
  game: TreeGame
  forks: BranchForks
  notes: Notes
  record: DetailRecord
  saving: DetailSaving
  /**
   * Two collections, because a position is kept by its FEN and a record by its id.
   */
  positions: Collect
  records: Collect
  centerToast: CenterToast
  turned: Ref<boolean>
}

/** The buttons below the board, and what they do. */
export function useDetailBars({ game, forks, notes, record, saving, positions, records, centerToast, turned }: Parts) {
  const { tree } = game
  const menuOpen = ref(false)

  // Serves both the auto player, which gets it as a callback, and the pause button.
  const sayEnd = () => centerToast.say('播放结束')
  const auto = useAutoPlay(game, sayEnd)
  const navigation = useTreeNavigation(game, forks, {
    stop: auto.stop,
    // Wraps the player's own start, so that the message appears only when playing has really
    // begun.
    start() {
      if (auto.start()) centerToast.say('开始自动播放')
    },
  })

  const steps = computed((): StepBarItem[] => {
    // Until the game is ready, the pause button is the one that isn't disabled.
    const { ready, stepIndex, maxStep } = game.state
    // Stopping is handed to buttonsAfter and not to the pause button, whose own action is just the
    // closing words.
    return buttonsAfter(auto.stop, [
      { label: '菜单', icon: 'icon-menu-2', disabled: !ready, run: () => void (menuOpen.value = true) },
      auto.playing
        ? { label: '暂停', icon: 'icon-player-pause-f', run: sayEnd }
        : { label: '棋谱导航', icon: 'icon-compass', disabled: !ready, run: () => void (navigation.open = true) },
      { label: '上一步', icon: 'icon-caret-left-f', repeats: true, disabled: !ready || stepIndex <= 0, run: () => void tree.prev() },
      { label: '下一步', icon: 'icon-caret-right-f', repeats: true, disabled: !ready || stepIndex >= maxStep, run: () => void forks.tryNext() },
      { label: 'AI复盘', icon: 'icon-chart-dots', disabled: !ready, run: review },
    ])
  })

  // Uses the id that the record has now, which is the copy's once one is saved, and turns it from
  // text into a number for the handoff.
  function review(): void {
    handoffToReport({ kind: 'chessid', chessid: Number(record.chessid), mySide: record.mySide })
    void navigatePage('/pages/analyse/report')
  }

  // Takes along the position on the board and the way it is turned, but not the moves.
  function analyse(): void {
    handoffToAnalyse({ fen: game.position, flip: turned.value })
    void navigatePage('/pages/analyse/index')
  }

  async function copyFen(): Promise<void> {
    // The answer of copyText chooses the message, so a copy that failed isn't reported as done.
    toast((await copyText(game.position)) ? 'FEN已复制' : '复制失败，请重试')
  }

  // Exporting hangs on the practice flag and swapping colours on canEdit: without them the entries
  // are left out, not greyed. Saving stays in the list and is disabled until something has
  // changed.
  const menu = computed((): MenuItem[] => [
    { name: '退出', icon: 'icon-player-skip-back', run: () => void saving.leave() },
    { name: '翻转', icon: 'icon-switch-vertical', run: () => void (turned.value = !turned.value) },
    { name: '保存棋谱', icon: 'icon-device-floppy', disabled: !record.save.changed, run: () => void saving.keep() },
    { name: '注释', icon: 'icon-notebook', run: notes.write },
    { name: '收藏棋谱', icon: 'icon-bookmark', run: () => records.start({ type: 'chess', id: record.chessid }) },
    { name: '收藏局面', icon: 'icon-star', run: () => positions.start({ type: 'fen', fen: game.position, reverse: turned.value }) },
    { name: '局面分析', icon: 'icon-chart-dots', run: analyse },
    ...(featureFlags.practice ? [{ name: '导出棋谱', icon: 'icon-file-export', run: () => void record.exportText() }] : []),
    { name: '复制FEN', icon: 'icon-copy', run: () => void copyFen() },
    ...(record.canEdit ? [{ name: '红黑互换', icon: 'icon-arrows-exchange', run: () => void saving.swapColors() }] : []),
  ])

  return proxyRefs({ steps, menu, menuOpen, navigation })
}
