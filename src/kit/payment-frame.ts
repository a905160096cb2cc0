/*
 * Shows a payment address in a sandboxed iframe, as a popup in the box of the topmost view, and
 * turns the outcome into a promise. The close button, the popup stack and a message from the frame
 * all lead to `end`, which takes down listener, popup entry and element before it settles.
 */
import { isPlainObject } from '@/core/json'
import { openViews } from './pages/page-stack'

/** Opens the cashier's page over the page on top; settles as the user decides there. */
export function payOnPage(address: string): Promise<void> {
  const view = openViews().at(-1)
  if (!view || !/^https?:/.test(address)) return Promise.reject(new Error('支付页面无法打开'))
  const { box, popups } = view

  return new Promise((resolve, reject) => {
    const root = document.createElement('div')
    root.className = 'kit-popup bottom'
    root.tabIndex = -1
    root.setAttribute('role', 'dialog')
    root.setAttribute('aria-modal', 'true')
    root.setAttribute('aria-label', '支付')
    root.innerHTML =
      '<div class="kit-cashier kit-sheet"><i class="kit-spinner"></i><iframe title="支付" sandbox="allow-scripts allow-forms" referrerpolicy="no-referrer"></iframe>' +
      '<button type="button" aria-label="关闭支付"><svg viewBox="0 0 24 24" aria-hidden="true"><path d="m6 6 12 12M18 6 6 18"/></svg></button></div>'
    const frame = root.querySelector('iframe')

    function end(paid: boolean): void {
      window.removeEventListener('message', hear)
      leave()
      root.remove()
      if (paid) resolve()
      else reject(new Error('payment cancelled'))
    }

    // Every window message arrives here, so the sender is compared with this frame. A `cashier` of
    // 'paid' resolves, another truthy value rejects, and a missing or empty one leaves the popup
    // open.
    function hear({ source, data }: MessageEvent<unknown>): void {
      // The page under it may have gone, and the frame with it.
      if (!root.isConnected) end(false)
      else if (source === frame?.contentWindow && isPlainObject(data) && data.cashier) end(data.cashier === 'paid')
    }

    root.querySelector('button')?.addEventListener('click', () => end(false))
    frame?.addEventListener('load', () => root.querySelector('.kit-spinner')?.remove())
    window.addEventListener('message', hear)
    box.append(root)
    const leave = popups.add(root, () => end(false))
    // Set last, so the listener is in place before the page can send anything.
    if (frame) frame.src = address
  })
}
