import { onScopeDispose } from 'vue'
import { toast } from '@/kit/dialogs'
import { onPage, usePage } from '@/kit/pages'
import { isLineLost, subscribeLineBack } from '@/utils/line-back'
import { isTopPage } from '@/utils/navigation'

/** After a tap on what tries again: where nothing can come of it, it would seem to do nothing. */
export function tellLostLine(): void {
  if (isLineLost()) toast('网络还没有恢复，恢复后自动加载')
}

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
