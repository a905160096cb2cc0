import { onScopeDispose } from 'vue'
import { onPage, usePage } from '@/kit/pages'
import { subscribeLineBack, tellLostLine } from '@/utils/line-back'
import { isTopPage } from '@/utils/navigation'

/** Loads what is missing as soon as the line is back; on a covered page when the user returns to it. */
export function useReload(load: () => unknown, isMissing: () => unknown = () => true): void {
  const page = usePage()
  let isDue = false

  function goOn(): void {
    isDue = false
    if (isMissing()) void load()
  }

  onScopeDispose(subscribeLineBack(() => {
    if (isTopPage(page)) goOn()
    else isDue = true
  }))
  onPage({ onShow: () => void (isDue && goOn()) })
}

/** The same, and what a tap on "try again" does meanwhile. */
export function useRetry(load: () => unknown, isMissing?: () => unknown): () => void {
  useReload(load, isMissing)
  return () => {
    void load()
    tellLostLine()
  }
}
