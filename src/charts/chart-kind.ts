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
  line: {
    top: number
    height: number
    width: number
    color: string
    /** Here a label of the picture is in front of it. */
    gap?: [from: number, to: number]
  }
  /** The height of a dot on the line. */
  dot?: number
  box?: { text: string; middle: number; side: 'left' | 'right'; gap: number; color: string }
}

/** How one kind of chart is drawn from its data. Functions, not methods: so no other kind's data is taken. */
export interface ChartKind<Data> {
  /** Null: the chart stays as it is. */
  buildOption: (data: Data, size: ChartSize) => ChartOption | null
  /** Laid over the picture, which isn't drawn again when only this changes. */
  placeOf?: (data: Data, size: ChartSize, pixelOf: (point: [x: number, y: number]) => number[]) => ChartPlace
  /** Equal for what gives the same picture; without it each is drawn. */
  pictureKey?: (data: Data, size: ChartSize) => string
  /** The marked place: a tap there says nothing new. */
  markedIndex?: (data: Data) => number
  /** Places that a finger beside them means. */
  pulls?: (data: Data) => readonly number[]
  /** The node that a tap reports beside the place. */
  nodeAt?: (data: Data, index: number) => number | undefined
}
