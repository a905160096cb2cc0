import { shallowRef } from 'vue'

interface Popup {
  root: HTMLElement
  close(): void
  /** Had the focus before, and gets it back. */
  opener: Element | null
}

let front = 0

/** What stands over one page. Only the newest can be reached, by finger, keyboard and back key, until it is gone. */
export class Popups {
  private readonly box: HTMLElement
  private readonly open = shallowRef<readonly Popup[]>([])

  constructor(box: HTMLElement) {
    this.box = box
  }

  get any(): boolean {
    return this.open.value.length > 0
  }

  /** Answers how to take it away. */
  add(root: HTMLElement, close: () => void): () => void {
    const popup: Popup = { root, close, opener: document.activeElement }
    root.style.zIndex = String(++front)
    this.put([...this.open.value, popup])
    root.focus({ preventScroll: true })
    return () => this.remove(popup)
  }

  /** False when there is none. What can't be closed now stays, and the page isn't asked either. */
  closeTop(): boolean {
    const top = this.open.value.at(-1)
    top?.close()
    return top !== undefined
  }

  private remove(popup: Popup): void {
    const { root, opener } = popup
    this.put(this.open.value.filter((other) => other !== popup))
    // What was opened from here gives the focus back to where this one had it from.
    for (const other of this.open.value) if (root.contains(other.opener)) other.opener = opener
    const focused = document.activeElement
    const lost = !focused || focused === document.body || root.contains(focused)
    if (lost && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
  }

  private put(next: readonly Popup[]): void {
    this.open.value = next
    const top = next.at(-1)?.root
    // Nobody reads two dialogs at once.
    const isMiddle = (root?: HTMLElement) => root?.classList.contains('middle') === true
    for (const { root } of next) root.toggleAttribute('data-behind', root !== top && isMiddle(root) && isMiddle(top))
    for (const part of this.box.children) if (part instanceof HTMLElement) part.inert = top !== undefined && part !== top
  }
}
