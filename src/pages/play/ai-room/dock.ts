import { computed, proxyRefs, ref, watch } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { AiGame } from '@/components/play/ai-game'
import type { AiHint } from '@/components/play/ai-hint'
import { toast } from '@/kit/dialogs'
import type { AiAnalysis } from './analysis'
import type { FreeUses } from './free-uses'
import type { Leaving } from './leaving'

const settingMenuItems: MenuItem[] = [
  { key: 'exit', name: '退出', icon: 'iconstep-backward' },
  { key: 'qiuhe', name: '提和', icon: 'iconwoshou' },
  { key: 'renshu', name: '认输', icon: 'iconrenshu' },
  { key: 'again', name: '重来', icon: 'iconreload' },
]

/** Of an impatient finger only the first tap is meant: each take-back may be one of few. */
const doubleTapMs = 400

interface DockConfirm {
  content: string
  run(): void
}

interface Neighbours {
  uses: FreeUses
  analysis: AiAnalysis
  hint: AiHint
  leaving: Leaving
}

/** The bar under the board, its menu and its settings. */
export function useAiDock(game: AiGame, { uses, analysis, hint, leaving }: Neighbours) {
  const { ctrl } = game
  /** What stands over the board. */
  const open = ref<'' | 'menu' | 'settings'>('')
  const dockConfirm = ref<DockConfirm | null>(null)
  let tookBackAt = 0

  const confirms: Record<string, DockConfirm> = {
    qiuhe: { content: '确定要提和吗？', run: () => ctrl.requestDraw() || toast('30回合内不能提和') },
    renshu: { content: '确定认输吗？', run: () => ctrl.resign() || toast('初始步数太少，拒绝认输') },
    again: { content: '放弃本局重新开始？', run: () => ctrl.restart() },
  }

  const badge = (left: number) => (uses.isMember ? 0 : left)
  const dockItems = computed((): StepBarItem[] => [
    { key: 'menu', label: '菜单', icon: 'iconicon_xialacaidan' },
    {
      key: 'analyse',
      label: analysis.shown ? '收起' : '分析',
      icon: analysis.shown ? 'iconxingweifenxi' : 'iconsearch',
      badge: badge(uses.left.analyse),
    },
    {
      key: 'tips',
      label: hint.shown ? '提示开' : '提示关',
      icon: hint.shown ? 'icondanchucaidanxianshiyincang' : 'iconmimaxianshiyincang-',
      badge: badge(uses.left.tips),
      disabled: !game.mover,
    },
    { key: 'regret', label: '悔棋', icon: 'iconfanhui1', badge: badge(uses.left.regret), disabled: !game.mover || game.state.movesIndex < 2 },
    { key: 'settings', label: '设置', icon: 'iconshezhi1' },
  ])

  const actions: Record<string, () => void> = {
    menu: () => void (open.value = 'menu'),
    settings: () => void (open.value = 'settings'),
    analyse: () => analysis.toggle(),
    tips: () => hint.toggle(),
    regret() {
      if (Date.now() - tookBackAt < doubleTapMs || !uses.allows('regret')) return
      if (!ctrl.undo()) return toast('当前不能悔棋')
      tookBackAt = Date.now()
      uses.count('regret')
      analysis.close()
    },
  }

  function close(): void {
    open.value = ''
    dockConfirm.value = null
  }

  // Nothing stands over the end of a game.
  watch(() => game.live, (live) => {
    if (!live) close()
  })

  return proxyRefs({
    open,
    close,
    dockConfirm,
    dockItems,
    settingMenuItems,
    onDockAction: (key: string) => actions[key]?.(),
    onSettingMenuPick({ key }: MenuItem): void {
      close()
      if (key === 'exit') leaving.ask()
      else if (game.state.thinking) toast('电脑思考中，请稍后')
      else dockConfirm.value = confirms[key] ?? null
    },
    onDockConfirm(confirmed: boolean): void {
      const wanted = dockConfirm.value
      dockConfirm.value = null
      if (confirmed) wanted?.run()
    },
  })
}
