import { nextTick, watch } from 'vue'
import { wantsLessMotion } from '@/kit/screen/motion'

const pace = { duration: 250, easing: 'cubic-bezier(0.25, 1, 0.5, 1)' }

/** The result of a game takes room from its board, which glides to the place that is left. */
export function useBoardGlide(board: () => HTMLElement | null | undefined, result: () => unknown): void {
  watch(result, async (isShown) => {
    const host = board()
    if (!isShown || !host || wantsLessMotion()) return
    const from = host.getBoundingClientRect()
    await nextTick()
    const to = host.getBoundingClientRect()
    if (!to.width) return
    const x = (from.left + from.right - to.left - to.right) / 2
    const y = (from.top + from.bottom - to.top - to.bottom) / 2
    // With what lies over it.
    host.parentElement?.animate({ transform: [`translate(${x}px, ${y}px) scale(${from.width / to.width})`, 'none'] }, pace)
  })
}
