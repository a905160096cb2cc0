import { callEach } from '@/kit/faults'

const handlers = new Set<(height: number) => void>()
let height = 0

/** Called with what the soft keyboard covers of the window: nothing where the system has made the window smaller. */
export function onKeyboardCover(handler: (height: number) => void): () => void {
  handlers.add(handler)
  return () => handlers.delete(handler)
}

export function reportKeyboard(next: number): void {
  if (next === height) return
  height = next
  callEach(handlers, height)
}

export function watchKeyboard(): void {
  const seen = window.visualViewport
  // Less than a keyboard's height is a browser's own bar.
  seen?.addEventListener('resize', () => {
    const hidden = Math.round(window.innerHeight - seen.height * seen.scale)
    reportKeyboard(hidden > 100 ? hidden : 0)
  })
}
