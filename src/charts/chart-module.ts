import type { ComponentOptionsMixin } from 'vue'
import { viewModule } from '@/kit/view'
import type { ChartKind } from './chart-kind'
import { createChartCmdHost } from './command-host'

/**
 * A page mixin for each chart: draws in the page's `ChartHost` of the same id. A finger on it comes back to the
 * page's `onChartHit`, unless it gives another method.
 */
export function chartModule<Context>(hostId: string, chart: ChartKind<Context>, onHitMethod?: string): ComponentOptionsMixin {
  return viewModule((view) => {
    const host = createChartCmdHost(view, { hostId, chart, onHitMethod })
    return { reset: host.dispose, handlers: { [hostId]: host.handle } }
  })
}
