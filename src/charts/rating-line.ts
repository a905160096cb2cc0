/*
 * Builds the echarts option for a line of ratings by day. Both axes start from one shared style,
 * which each then overrides in part.
 */
import type { ChartKind, ChartOption } from './chart-kind'

/** Days and ratings, the latest last. */
export interface RatingHistory {
  /**
   * Matched by index with the ratings: the first label belongs to the first value.
   */
  dataX: string[]
  dataY: number[]
}

/** A player's ratings over time. */
export const ratingLine: ChartKind<RatingHistory> = { buildOption: buildGradeLineOption }

const ink = '#5A422B'

export function buildGradeLineOption({ dataX, dataY }: RatingHistory): ChartOption {
  // Spread first into each axis, so that later keys win. That is how the vertical axis switches
  // its pointer off while the horizontal one keeps it.
  const axis = {
    axisLine: { show: true, lineStyle: { color: ink } },
    axisTick: { show: false },
    axisLabel: { color: ink, fontSize: 10, margin: 3 },
    axisPointer: { show: true, label: { show: false }, lineStyle: { color: ink } },
  }
  // The grid's margins are close to 0, so the outer bounds make room for the axis labels inside
  // it. The vertical axis scales to the ratings and needn't include 0, which keeps small changes
  // visible.
  return {
    animation: false,
    grid: { left: 0, right: '4%', top: '3%', bottom: '2%', outerBoundsMode: 'same' },
    // The first day begins at the axis, not across it.
    xAxis: { ...axis, axisLabel: { ...axis.axisLabel, alignMinLabel: 'left' }, type: 'category', boundaryGap: false, data: dataX },
    yAxis: {
      ...axis,
      axisPointer: { show: false },
      type: 'value',
      name: '纯人',
      nameGap: 6,
      nameTextStyle: { color: ink, fontSize: 10 },
      scale: true,
      axisLabel: { ...axis.axisLabel, formatter: String },
      splitLine: { lineStyle: { color: ink, opacity: 0.2 } },
    },
    series: {
      type: 'line',
      name: '棋力评测等级分',
      data: dataY,
      color: '#6B4A2B',
      // One day alone makes no line.
      symbolSize: dataY.length === 1 ? 6 : 0,
      emphasis: { disabled: true },
    },
  }
}
