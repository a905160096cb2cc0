/*
 * Draws a rating history as one line over a frame with five rating levels and a few dates. The
 * range of the ratings is widened first, and both scales are built from it and from the canvas
 * size, so that grid, labels and line agree. Without dates the canvas is just cleared.
 */
import type { RatingHistory } from '../rating-line'
import { drawLine, writeText, type Pen, type Point } from './pen'

const ink = '#5A422B'
const left = 34

/** A player's ratings over time, on a canvas of the page itself. */
export function drawGradeLineCanvas(pen: Pen, width: number, height: number, grade: RatingHistory | null): void {
  pen.clearRect(0, 0, width, height)
  if (!grade?.dataX.length) return
  const { dataX, dataY } = grade
  const top = Math.round(0.03 * height) + 6
  const right = width - Math.round(0.04 * width)
  const bottom = height - 18
  const [lowest, highest] = rangeOf(dataY)
  // A single date would divide by zero; with 1 it stands at the left edge.
  const x = (index: number) => left + ((right - left) * index) / Math.max(1, dataX.length - 1)
  const y = (rating: number) => bottom - ((rating - lowest) / (highest - lowest)) * (bottom - top)

  drawLine(pen, [[left, top], [left, bottom], [right, bottom]], ink)
  pen.font = '10px sans-serif'
  for (let part = 0; part <= 4; part += 1) {
    const rating = lowest + ((highest - lowest) * part) / 4
    pen.globalAlpha = 0.2
    // Level 0 coincides with the lower axis, so it gets a label but no line.
    if (part) drawLine(pen, [[left, y(rating)], [right, y(rating)]], ink)
    pen.globalAlpha = 1
    writeText(pen, String(Math.round(rating)), [left - 3, y(rating)], ink, { align: 'right' })
  }
  // At most five dates by step, plus the last: 12 dates give step 3 and the indices 0, 3, 6, 9 and
  // 11.
  const step = Math.ceil(dataX.length / 5)
  dataX.forEach((label, index) => {
    const isNamed = index % step === 0 || index === dataX.length - 1
    if (isNamed) writeText(pen, label, [x(index), bottom + 4], ink, { align: 'center', baseline: 'top' })
  })
  drawLine(pen, dataY.map((rating, index): Point => [x(index), y(rating)]), '#6B4A2B', 1.5)
}

/** With a tenth to spare on both sides. */
function rangeOf(ratings: readonly number[]): [lowest: number, highest: number] {
  const all = ratings.length ? ratings : [0]
  const [low, high] = [Math.min(...all), Math.max(...all)]
  // Equal ratings would leave a range of zero, by which y divides.
  const [from, to] = low === high ? [low - 10, high + 10] : [low, high]
  const spare = (to - from) / 10
  return [from - spare, to + spare]
}
