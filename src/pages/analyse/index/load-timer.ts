import { onPage } from '@/kit/pages'
import { trackEvent } from '@/utils/usage/track'
import { usageEventPageLoadPhase } from '@/utils/usage/usage-events'

const slowMs = 2400

/** Reports how long the page takes until it can be used, phase by phase. */
export function useLoadTimer(page: string) {
  const start = Date.now()
  let last = start
  let done = false

  function report(phase: string, ms: number, since: number): void {
    trackEvent(usageEventPageLoadPhase, { page, phase, ms, since, slow: Number(since > slowMs) })
  }

  function mark(phase: string, isFinal = false): void {
    if (done) return
    const now = Date.now()
    report(phase, now - last, now - start)
    last = now
    done = isFinal
    if (isFinal) report('total', now - start, now - start)
  }

  onPage({ onReady: () => mark('setup'), onUnload: () => mark('abort', true) })

  return {
    /** The board stands, and with it the page can be used. */
    onBoardReady(): void {
      mark('board-ready')
      mark('interactive', true)
    },
  }
}
