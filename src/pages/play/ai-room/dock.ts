/*
 * Supplies the buttons under the board and the entries of the menu, and connects them with the
 * game, its analysis, its hints and the ways out. Draw, resignation and restart pass through
 * `confirm`, which stores the wanted action in `dockConfirm` until onDockConfirm runs or drops it.
 * Free uses are shown as badges and, for taking back, checked and counted here. When the game is
 * no longer live, whatever stands open is closed.
 */
import { computed, proxyRefs, ref, watch } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { AiGame } from '@/components/play/ai-game'
import type { AiHint } from '@/components/play/ai-hint'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import { toast } from '@/kit/dialogs'
import type { AiAnalysis } from './analysis'
import type { FreeUses } from './free-uses'
import type { Leaving } from './leaving'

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

  // Refused while the computer thinks, so a question is put only when the action can follow.
  function confirm(wanted: DockConfirm): void {
    if (game.state.thinking) toast('电脑思考中，请稍后')
    else dockConfirm.value = wanted
  }

  const settingMenuItems: MenuItem[] = [
    { name: '退出', icon: 'icon-player-skip-back', run: () => leaving.ask() },
    {
      name: '提和',
      icon: 'icon-heart-handshake',
      // The toast appears only when requestDraw returns something falsy, that is, when the offer
      // was not taken up.
      run: () => confirm({ content: '确定要提和吗？', run: () => ctrl.requestDraw() || toast('30回合内不能提和') }),
    },
    {
      name: '认输',
      icon: 'icon-flag',
      run: () => confirm({ content: '确定认输吗？', run: () => ctrl.resign() || toast('初始步数太少，拒绝认输') }),
    },
    { name: '重来', icon: 'icon-reload', run: () => confirm({ content: '放弃本局重新开始？', run: () => ctrl.restart() }) },
  ]

  // Members get 0, which shows no badge.
  const badge = (left: number) => (uses.isMember ? 0 : left)
  // Taking back needs the user's turn and at least two plies, so it is disabled at movesIndex 1.
  const dockItems = computed((): StepBarItem[] => [
    { label: '菜单', icon: 'icon-menu-2', run: () => void (open.value = 'menu') },
    {
      label: analysis.shown ? '收起' : '分析',
      icon: analysis.shown ? 'icon-chart-line' : 'icon-search',
      badge: badge(uses.left.analyse),
      run: () => analysis.toggle(),
    },
    {
      label: hint.shown ? '提示开' : '提示关',
      icon: hint.shown ? 'icon-bulb-f' : 'icon-bulb-off',
      badge: badge(uses.left.tips),
      disabled: !game.mover,
      run: () => hint.toggle(),
    },
    { label: '悔棋', icon: 'icon-arrow-back-up', badge: badge(uses.left.regret), disabled: !game.mover || game.state.movesIndex < 2, run: takeBack },
    { label: '设置', icon: 'icon-adjustments-horizontal', run: () => void (open.value = 'settings') },
  ])

  // The order matters: `allows` only checks and may offer the membership, and the use is counted
  // after undo has succeeded. A refused undo costs nothing.
  function takeBack(): void {
    if (!uses.allows('regret')) return
    if (!ctrl.undo()) return toast('当前不能悔棋')
    uses.count('regret')
    analysis.close()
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
    onDockConfirm(confirmed: boolean): void {
      const wanted = dockConfirm.value
      // Emptied before the action runs, so a question that the action raises itself would not be
      // wiped out.
      dockConfirm.value = null
      if (confirmed) wanted?.run()
    },
  })
}
