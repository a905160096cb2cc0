/*
 * Builds the button row and the menu below the board of a tree page, and holds whether the menu
 * and the settings are open. Both lists are computed, so they are built anew when the walk, the
 * board's direction or a load error changes. The buttons do little themselves: they pass the work
 * to the session, the root editor, the lesson search, the collections or another page.
 */
import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { Collect } from '@/components/collections/collect'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import { shareSheet } from '@/page-services'
import type { TreeSource } from '@/services/practice/opening-tree-session'
import { handoffToAnalyse } from '@/utils/handoff'
import { navigateBackOrHome, navigatePage } from '@/utils/navigation'
import type { LessonSearch } from './lesson-search'
import type { OpeningTree } from './opening-tree'
import type { RootEdit } from './root-edit'

interface Parts {
  tree: OpeningTree
  source: TreeSource
  title: string
  edit: RootEdit
  lessons: LessonSearch
  positions: Collect
  turned: Ref<boolean>
}

/** The buttons below the board, and what they do. */
export function useTreeBars({ tree, source, title, edit, lessons, positions, turned }: Parts) {
  // The session is a plain object and may be taken out once. `state` and `position` have to be
  // read through `tree` each time, or the bars would keep the values of the start.
  const { session } = tree
  const menuOpen = ref(false)
  const settingsOpen = ref(false)

  const steps = computed((): StepBarItem[] => {
    // Reading the state in here ties the row to it. A negative `activeIndex` means no move is
    // there to go on with, which disables 下一步.
    const { canPrev, activeIndex } = tree.state
    return [
      { label: '菜单', icon: 'icon-menu-2', run: () => void (menuOpen.value = true) },
      { label: '翻转', icon: 'icon-switch-vertical', run: () => void (turned.value = !turned.value) },
      { label: '上一步', icon: 'icon-caret-left-f', repeats: true, disabled: !canPrev, run: () => void session.goPrev() },
      { label: '下一步', icon: 'icon-caret-right-f', repeats: true, disabled: activeIndex < 0, run: () => session.goNext() },
      lessons.noun
        ? { label: `查找${lessons.noun}`, icon: 'icon-search', run: lessons.searchHere }
        : { label: '设置', icon: 'icon-settings', run: () => void (settingsOpen.value = true) },
    ]
  })

  function share(): void {
    shareSheet.shareWithFallback({ type: 'tree', ...source, name: title, fen: tree.position }, { title })
  }

  function analyse(): void {
    // The position and the direction are left before the navigation begins, so that they are there
    // when the page opens.
    handoffToAnalyse({ fen: tree.position, flip: turned.value })
    void navigatePage('/pages/analyse/index')
  }

  // 重试 is added just while the state has a load error, and it goes when a new state comes without
  // one.
  const menu = computed((): MenuItem[] => [
    { name: '退出', icon: 'icon-player-skip-back', run: () => void navigateBackOrHome() },
    { name: '编辑棋盘', icon: 'icon-edit', run: () => void edit.open() },
    { name: '导入局面', icon: 'icon-table-import', run: () => void (edit.collectedOpen = true) },
    { name: '分享局面', icon: 'icon-share-3', run: share },
    { name: '收藏局面', icon: 'icon-star', run: () => positions.start({ type: 'fen', fen: tree.position, reverse: turned.value }) },
    { name: '输入FEN', icon: 'icon-keyboard', run: () => void (edit.fenOpen = true) },
    { name: 'AI分析', icon: 'icon-chart-dots', run: analyse },
    ...(tree.state.loadError ? [{ name: '重试', icon: 'icon-refresh', run: () => session.reload() }] : []),
  ])

  return proxyRefs({
    steps,
    menu,
    menuOpen,
    settingsOpen,
    share,
  })
}
