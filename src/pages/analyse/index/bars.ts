/*
 * Puts together the menu, toolbar and step buttons around the analysis board, and the arrows on
 * it. They are derived from the analysis, the record, the chosen tab and the engine line being
 * shown, so they follow that state without being told. While a line is on the board the step
 * buttons walk through it and leave the game alone. Buttons that act on the game itself are passed
 * through `buttonsAfter` together with `line.close`.
 */
import { computed, proxyRefs, ref, watch } from 'vue'
import { useBoardBars, type BoardBarParts } from '@/components/analysis/board-bars'
import type { AnalyseSettings } from '@/components/analysis/settings'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import { buttonsAfter } from '@/components/bars/buttons-after'
import type { Analysis } from '@/components/tree/analysis'
import { toast } from '@/kit/dialogs'
import { shareSheet } from '@/page-services'
import { featureFlags } from '@/utils/feature-flags'
import { appDisplayName } from '@/utils/product'
import type { ToolbarButton } from './AnalyseToolbar.vue'
import type { LinePlay } from './line-play'
import type { AnalyseRecord } from './record'

/**
 * `keep` is left out because the caller doesn't supply it: it is taken from `record.keep` below.
 */
interface Parts extends Omit<BoardBarParts, 'keep'> {
  analysis: Analysis
  settings: AnalyseSettings
  line: LinePlay
  record: AnalyseRecord
}

/** The buttons around the board, and what they do. */
export function useAnalyseBars({ analysis, settings, line, record, ...parts }: Parts) {
  const { game, forks } = parts
  const { session } = analysis
  const tab = ref<'library' | 'chart' | 'engine'>('engine')
  // Without its buttons in sight nobody would know why the board takes no moves.
  watch(tab, line.close)

  const board = useBoardBars({ ...parts, keep: record.keep }, (common) => [
    common.exit,
    common.importPosition,
    { name: '导入棋谱', icon: 'icon-file-import', run: () => void (record.imports.open = true) },
    common.importFen,
    common.collect,
    common.note,
    common.save,
    ...(featureFlags.practice ? [{ name: '导出棋谱', icon: 'icon-file-export', disabled: !hasMoves(), run: () => void record.exportText() }] : []),
    { name: '分享', icon: 'icon-share-3', run: share },
  ])

  // `ready` is tested first, so the tree isn't asked before it stands. `exportSource` in the
  // record makes the same test on node 0 and gives null without a move, so the button is disabled
  // where an export would have nothing to write.
  function hasMoves(): boolean {
    return game.state.ready && game.tree.liveChildren(0).length > 0
  }

  // The first three buttons don't close the line directly. The analysis mode button does so
  // through the watch on `tab`, which fires only on a real change: pressed while the tab is
  // already 'engine', it leaves the line open.
  const engine = computed((): ToolbarButton[] => {
    const { aiSide } = analysis.state
    return [
      { label: '电脑执红', icon: 'icon-robot', side: 'red', active: aiSide === 'red', run: () => settings.computer.toggle('red') },
      { label: '电脑执黑', icon: 'icon-robot', side: 'black', active: aiSide === 'black', run: () => settings.computer.toggle('black') },
      { label: '分析模式', img: '/static/analyse/fenximoshi.png', active: tab.value === 'engine', run: () => void (tab.value = 'engine') },
      ...buttonsAfter(line.close, [
        { label: '立即出招', img: '/static/analyse/lijichuzhao.png', disabled: !analysis.canAttack, run: () => session.attackBest() || toast('暂无推荐着法') },
        { label: '强制变招', img: '/static/analyse/force.png', run: () => session.forceChange() },
      ]),
    ]
  })

  // A plain array is enough, as no label or state in it changes. Opening the settings leaves a
  // line on the board.
  const quiet: ToolbarButton[] = [
    ...buttonsAfter(line.close, [{ label: '刷新', icon: 'icon-refresh', run: () => session.recompute() }]),
    { label: '设置', icon: 'icon-settings', run: settings.show },
  ]

  function share(): void {
    // Spreading `false` adds nothing, so before the game is ready the share has no `fen` key at
    // all.
    shareSheet.shareWithFallback({ type: 'analyse', ...(game.state.ready && { fen: game.position }) }, { title: `${appDisplayName} · 局面分析` })
  }

  /** Through the line that is on the board, else through the game. */
  const steps = computed((): StepBarItem[] => {
    if (!line.line) return board.steps
    // The last two board steps are cut off and replaced by the two below, which relies on
    // `useBoardBars` ending its list with back and forward. The line's index counts positions, one
    // more than its moves: with 3 moves it runs from 0 to 3, so forward is disabled at 3.
    return [
      ...buttonsAfter(line.close, board.steps.slice(0, -2)),
      { label: '上一步', icon: 'icon-caret-left-f', repeats: true, disabled: line.index === 0, run: () => line.step(-1) },
      { label: '下一步', icon: 'icon-caret-right-f', repeats: true, disabled: line.index === line.line.moves.length, run: () => line.step(1) },
    ]
  })

  return proxyRefs({
    board,
    tab,
    engine,
    quiet,
    steps,
    arrows: computed(() => forks.arrowsWith(settings.hints ? analysis.arrows : [])),
  })
}
