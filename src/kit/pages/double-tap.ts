const doubleTapMs = 300
const reach = 20

/** The second half of a double tap was meant for the page that it was on, not for the one that the first half has opened. */
export function dropStrayTaps(): void {
  let last = { at: -doubleTapMs, x: 0, y: 0, page: null as Element | null }
  window.addEventListener('click', (event) => {
    const { timeStamp: at, clientX: x, clientY: y, target } = event
    const page = target instanceof Element ? target.closest('.kit-page') : null
    const isSecond = at - last.at < doubleTapMs && Math.hypot(x - last.x, y - last.y) < reach
    // Newer pages stand behind older ones in the document; one that has closed stands nowhere.
    const isNewer = page && last.page?.isConnected && last.page.compareDocumentPosition(page) & Node.DOCUMENT_POSITION_FOLLOWING
    if (isSecond && isNewer) {
      event.stopPropagation()
      event.preventDefault()
    }
    last = { at, x, y, page }
  }, true)
}
