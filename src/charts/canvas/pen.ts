/** What the charts need of a canvas's drawing context. */
export type Pen = Pick<
  CanvasRenderingContext2D,
  | 'arc' | 'beginPath' | 'clearRect' | 'closePath' | 'fill' | 'fillRect' | 'fillText' | 'lineTo' | 'measureText' | 'moveTo'
  | 'roundRect' | 'setTransform' | 'stroke' | 'strokeRect'
  | 'fillStyle' | 'font' | 'globalAlpha' | 'lineWidth' | 'strokeStyle' | 'textAlign' | 'textBaseline'
>

/**
 * Also serves as a [width, height] pair in fillRoundRect.
 */
export type Point = readonly [x: number, y: number]

interface TextPlace {
  align?: CanvasTextAlign
  baseline?: CanvasTextBaseline
}

/** A line through the points; null lifts the pen. */
export function drawLine(pen: Pen, points: readonly (Point | null)[], color: string, width = 1): void {
  pen.strokeStyle = color
  pen.lineWidth = width
  tracePath(pen, points)
  pen.stroke()
}

/**
 * Starts a new path and leaves stroking or filling it to the caller. A point after a gap moves the
 * pen instead of drawing: [a, null, b, c] gives moveTo a, moveTo b, lineTo c. The first point
 * moves too, since points[-1] is undefined.
 */
export function tracePath(pen: Pen, points: readonly (Point | null)[]): void {
  pen.beginPath()
  points.forEach((point, index) => {
    if (!point) return
    if (points[index - 1]) pen.lineTo(...point)
    else pen.moveTo(...point)
  })
}

export function fillDot(pen: Pen, [x, y]: Point, radius: number, color: string): void {
  pen.fillStyle = color
  pen.beginPath()
  pen.arc(x, y, radius, 0, 2 * Math.PI)
  pen.fill()
}

export function fillRoundRect(pen: Pen, [x, y]: Point, [width, height]: Point, radius: number, color: string): void {
  pen.fillStyle = color
  pen.beginPath()
  // The corners take at most half the shorter side: a bar of 20 by 6 with radius 5 gets 3.
  pen.roundRect(x, y, width, height, Math.min(radius, width / 2, height / 2))
  pen.fill()
}

/**
 * Colour and alignment are set on each call, so nothing carries over from the text before. The
 * font isn't: set pen.font first.
 */
export function writeText(pen: Pen, text: string, [x, y]: Point, color: string, { align = 'left', baseline = 'middle' }: TextPlace = {}): void {
  pen.fillStyle = color
  pen.textAlign = align
  pen.textBaseline = baseline
  pen.fillText(text, x, y)
}
