/** Waits until the screen has been drawn once more; at once where nothing is drawn. */
export function nextFrame(): Promise<void> {
  if (typeof document === 'undefined' || document.hidden) return Promise.resolve()
  return new Promise((resolve) => requestAnimationFrame(() => resolve()))
}
