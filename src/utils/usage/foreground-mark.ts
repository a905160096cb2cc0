import { watch } from 'vue'
import { isPlainObject } from '@/core/json'
import { getTopPage } from '@/utils/navigation'
import { stored } from '@/utils/stored'

interface Mark {
  r: string
  t: number
}

const storedMark = stored('velk_fg', {
  read: (value): Mark | null => (isPlainObject(value) ? { r: String(value.r ?? ''), t: Number(value.t) || 0 } : null),
})

/** Stands while the app is in the foreground: a run that finds one follows on a run that ended without warning. */
export const foregroundRouteMark = {
  mark(route: string): void {
    storedMark.write({ r: route, t: Date.now() })
  },
  clear(): void {
    storedMark.remove()
  },
  take(): { route: string; ago_s: number } | null {
    const mark = storedMark.take()
    if (!mark) return null
    return { route: mark.r, ago_s: mark.t > 0 ? Math.max(0, Math.round((Date.now() - mark.t) / 1000)) : -1 }
  },
}

export function markForegroundRoute(): void {
  foregroundRouteMark.mark(getTopPage()?.route ?? '')
}

export function clearForegroundMark(): void {
  foregroundRouteMark.clear()
}

/** While it stands, the mark names the page on top. */
export function followForegroundRoute(): void {
  watch(getTopPage, () => {
    if (storedMark.read()) markForegroundRoute()
  })
}
