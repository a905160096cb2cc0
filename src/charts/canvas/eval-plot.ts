import type { ChartHit } from '../drawn-chart'
import { axisPlies, currentSeries, type ChartContext } from '../eval-context'
import { plotMargins } from '../eval-place'
import type { Point } from './pen'

/** Where plies and squashed scores stand on a canvas of this size. */
export class EvalPlot {
  readonly left: number
  readonly top = plotMargins.top
  readonly width: number
  readonly height: number
  /** How many plies the axis holds. */
  readonly plies: number
  /** The squashed score at the upper edge. */
  readonly peak: number
  private readonly context: ChartContext | null

  constructor(context: ChartContext | null, width: number, height: number) {
    this.context = context
    this.left = Math.round(0.03 * width)
    this.width = width - 2 * this.left
    this.height = height - plotMargins.top - plotMargins.bottom
    this.plies = context ? axisPlies(context) : 11
    const values = context?.branches.flatMap(({ rawY }) => rawY) ?? []
    this.peak = 1.1 * values.reduce<number>((most, value) => Math.max(most, Math.abs(value ?? 0)), 2000)
  }

  get right(): number {
    return this.left + this.width
  }

  get bottom(): number {
    return this.top + this.height
  }

  x(ply: number): number {
    return this.left + (this.width * ply) / (this.plies - 1)
  }

  y(value: number): number {
    const share = Math.max(-1, Math.min(value / this.peak, 1))
    return this.top + (this.height / 2) * (1 - share)
  }

  /** From the upper to the lower edge. */
  upright(ply: number): Point[] {
    return [[this.x(ply), this.top], [this.x(ply), this.bottom]]
  }

  level(value: number): Point[] {
    return [[this.left, this.y(value)], [this.right, this.y(value)]]
  }

  /** The ply under a finger. Beyond the shown line it names the node of the first line that goes on. */
  hitAt(x: number): ChartHit | null {
    if (!this.context || this.width <= 0) return null
    const xIndex = Math.max(0, Math.min(Math.round(((x - this.left) / this.width) * (this.plies - 1)), this.plies - 1))
    const { branches } = this.context
    const hasScore = ({ rawY }: (typeof branches)[number]) => typeof rawY[xIndex] === 'number'
    const other = branches.length && !hasScore(currentSeries(this.context)) ? branches.find(hasScore) : undefined
    const nodeId = other?.nodeIds[xIndex]
    return nodeId === undefined ? { xIndex } : { xIndex, nodeId }
  }
}
