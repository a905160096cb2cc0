/*
 * Checks that a failed load takes back the wish, and that the next wish loads the view after all.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useLateView } from './late-view'

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))

it('asks again for a view that could not be had when it was first wanted', async () => {
  const wanted = ref(false)
  const load = vi.fn(async () => ({ default: 'sheet' })).mockRejectedValueOnce(new Error('offline'))
  const scope = effectScope()
  const view = scope.run(() => useLateView(() => wanted.value, load, () => void (wanted.value = false)))
  wanted.value = true
  await expect.poll(() => wanted.value).toBe(false)
  // Lets the watcher see false first; false and true within one flush would look like no change.
  await nextTick()
  wanted.value = true
  await expect.poll(() => view?.value).toBe('sheet')
  scope.stop()
})
