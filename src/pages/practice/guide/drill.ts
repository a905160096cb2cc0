/*
 * Keeps a stack of list views for the sheet, whose last element is the one shown. Opening a view
 * pushes it and starts its list loading, and going back pops it, so the list underneath reappears
 * without being loaded again. The tutor supplies the lists.
 */
import { computed, proxyRefs, shallowReactive } from 'vue'
import type { RecordRowVm } from '@/components/records/record-row'
import type { Role } from '@/core/protocol/trees'
import type { PositionLesson } from '@/network/lessons/position-lessons'
import type { EndingCategory, KjCategory, MistakeFen } from '@/network/practice/tutor-rows'
import type { PagedList } from '@/utils/paged-list'
import type { Tutor } from './tutor'

/** What the sheet shows of an opening, or of a kind of endings. */
export type DrillView = { title: string } & (
  | { view: 'cate'; list: PagedList<KjCategory>; role: Role }
  | { view: 'chess'; list: PagedList<RecordRowVm> }
  | { view: 'lesson'; list: PagedList<PositionLesson> }
  | { view: 'fens'; list: PagedList<MistakeFen> }
)

export type Drill = ReturnType<typeof useDrill>

/** Goes down from an opening to its branches, games and lessons, and step by step back to lists as they were. */
export function useDrill(tutor: Tutor) {
  // Shallow, so that pushes and pops are tracked while the lists inside stay unwrapped.
  const views = shallowReactive<DrillView[]>([])

  function open(view: DrillView): void {
    views.push(view)
    // Not awaited: the view is on top at once, while its rows are still to come.
    void view.list.load()
  }

  const openGames = ({ id, name }: KjCategory, role: Role) => open({ view: 'chess', title: `${name}棋谱`, list: tutor.games(id, role) })

  return proxyRefs({
    views,
    top: computed(() => views.at(-1)),
    openGames,
    // A category with children leads to its branches, one without goes straight to its games. The
    // role travels in the view for the next step down.
    openCategory(node: KjCategory, role: Role): void {
      if (node.hasChild) open({ view: 'cate', title: node.name, list: tutor.categories(node.id, role), role })
      else openGames(node, role)
    },
    openLessons: ({ id, name }: KjCategory, role: Role) => open({ view: 'lesson', title: `${name}课程`, list: tutor.lessons(id, role) }),
    // The type narrows the mistakes to one kind of ending.
    openMistakes: ({ name, type }: EndingCategory) => open({ view: 'fens', title: `${name} 失误列表`, list: tutor.mistakes('c', type) }),
    back: () => void views.pop(),
    close: () => void views.splice(0),
  })
}
