import { numberOr } from '@/rules/value'
import type { ChartKind, ChartOption } from './chart-kind'

export interface GuidePieContext {
  /** The side whose games are counted. */
  role: 'r' | 'b'
  /** The share of wins in per cent. */
  w_r?: unknown
  /** Wins, draws and losses. */
  n?: { w?: unknown; h?: unknown; l?: unknown }
}

/** How the games of one side ended. */
export const guidePie: ChartKind<GuidePieContext> = { buildOption: buildGuidePieOption }

const [red, green, black] = ['#FF4D4D', '#009688', '#333333']

export function buildGuidePieOption({ role, w_r, n }: GuidePieContext): ChartOption {
  const colors = role === 'b' ? [black, green, red] : [red, green, black]
  return {
    animation: false,
    backgroundColor: 'transparent',
    // On two lines there is room around it.
    title: { text: `胜率\n${numberOr(w_r, 0)}%`, left: 'center', top: 'center', textStyle: { color: '#606266', fontSize: 13, lineHeight: 17 } },
    series: {
      type: 'pie',
      silent: true,
      radius: ['50%', '92%'],
      clockwise: false,
      avoidLabelOverlap: false,
      label: { position: 'inside', color: '#fff', textBorderColor: 'transparent' },
      labelLine: { show: false },
      // Each with its own colour: by itself the chart paints equal names alike.
      data: [n?.w, n?.h, n?.l].map((count, index) => {
        const value = numberOr(count, 0)
        return { value, name: String(value), itemStyle: { color: colors[index] }, label: { show: value > 0 } }
      }),
    },
  }
}
