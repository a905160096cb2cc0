/*
 * Keeps the latest search words in a shallow ref and in device storage together, so that each
 * change replaces the whole list in both.
 */
import { proxyRefs, shallowRef } from 'vue'
import { textOf } from '@/core/json'
import { stored } from '@/utils/stored'

const most = 12

const history = stored('historySearch_ludoria', {
  read: (value): readonly string[] => (Array.isArray(value) ? value.map(textOf).slice(0, most) : []),
})

/** What was searched for on this device, newest first. */
export function useSearchHistory() {
  const words = shallowRef(history.read())

  function keep(next: readonly string[]): void {
    words.value = next
    history.write(next)
  }

  return proxyRefs({
    words,
    add(text: string) {
      // A repeated word moves to the front instead of appearing twice, and a thirteenth word
      // pushes out the oldest.
      if (text) keep([text, ...words.value.filter((known) => known !== text)].slice(0, most))
    },
    remove: (text: string) => keep(words.value.filter((known) => known !== text)),
    clear() {
      words.value = []
      history.remove()
    },
  })
}
