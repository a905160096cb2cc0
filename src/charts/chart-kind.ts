import type { LineSeriesOption, PieSeriesOption, RadarSeriesOption } from 'echarts/charts'
import type { GridComponentOption, RadarComponentOption, TitleComponentOption } from 'echarts/components'
import type { ComposeOption } from 'echarts/core'

export type ChartOption = ComposeOption<
  LineSeriesOption | PieSeriesOption | RadarSeriesOption | GridComponentOption | RadarComponentOption | TitleComponentOption
>

export interface ChartSize {
  width: number
  height: number
}

/** Where a chart stands: a line through its picture with a text beside it. All in px from the top left. */
export interface ChartPlace {
  x: number
  line: { top: number; height: number; width: number; color: string }
  /** The height of a dot on the line. */
  dot?: number
  box?: { text: string; middle: number; side: 'left' | 'right'; gap: number; color: string }
}

/** How one kind of chart is drawn from what its page knows. */
export interface ChartKind<Context> {
  /** Null: the chart stays as it is. */
  buildOption(context: Context, size: ChartSize): ChartOption | null
  /** Laid over the picture, which isn't drawn again when only this changes. */
  placeOf?(context: Context, size: ChartSize, pixelOf: (point: [x: number, y: number]) => number[]): ChartPlace
  /** Equal for two contexts with the same picture, whatever its size; without it each is drawn. */
  pictureKey?(context: Context): string
  /** The marked place: a tap there says nothing new. */
  markedIndex?(context: Context): number
  /** The node that a tap reports beside the place. */
  nodeAt?(context: Context, index: number): number | undefined
}
