/*
 * Works out where the marker of the current step goes and what its box says, in pixels of the
 * drawn chart. The light theme has a thin line, a dot and a box at the top; otherwise a thicker
 * line carries a box at the height of the score. The caller's pixel function converts plies and
 * axis heights, so scores go through the same height conversion as the curve.
 */
import type { ChartSeries } from '@/rules/analysis/chart-series'
import { plyToMoveNumber, scoreValueText, scoreVerdictText, unsquashScore } from '@/rules/analysis/score-text'
import type { ChartPlace, ChartSize } from './chart-kind'
import { heightOnAxis } from './eval-axis'
import { axisPlies, currentSeries, phasesOf, type ChartContext } from './eval-context'
import { estimateLabelWidth } from './label-width'

/** Between the plot area and the edges of the chart, in px. */
export const plotMargins = { top: 12, bottom: 28 }

/** Where the label of the board's place, at the top, leaves room for those of the phases, in px. */
export const belowPlace = 30

/** Where the board stands, with the score there. */
export function evalPlace(context: ChartContext, size: ChartSize, pixelOf: (point: [ply: number, y: number]) => number[]): ChartPlace {
  const series = currentSeries(context)
  const line = { top: plotMargins.top, height: size.height - plotMargins.top - plotMargins.bottom }
  if (context.theme === 'light') {
    // The view may be ahead of the scores.
    const ply = Math.max(0, context.currentStepIndex)
    // The marker stops at the axis's last ply, while the text below keeps the real ply. A missing
    // score puts the point at height 0.
    const [x, dot] = pixelOf([Math.min(ply, axisPlies(context) - 1), heightOnAxis(series.rawY[ply] ?? 0)])
    const score = scoreAt(series, ply)
    const text = score === null ? `${plyToMoveNumber(ply)}-分析中…` : placeText(ply, score)
    // At a width of 360 and a text of 60 px the limit is 331.2 - 60 - 10 = 261.2; beyond it the
    // box flips to the left of the line.
    const isNearEnd = x > 0.92 * size.width - estimateLabelWidth(text) - 10
    const color = '#6B4A2B'
    const isNamed = phasesOf(context).some(({ ply: begin, move, name, side }) => {
      // Flipping the sign for labels on the left makes a positive distance mean that the line is
      // on the label's side of its phase mark.
      const distance = (x - pixelOf([begin, 0])[0]) * (side === 'left' ? -1 : 1)
      return distance > 0 && distance < estimateLabelWidth(`${move}(${name})`) + 10
    })
    // Where the line would cross a phase label it is interrupted from 21 to 39 px, around the
    // label row at 30. Without a score there is no dot, but the box still reports the pending
    // analysis.
    return {
      x,
      line: { ...line, width: 1, color, ...(isNamed && { gap: [belowPlace - 9, belowPlace + 9] }) },
      dot: score === null ? undefined : dot,
      box: { text, middle: 10, side: isNearEnd ? 'left' : 'right', gap: 5, color },
    }
  }
  // Here the step is held within the shown branch. An empty branch gives -1 as the upper limit,
  // which the outer maximum turns into 0.
  const ply = Math.max(0, Math.min(context.currentStepIndex, series.rawY.length - 1))
  const [x, middle] = pixelOf([ply, heightOnAxis(series.rawY[ply] ?? 0)])
  const score = scoreAt(series, ply)
  const place = { x, line: { ...line, width: 2, color: '#ffffff' } }
  // A ply without a score gets the line alone, with no box.
  if (score === null) return place
  const color = `rgba(${score > 0 ? '255,0,0' : score < 0 ? '0,0,0' : '43,163,70'},.85)`
  const text = placeText(ply, score)
  const isNearEnd = x > 0.97 * size.width - estimateLabelWidth(text) - 20
  return { ...place, box: { text, middle, side: isNearEnd ? 'left' : 'right', gap: 12, color } }
}

function scoreAt({ rawScores, rawY }: ChartSeries, ply: number): number | null {
  // A ply past the branch's end reads as undefined and counts as unscored. Otherwise the raw score
  // is preferred, even when it is 0, and the height is converted back where there is none.
  const y = rawY[ply] ?? null
  return y === null ? null : rawScores[ply] ?? unsquashScore(y)
}

function placeText(ply: number, score: number): string {
  return `${plyToMoveNumber(ply)}-${scoreVerdictText(score)}(${scoreValueText(score)})`
}
