import { numberOr } from '@/rules/value'
import { formatStatNumber } from '@/utils/stat-number'
import type { ChartKind, ChartOption } from './chart-kind'

/** What the radar reads of a player's statistics; what he hasn't played yet is missing or below 0. */
export interface GuideScores {
  /** Middle games, games as red, endings, games as black. */
  m?: { f?: unknown }
  r?: { f?: unknown }
  c?: { f?: unknown }
  b?: { f?: unknown }
  /** Mates that were found. */
  j_s?: { z?: unknown }
  /** The scores stand at their corners, too. */
  isTold?: boolean
}

/** A player's strength over many games. */
export const guideRadar: ChartKind<GuideScores> = { buildOption: buildGuideRadarOption }

const wood = '#644227'
const unplayed = 'rgba(255, 255, 255, 0.85)'

export function buildGuideRadarOption({ m, r, c, j_s, b, isTold }: GuideScores): ChartOption {
  const lineStyle = { color: 'rgba(255, 255, 255, 0.5)' }
  const scores = [m?.f, r?.f, c?.f, j_s?.z, b?.f].map((score) => numberOr(score, -1))
  return {
    animation: false,
    backgroundColor: 'transparent',
    radar: {
      center: ['50%', '55%'],
      radius: '72%',
      splitNumber: 3,
      splitArea: { areaStyle: { color: [0.4, 0.3, 0.2].map((opacity) => `rgba(255, 255, 255, ${opacity})`) } },
      splitLine: { lineStyle },
      axisLine: { lineStyle },
      indicator: ['中局', '执红', '残局', '将杀', '执黑'].map((part, axis) => {
        const isPlayed = scores[axis] >= 0
        return { name: isTold && isPlayed ? `${part} ${formatStatNumber(scores[axis])}` : part, min: 0, max: 100, color: isPlayed ? '#ffffff' : unplayed }
      }),
    },
    series: {
      type: 'radar',
      silent: true,
      symbol: 'none',
      lineStyle: { color: wood },
      areaStyle: { color: wood, opacity: 0.7 },
      data: [{ name: '综合（棋力）', value: scores.map((score) => Math.max(0, score)) }],
    },
  }
}
