import { computed, proxyRefs, ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { Analysis } from '@/components/tree/analysis'
import type { useBranchChoice } from '@/components/tree/branch-choice'
import type { LinePlay } from '@/components/tree/line-play'
import type { TreeGame } from '@/components/tree/move-tree'
import { toast } from '@/kit/dialogs'
import { fenWithSideToMove } from '@/rules/tree/path-fens'
import { appDisplayName } from '@/utils/product'
import { shareSheet } from '@/wiring'
import type { ToolbarButton } from './AnalyseToolbar.vue'
import type { Leaving } from './leaving'

interface Parts {
  game: TreeGame
  analysis: Analysis
  forks: ReturnType<typeof useBranchChoice>
  line: LinePlay
  leaving: Leaving
}

/** The buttons around the board, and what they do. */
export function useAnalyseBars({ game, analysis, forks, line, leaving }: Parts) {
  const { tree } = game
  const { session } = analysis
  const tab = ref<'library' | 'chart' | 'engine'>('engine')
  const turned = ref(false)
  const menuOpen = ref(false)

  const steps = computed((): StepBarItem[] => {
    const { ready, stepIndex, maxStep } = game.state
    return [
      { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan' },
      { key: 'flip', label: '翻转', icon: 'iconshangxiafanzhuan' },
      { key: 'prev', label: '上一步', icon: 'iconcaret-left', disabled: !ready || stepIndex <= 0 },
      { key: 'next', label: '下一步', icon: 'iconcaret-right', disabled: !ready || stepIndex >= maxStep },
    ]
  })
  const stepActions: Record<string, () => void> = {
    menu: () => void (menuOpen.value = true),
    flip: () => void (turned.value = !turned.value),
    prev: () => void tree.prev(),
    next: () => void forks.tryNext(),
  }

  const toolbar = computed((): ToolbarButton[] => [
    { key: 'analyse', label: '分析模式', img: '/static/analyse/fenximoshi.png', active: tab.value === 'engine' },
    { key: 'attack', label: '立即出招', img: '/static/analyse/lijichuzhao.png', disabled: !analysis.canAttack },
    { key: 'force', label: '强制变招', img: '/static/analyse/force.png' },
    { key: 'recompute', label: '刷新', icon: 'iconshuaxin' },
    { key: 'share', label: '分享', icon: 'iconfenxiang_2' },
  ])
  const tools: Record<string, () => void> = {
    analyse: () => void (tab.value = 'engine'),
    attack() {
      line.close()
      if (!session.attackBest()) toast('暂无推荐着法')
    },
    force() {
      line.close()
      session.forceChange()
    },
    recompute() {
      line.close()
      session.recompute()
    },
    share() {
      const fen = fenWithSideToMove(game.position, game.state.stepIndex, tree.getOffSign())
      shareSheet.shareWithFallback({ type: 'analyse', ...(game.state.ready && { fen }) }, { title: `${appDisplayName} · 局面分析` })
    },
  }

  const menu = computed((): MenuItem[] => [{ key: 'exit', name: '退出', icon: 'iconstep-backward' }])
  const menuActions: Record<string, () => void> = {
    exit: () => void leaving.ask(),
  }

  return proxyRefs({
    tab,
    turned,
    menuOpen,
    steps,
    toolbar,
    menu,
    arrows: computed(() => [...forks.arrows, ...analysis.arrows]),
    onStep(key: string): void {
      line.close()
      stepActions[key]?.()
    },
    onTool: (key: string) => tools[key]?.(),
    onMenu(key: string): void {
      menuOpen.value = false
      menuActions[key]?.()
    },
  })
}
