import { markRaw } from 'vue'
import { systemClock, type Clock } from '@/core/clock'
import type { ChartCommand } from './command'

export interface ChartWriterOptions<Field, Context> {
  /** The page's field that its `ChartHost` shows. */
  cmdField: Field
  /** A context whose key was the last one isn't drawn again; "" always is. */
  dedupCtxKey?(context: Context): string
  clock?: Clock
}

export interface ChartPush<Context> {
  chartCtx: Context
  /** For a chart that has just appeared. */
  resizeFirst?: boolean
}

export type ChartCmdMirror<Context> = ReturnType<typeof createChartCmdMirror<string, Context>>

/** A page's end of one chart: numbers what it draws and writes it into the page's field. */
export function createChartCmdMirror<Field extends string, Context>(
  page: Record<Field, ChartCommand<Context>>,
  { cmdField, dedupCtxKey, clock = systemClock }: ChartWriterOptions<Field, Context>,
) {
  let seq = 0
  let lastKey = ''
  let forcedOnce = false
  let forcedUntil = 0

  function write(command: ChartCommand<Context>): void {
    page[cmdField] = markRaw(command)
  }

  return {
    /** False: the chart shows this already. A forced drawing keeps nothing of the one before. */
    pushSetOption(push: ChartPush<Context>, { forceNotMerge = false } = {}): boolean {
      const forced = forceNotMerge || forcedOnce || clock.now() < forcedUntil
      const key = dedupCtxKey?.(push.chartCtx) ?? ''
      if (!forced && key && key === lastKey) return false
      lastKey = key || lastKey
      forcedOnce = false
      write({ seq: ++seq, action: 'setOption', ...push, forceNotMerge: forced })
      return true
    },

    resize(): void {
      write({ seq: ++seq, action: 'resize' })
    },

    destroy(): void {
      write({ seq: ++seq, action: 'destroy' })
    },

    markForceNotMergeOnce(): void {
      forcedOnce = true
    },

    markForceNotMergeWindow(ms: number): void {
      if (ms > 0) forcedUntil = clock.now() + ms
    },
  }
}
