import { computed, proxyRefs, ref, type Ref } from 'vue'
import type { StepBarItem } from '@/components/bars/AnalyseStepBar.vue'
import type { Collect } from '@/components/collections/collect'
import type { MenuItem } from '@/components/play/AnalyseMenuPopup.vue'
import type { TreeSource } from '@/services/practice/opening-tree-session'
import { handoffToAnalyse } from '@/utils/handoff'
import { navigateBackOrHome, navigatePage } from '@/utils/navigation'
import { shareSheet } from '@/wiring'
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
  const { session } = tree
  const menuOpen = ref(false)
  const settingsOpen = ref(false)

  const steps = computed((): StepBarItem[] => {
    const { canPrev, activeIndex } = tree.state
    return [
      { label: '菜单', icon: 'iconicon_xialacaidan', run: () => void (menuOpen.value = true) },
      { label: '翻转', icon: 'iconshangxiafanzhuan', run: () => void (turned.value = !turned.value) },
      { label: '上一步', icon: 'iconcaret-left', disabled: !canPrev, run: () => void session.goPrev() },
      { label: '下一步', icon: 'iconcaret-right', disabled: activeIndex < 0, run: () => session.goNext() },
      lessons.noun
        ? { label: `查找${lessons.noun}`, icon: 'icon-search', run: lessons.searchHere }
        : { label: '设置', icon: 'iconshezhi', run: () => void (settingsOpen.value = true) },
    ]
  })

  function share(): void {
    shareSheet.shareWithFallback({ type: 'tree', ...source, name: title, fen: tree.position }, { title })
  }

  function analyse(): void {
    handoffToAnalyse({ fen: tree.position, flip: turned.value })
    void navigatePage('/pages/analyse/index')
  }

  const menu = computed((): MenuItem[] => [
    { name: '退出', icon: 'iconstep-backward', run: () => void navigateBackOrHome() },
    { name: '编辑棋盘', icon: 'iconbianji1', run: () => void edit.open() },
    { name: '导入局面', icon: 'icondaoru2', run: () => void (edit.collectedOpen = true) },
    { name: '分享局面', icon: 'iconfenxiang_2', run: share },
    { name: '收藏局面', icon: 'iconwodeshoucang3', run: () => positions.start({ type: 'fen', fen: tree.position, reverse: turned.value }) },
    { name: '输入FEN', icon: 'iconbeisu', run: () => void (edit.fenOpen = true) },
    { name: 'AI分析', icon: 'iconqipu-o', run: analyse },
    ...(tree.state.loadError ? [{ name: '重试', icon: 'iconshuaxin', run: () => session.reload() }] : []),
  ])

  return proxyRefs({
    steps: computed(() => (edit.editing ? Object.values(edit.board.buttons) : steps.value)),
    menu,
    menuOpen,
    settingsOpen,
    share,
  })
}
