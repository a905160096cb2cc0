/** Settles before the next frame is drawn; at once where nothing is drawn. */
export function nextFrame(): Promise<void> {
  if (typeof document === 'undefined' || document.hidden) return Promise.resolve()
  return new Promise((resolve) => requestAnimationFrame(() => resolve()))
}

/** Settles when the browser has drawn what stands in the document now; at once where nothing is drawn. */
export function painted(): Promise<void> {
  if (typeof document === 'undefined' || document.hidden) return Promise.resolve()
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
}

/** Lets the browser do what waits, so that no single task is long enough to be felt. */
export function breathe(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(null)
  })
}

/** Settles when nothing else is to do, for a moment's work. */
export function idle(): Promise<void> {
  return new Promise((resolve) => {
    // Some phones' browsers can't tell.
    if ('requestIdleCallback' in window) window.requestIdleCallback(() => resolve())
    else setTimeout(resolve, 200)
  })
}
