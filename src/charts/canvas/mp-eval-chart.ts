/*
 * Draws the scores of a game's lines on a canvas and tells which ply lies under a finger. Size and
 * context are kept between calls, and a change of either paints the whole picture anew. Each
 * painting builds a fresh plot that turns plies and squashed scores into pixels, and the drawing
 * functions share it, from the axes at the bottom to the pointer on top. Until init has obtained a
 * pen, a new context is stored but nothing is drawn.
 */
import type { ChartSeries } from '@/rules/analysis/chart-series'
import { plyToMoveNumber, scoreValueText, scoreVerdictText, unsquashScore } from '@/rules/analysis/score-text'
import type { ChartHit } from '../drawn-chart'
import { evalLabelInterval } from '../eval-axis'
import { currentSeries, type ChartContext } from '../eval-context'
import { EvalPlot } from './eval-plot'
import { drawLine, fillDot, fillRoundRect, tracePath, writeText, type Pen, type Point } from './pen'

const themes = {
  dark: { bg: '#a06d3b', axis: '#dcc5b3', active: '#ffffff', pointer: '#ffffff', phaseLine: '#dcc5b3', phaseLabelBg: '#644227' },
  light: { bg: '#ffebd3', axis: '#a08570', active: '#88695a', pointer: '#6B4A2B', phaseLine: '#9e8267', phaseLabelBg: 'rgba(90,66,43,.8)' },
}
const white = '#ffffff'
const pinColor = '#2ba346'

export interface ChartCanvas {
  width: number
  height: number
  getContext(kind: '2d'): Pen | null
}

/** The score chart on a canvas of the page itself, for targets without the chart engine. */
export class MpEvalChart {
  private canvas: ChartCanvas | null = null
  private pen: Pen | null = null
  private width = 0
  private height = 0
  private context: ChartContext | null = null

  /** False when nothing can be drawn there. */
  init(canvas: ChartCanvas | null, { width, height }: { width?: number; height?: number } = {}): boolean {
    this.canvas = canvas
    this.pen = canvas?.getContext('2d') ?? null
    // A size of zero or none falls back to 300 by 130, so here just a missing canvas or pen makes
    // the result false.
    return this.resize(width || 300, height || 130)
  }

  resize(width: number, height: number): boolean {
    if (!this.canvas || !this.pen || !width || !height) return false
    this.width = width
    this.height = height
    const ratio = globalThis.devicePixelRatio || 1
    // The canvas gets device pixels while all drawing stays in page pixels: 300 wide at a ratio of
    // 2 becomes 600. Setting the size wipes a canvas and resets its transform, so the scale and
    // the picture must come after it.
    this.canvas.width = Math.round(width * ratio)
    this.canvas.height = Math.round(height * ratio)
    this.pen.setTransform(ratio, 0, 0, ratio, 0, 0)
    this.render()
    return true
  }

  setCtx(context: ChartContext | null): void {
    this.context = context
    this.render()
  }

  /** What lies under a finger, by its distance from the left edge. */
  hitTest(x: number): ChartHit | null {
    // Built from the same context and size as the painted plot, so a hit matches what is seen;
    // without a context it is null.
    return new EvalPlot(this.context, this.width, this.height).hitAt(x)
  }

  destroy(): void {
    // Later calls of setCtx and resize draw nothing until init supplies a canvas again.
    this.canvas = this.pen = this.context = null
  }

  private render(): void {
    const { pen, context, width, height } = this
    if (!pen) return
    const plot = new EvalPlot(context, width, height)
    const theme = themes[context?.theme ?? 'dark']
    pen.clearRect(0, 0, width, height)
    pen.fillStyle = theme.bg
    pen.fillRect(0, 0, width, height)
    // The order makes the layers: what comes later covers what came before. Without a context the
    // axes are the whole picture.
    drawAxes(pen, plot, theme.axis)
    if (!context) return
    drawPhaseLines(pen, plot, context, theme.phaseLine)
    drawBranches(pen, plot, context, theme)
    drawPhaseLabels(pen, plot, context, theme.phaseLabelBg)
    drawPointer(pen, plot, context, { ...theme, width })
  }
}

function drawAxes(pen: Pen, plot: EvalPlot, color: string): void {
  pen.strokeStyle = color
  pen.lineWidth = 1
  pen.strokeRect(plot.left, plot.top, plot.width, plot.height)
  pen.font = '10px sans-serif'
  for (const value of [-1, -0.5, 0, 0.5, 1].map((share) => share * plot.peak)) {
    // The middle level, an even score, stands out from the other four.
    pen.globalAlpha = value === 0 ? 0.6 : 0.2
    drawLine(pen, plot.level(value), color)
    pen.globalAlpha = 1
    writeText(pen, String(unsquashScore(value)), [plot.left + 3, plot.y(value) - 1], color, { baseline: 'bottom' })
  }
  pen.globalAlpha = 0.2
  for (let ply = 10; ply < plot.plies; ply += 10) drawLine(pen, plot.upright(ply), color)
  // The pen keeps its alpha, so without this the labels and everything after them would be faint.
  pen.globalAlpha = 1
  for (let ply = 0; ply < plot.plies; ply += evalLabelInterval(plot.plies)) {
    writeText(pen, String(plyToMoveNumber(ply)), [plot.x(ply), plot.bottom + 8], color, { align: 'center', baseline: 'top' })
  }
}

function drawPhaseLines(pen: Pen, plot: EvalPlot, { phaseMarkers }: ChartContext, color: string): void {
  // A marker that is missing, null or zero draws no line.
  for (const ply of [phaseMarkers?.midGameAt, phaseMarkers?.endGameAt]) if (ply && ply > 0) drawLine(pen, plot.upright(ply), color)
}

function pointsOf({ rawY }: ChartSeries, plot: EvalPlot): (Point | null)[] {
  // A missing score stays as null, so that the index of a point remains its ply.
  return rawY.map((value, ply) => (value === null ? null : [plot.x(ply), plot.y(value)]))
}

function drawBranches(pen: Pen, plot: EvalPlot, context: ChartContext, { axis, active }: { axis: string; active: string }): void {
  const { branches, theme } = context
  if (!branches.length) return
  const current = currentSeries(context)
  const lines = branches.map((branch) => ({ branch, points: pointsOf(branch, plot), color: branch === current ? active : axis }))
  // The shown line lies above the others.
  for (const { branch, points, color } of [...lines].sort((a, b) => Number(a.branch === current) - Number(b.branch === current))) {
    const isBridged = theme === 'light'
    // On a light page the gaps are taken out, so the neighbours of a missing score are joined;
    // otherwise the nulls are passed on and break the line.
    drawLine(pen, isBridged ? points.filter((point) => point !== null) : points, color, branch === current ? 2 : 1)
  }
  // A second pass, so that no line runs over a fork's dot.
  for (const { branch, points, color } of lines) {
    points.forEach((point, ply) => point && branch.forkAt[ply] && fillDot(pen, point, 3, color))
  }
  pen.font = '10px sans-serif'
  pointsOf(current, plot).forEach((point, ply) => {
    // Pins belong to the shown line alone; a rank of 0 or none gets no pin.
    const rank = current.forkRank[ply]
    if (point && rank) drawPin(pen, point, rank)
  })
}

function drawPin(pen: Pen, [x, y]: Point, rank: number): void {
  fillDot(pen, [x, y - 10], 7, pinColor)
  tracePath(pen, [[x - 3, y - 5], [x + 3, y - 5], [x, y]])
  // No colour is passed for the triangle: it takes the fill that the pen holds after the disc.
  pen.fill()
  writeText(pen, String(rank), [x, y - 10], white, { align: 'center' })
}

function drawPhaseLabels(pen: Pen, plot: EvalPlot, context: ChartContext, color: string): void {
  const { phaseMarkers, theme, branches } = context
  const isLight = theme === 'light'
  const scores = branches.length ? currentSeries(context).rawY.filter((value) => value !== null) : []
  // On a dark page the labels hang 15 below the level of the shown line's highest score, or below
  // the middle when there is none.
  const top = isLight ? plot.top + 0.12 * plot.height : plot.y(scores.length ? Math.max(...scores) : 0) + 15
  const height = isLight ? 16 : 15
  pen.font = isLight ? '10px sans-serif' : '9px sans-serif'
  for (const [ply, name] of [[phaseMarkers?.midGameAt, '中局'], [phaseMarkers?.endGameAt, '残局']] as const) {
    if (!ply || ply <= 0) continue
    const move = Math.floor(ply / 2)
    const text = name === '残局' && !isLight ? `(${move}${name})` : `${move}(${name})`
    const width = pen.measureText(text).width + 8
    const x = plot.x(ply)
    // A label that would cross the right edge of the plot goes to the left of its line.
    const left = x + 2 + width > plot.right ? x - width - 2 : x + 2
    fillRoundRect(pen, [left, top], [width, height], isLight ? 2 : 3, color)
    writeText(pen, text, [left + 4, top + height / 2], white)
  }
}

function drawPointer(
  pen: Pen, plot: EvalPlot, context: ChartContext, { pointer, active, width }: { pointer: string; active: string; width: number },
): void {
  const series = context.branches.length ? currentSeries(context) : undefined
  // Holds the step within the shown line: with 3 scores, step 9 becomes ply 2. An empty line, or
  // none at all, gives ply 0.
  const ply = Math.max(0, Math.min(context.currentStepIndex, (series?.rawY.length || 1) - 1))
  const value = series?.rawY[ply] ?? null
  // The raw score is preferred; the squashed value is converted back when that is missing. With
  // neither, the text says that analysis is still running.
  const score = series?.rawScores[ply] ?? (value === null ? null : unsquashScore(value))
  const isLight = context.theme === 'light'
  drawLine(pen, plot.upright(ply), pointer, isLight ? 1 : 2)
  pen.font = '11px sans-serif'
  const x = plot.x(ply)
  const move = plyToMoveNumber(ply)
  const text = score === null ? `${move}-分析中…` : `${move}-${scoreVerdictText(score)}(${scoreValueText(score)})`
  const textWidth = pen.measureText(text).width
  if (isLight) {
    if (value !== null) fillDot(pen, [x, plot.y(value)], 2, active)
    const box = textWidth + 10
    // Near the right edge the box changes sides: at a width of 300 and a box of 60 the limit is
    // 216, so x = 220 puts it at 155.
    const left = x > 0.92 * width - box ? x - box - 5 : x + 5
    fillRoundRect(pen, [left, 0], [box, 17], 2, pointer)
    writeText(pen, text, [left + 5, 9], white)
  } else if (value !== null && score !== null) {
    const box = textWidth + 12
    // At the last two plies of the axis the box goes left of the pointer; the next line keeps it
    // on the canvas in any case.
    const beside = ply >= plot.plies - 2 ? x - 4 - box : x + (ply < 2 ? 10 : 6)
    const left = Math.max(0, Math.min(beside, width - box))
    // Half of the height of 19 centres the box on the score, and the limits keep it inside the
    // plot.
    const top = Math.max(plot.top, Math.min(plot.y(value) - 9.5, plot.bottom - 19))
    // Red for a positive score, black for a negative one, green for zero.
    fillRoundRect(pen, [left, top], [box, 19], 2, `rgba(${score > 0 ? '255,0,0' : score < 0 ? '0,0,0' : '43,163,70'},.85)`)
    writeText(pen, text, [left + 6, top + 10], white)
  }
}
