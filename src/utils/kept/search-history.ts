/*
 * Holds the searched words in a ref for the view and in the device's storage, and changes both
 * together. A new list is built from what is stored, not from the ref.
 */
import { proxyRefs, shallowRef } from 'vue'
import { stored } from '@/utils/stored'

/** What was searched for on this device, newest first. */
export function useSearchHistory(key: 'historySearch_ludoria' | 'lessonSearchHistory', most: number) {
  const history = stored(key, {
    read: (value): readonly string[] => (Array.isArray(value) ? value.filter((text) => typeof text === 'string' && text !== '') : []),
  })
  const words = shallowRef(history.read())

  function keep(next: readonly string[]): void {
    // Cut only here: a longer stored list shows in full until the next change.
    words.value = next.slice(0, most)
    history.write(words.value)
  }

  return proxyRefs({
    words,
    add(text: string) {
      if (text) keep([text, ...history.read().filter((known) => known !== text)])
    },
    remove: (text: string) => keep(history.read().filter((known) => known !== text)),
    clear() {
      words.value = []
      history.remove()
    },
  })
}
