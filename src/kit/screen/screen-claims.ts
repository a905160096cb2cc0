import { onScopeDispose } from 'vue'
import { onPage } from '@/kit/pages'
import { keepScreenOn } from './screen-awake'

/** Keeps the screen on while anyone holds a claim. */
export class ScreenClaims {
  private readonly apply: (on: boolean) => Promise<void>
  private readonly held = new Set<object>()
  /** What the platform was last told; null after a refusal, so that the next change tells it again. */
  private applied: { on: boolean } | null = null
  private queued = false

  constructor(apply: (on: boolean) => Promise<void>) {
    this.apply = apply
  }

  acquire(holder: object): void {
    this.held.add(holder)
    this.queue()
  }

  release(holder: object): void {
    this.held.delete(holder)
    this.queue()
  }

  /** One page hides and the next shows in the same run: the platform hears of the outcome only. */
  private queue(): void {
    if (this.queued) return
    this.queued = true
    queueMicrotask(() => void this.flush())
  }

  private async flush(): Promise<void> {
    this.queued = false
    const on = this.held.size > 0
    if (on === this.applied?.on) return
    const told = { on }
    this.applied = told
    try {
      await this.apply(on)
    } catch {
      // A browser may refuse; the game goes on with a screen that dims.
      if (this.applied === told) this.applied = null
    }
  }
}

const claims = new ScreenClaims(keepScreenOn)

/** In `setup`: the screen stays on while the page around this component is shown. */
export function useAwakeScreen(): void {
  const holder = {}
  const release = () => claims.release(holder)
  onPage({ onShow: () => claims.acquire(holder), onHide: release })
  onScopeDispose(release)
}
