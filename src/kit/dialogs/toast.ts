import { shallowRef } from 'vue'
import { isPatient } from '../device'

interface Toast {
  text: string
  icon?: 'success'
}

export const shownToast = shallowRef<Toast | null>(null)

const filters: ((text: string) => boolean)[] = []
let timer: ReturnType<typeof setTimeout> | undefined
let saidAt = 0
/** What is said as something opens belongs to it. */
const togetherMs = 100

/** A filter that answers true swallows the toast. */
export function filterToasts(swallow: (text: string) => boolean): void {
  filters.push(swallow)
}

export function toast(text: string, { icon, ms = 1500 }: { icon?: 'success'; ms?: number } = {}): void {
  if (!text || filters.some((swallow) => swallow(text))) return
  clearTimeout(timer)
  const said = { text, icon }
  shownToast.value = said
  saidAt = Date.now()
  const hide = () => {
    if (shownToast.value === said) shownToast.value = null
  }
  timer = setTimeout(() => {
    if (isPatient()) window.addEventListener('pointerdown', hide, { capture: true, once: true })
    else hide()
  }, ms)
}

/** A question or a sheet has opened: nothing lies over it that was said before. */
export function endToast(): void {
  if (Date.now() - saidAt > togetherMs) shownToast.value = null
}
