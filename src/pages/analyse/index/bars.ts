import { computed, proxyRefs, ref, watch, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { AnalyseSettings } from '@/components/analysis/settings'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { Collect } from '@/components/records/collect'
import type { Analysis } from '@/components/tree/analysis'
import type { BranchForks } from '@/components/tree/branch-choice'
import type { LinePlay } from '@/components/tree/line-play'
import type { TreeGame } from '@/components/tree/move-tree'
import type { Notes } from '@/components/tree/notes'
import type { PositionEdit } from '@/components/tree/position-edit'
import { toast } from '@/kit/dialogs'
import { startBoardFen } from '@/rules/fen'
import { fenWithSideToMove } from '@/rules/tree/path-fens'
import { featureFlags } from '@/utils/feature-flags'
import { appDisplayName } from '@/utils/product'
import { shareSheet } from '@/wiring'
import type { ToolbarButton } from './AnalyseToolbar.vue'
import type { Leaving } from './leaving'
import type { AnalyseRecord } from './record'

interface Parts {
  game: TreeGame
  analysis: Analysis
  settings: AnalyseSettings
  forks: BranchForks
  line: LinePlay
  edit: PositionEdit
  notes: Notes
  record: AnalyseRecord
  collect: Collect
  leaving: Leaving
  turned: Ref<boolean>
}

/** The buttons around the board, and what they do. */
export function useAnalyseBars({ game, analysis, settings, forks, line, edit, notes, record, collect, leaving, turned }: Parts) {
  const { tree } = game
  const { session } = analysis
  const tab = ref<'library' | 'chart' | 'engine'>('engine')
  const menuOpen = ref(false)
  // Without its buttons in sight nobody would know why the board takes no moves.
  watch(tab, line.close)

  const fenOnScreen = () => fenWithSideToMove(game.position, game.state.stepIndex, tree.getOffSign())

  const steps = computed((): StepBarItem[] => {
    const { ready, stepIndex, maxStep } = game.state
    return [
      { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan' },
      { key: 'flip', label: '翻转', icon: 'iconshangxiafanzhuan' },
      { key: 'edit', label: '编辑局面', icon: 'iconbianji1', disabled: !ready },
      { key: 'prev', label: '上一步', icon: 'iconcaret-left', disabled: !ready || stepIndex <= 0 },
      { key: 'next', label: '下一步', icon: 'iconcaret-right', disabled: !ready || stepIndex >= maxStep },
    ]
  })
  const stepActions: Record<string, () => void> = {
    menu: () => void (menuOpen.value = true),
    flip: () => void (turned.value = !turned.value),
    edit: () => void edit.open(),
    prev: () => void tree.prev(),
    next: () => void forks.tryNext(),
  }

  const toolbar = computed((): ToolbarButton[] => {
    const { aiSide } = analysis.state
    return [
      { key: 'settings', label: '设置', icon: 'iconshezhi' },
      { key: 'ai-red', label: '电脑执红', icon: 'icondiannao', side: 'red', active: aiSide === 'red' },
      { key: 'ai-black', label: '电脑执黑', icon: 'icondiannao', side: 'black', active: aiSide === 'black' },
      { key: 'analyse', label: '分析模式', img: '/static/analyse/fenximoshi.png', active: tab.value === 'engine' },
      { key: 'attack', label: '立即出招', img: '/static/analyse/lijichuzhao.png', disabled: !analysis.canAttack },
      { key: 'force', label: '强制变招', img: '/static/analyse/force.png' },
      { key: 'recompute', label: '刷新', icon: 'iconshuaxin' },
      { key: 'share', label: '分享', icon: 'iconfenxiang_2' },
    ]
  })
  const tools: Record<string, () => void> = {
    settings: settings.show,
    'ai-red': () => settings.computer.toggle('red'),
    'ai-black': () => settings.computer.toggle('black'),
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
      shareSheet.shareWithFallback({ type: 'analyse', ...(game.state.ready && { fen: fenOnScreen() }) }, { title: `${appDisplayName} · 局面分析` })
    },
  }

  const menu = computed((): MenuItem[] => {
    const { ready, maxStep } = game.state
    const hasMoves = ready && tree.liveChildren(0).length > 0
    return [
      { key: 'exit', name: '退出', icon: 'iconstep-backward' },
      { key: 'import', name: '导入局面', icon: 'icondaoru2' },
      { key: 'import_record', name: '导入棋谱', icon: 'icondaoru' },
      { key: 'import_fen', name: '输入FEN', icon: 'iconbeisu' },
      { key: 'collect', name: '收藏局面', icon: 'iconwodeshoucang3', disabled: !ready || game.position === startBoardFen },
      { key: 'edit', name: '注释', icon: 'iconqipu-o' },
      { key: 'save', name: '保存棋谱', icon: 'iconshangla-copy1', disabled: maxStep === 0 },
      ...(featureFlags.practice ? [{ key: 'export_record', name: '导出棋谱', icon: 'iconxiazai1', disabled: !hasMoves }] : []),
    ]
  })
  const menuActions: Record<string, () => void> = {
    exit: () => void leaving.ask(),
    import: () => void (edit.collectedOpen = true),
    import_record: () => void (record.imports.open = true),
    import_fen: () => void (edit.fenOpen = true),
    collect: () => collect.start({ type: 'fen', fen: fenOnScreen(), reverse: turned.value }),
    edit: notes.write,
    save: record.keep,
    export_record: () => void record.exportText(),
  }

  return proxyRefs({
    tab,
    menuOpen,
    steps: computed(() => (edit.editing ? edit.board.editStepBarItems : steps.value)),
    toolbar,
    menu,
    arrows: computed(() => [...forks.arrows, ...(settings.hints ? analysis.arrows : [])]),
    onStep(key: string): void {
      if (edit.editing) return edit.board.dispatchEditStepBar(key)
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
