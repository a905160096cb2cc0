import { phone } from '../phone'

interface Steps {
  /** `moved`: the browser has already shown how the page leaves. */
  back(count: number, moved: boolean): void
  /** Somebody typed an address or followed a plain link. */
  typed(address: string): void
}

const moveLimit = 500
const mostTries = 8

function markedDepth(): number | null {
  const state: unknown = history.state
  if (typeof state !== 'object' || state === null || !('kit' in state)) return null
  return typeof state.kit === 'number' ? state.kit : null
}

/** Of the pages that were open below this one before the document was loaded again, the lowest first. */
export function addressesBelow(): string[] {
  const state: unknown = history.state
  if (typeof state !== 'object' || state === null || !('below' in state) || !Array.isArray(state.below)) return []
  return state.below.filter((url) => typeof url === 'string')
}

export function addressOnShow(): string {
  return location.hash.slice(1)
}

/** A phone's own key. */
export function pressBack(): void {
  if (markedDepth()) history.back()
  // No page is there yet, or the app has just left and its guard is on the way.
  else phone?.leave()
}

/**
 * The browser's list of entries follows the open pages: entry 0 is a guard, entry i the i-th page,
 * each marked with its depth.
 */
export class BrowserHistory {
  private readonly steps: Steps
  private urls: readonly string[] = []
  /** Depth of the entry on show, and of the deepest one known to exist. */
  private at: number
  private deepest: number
  private busy = false
  private left = false
  private moved: (() => void) | null = null

  constructor(steps: Steps) {
    this.steps = steps
    const depth = markedDepth()
    this.at = this.deepest = depth ?? 0
    if (depth === null) history.replaceState({ kit: 0 }, '')
    history.scrollRestoration = 'manual'
    window.addEventListener('popstate', (event) => this.popped(event.hasUAVisualTransition))
  }

  follow(urls: readonly string[]): void {
    this.urls = urls
    if (!this.left && !this.busy) void this.run()
  }

  /** Goes back to where the user came from. When nothing lies there the app stays, guarded again from the next touch on. */
  leave(): void {
    // A phone's app is guarded again at once.
    if (phone) return phone.leave()
    this.left = true
    history.back()
    window.addEventListener('pointerdown', () => this.stay(), { once: true, capture: true })
  }

  private stay(): void {
    if (!this.left) return
    this.left = false
    this.follow(this.urls)
  }

  private popped(shown: boolean): void {
    const depth = markedDepth()
    const moved = this.moved
    if (depth === null) {
      this.mark(++this.at)
      this.steps.typed(addressOnShow())
    } else if (!moved) {
      const count = this.at - depth
      this.at = depth
      if (count > 0) return this.steps.back(count, shown)
      // Forward, or a step inside a frame: the open pages decide where we are.
      this.left = false
      this.follow(this.urls)
    }
    moved?.()
  }

  private mark(depth: number, url?: string): void {
    history.replaceState({ kit: depth, below: this.urls.slice(0, -1) }, '', url && `#${url}`)
    this.deepest = depth
  }

  private async run(): Promise<void> {
    this.busy = true
    try {
      for (let tries = 0; this.at !== this.urls.length; ) {
        const depth = this.urls.length
        // After a back that a page refused its entry still lies ahead; browsers skip one that is added without a touch.
        const target = this.at < depth ? Math.min(depth, this.deepest) : depth
        if (target === this.at) {
          history.pushState({ kit: this.at + 1 }, '', `#${this.urls[this.at]}`)
          this.deepest = ++this.at
        } else if (tries++ < mostTries) {
          await this.move(target - this.at)
        } else {
          this.at = depth
        }
      }
      const url = this.urls.at(-1)
      if (url) this.mark(this.at, url)
    } catch (error) {
      // Some browsers refuse many entries in a short time; the next navigation catches up.
      console.warn('[nav]', error)
    }
    this.busy = false
  }

  /** A move may only undo a step inside a frame; then nothing is reported. */
  private async move(by: number): Promise<void> {
    const done = new Promise<void>((resolve) => {
      this.moved = resolve
      setTimeout(resolve, moveLimit)
    })
    history.go(by)
    await done
    this.moved = null
    this.at = markedDepth() ?? 0
  }
}
