/** What a page writes for one of its charts. Each drawing carries all of it, so only the latest counts. */
export type ChartCommand<Context = unknown> =
  | { seq: number; action: 'noop' | 'resize' | 'destroy' }
  | ({ seq: number; action: 'setOption' } & ChartDrawing<Context>)

export interface ChartDrawing<Context> {
  chartCtx: Context | null
  /** Nothing of the drawing before stays. */
  forceNotMerge?: boolean
  /** For an element that has just appeared. */
  resizeFirst?: boolean
}

/** What a page's field holds before the first command. */
export const idleChart: ChartCommand<never> = { seq: 0, action: 'noop' }

/** A finger on a chart. */
export interface ChartHit {
  /** The place on the x axis; in a score chart the ply. */
  xIndex: number
  /** Beyond the shown line: the node there of the first line that goes on. */
  nodeId?: number
}
