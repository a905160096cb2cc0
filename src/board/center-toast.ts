import { onScopeDispose, proxyRefs, ref } from 'vue'

const toastMs = 1500

export type CenterToast = ReturnType<typeof useCenterToast>

/** A few words over the board, for an `AnalyseCenterToast`; newer ones take their place. */
export function useCenterToast() {
  const text = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  return proxyRefs({
    text,
    say(words: string): void {
      text.value = words
      clearTimeout(timer)
      timer = setTimeout(() => void (text.value = ''), toastMs)
    },
  })
}
