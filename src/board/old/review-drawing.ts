/*
 * Paints a review's arrows and badge onto a 2D canvas. Each arrow becomes a bar that ends at its
 * label's disc or, when no disc was placed, in a point; discs and texts follow in a second pass,
 * and the badge comes last, above them. The canvas keeps its fill colour between calls, so each
 * shape relies on the colour that was set just before it.
 */
import type { ReviewArrow, ReviewBadge, ReviewOverlay } from './command'
import { readColour } from './colour'
import { cellCorner, scene, type Spot } from './geometry'
import { distance, labelRadius, spreadTipArrowLabels, tipArrow, towards } from './tip-arrows'

type Canvas = CanvasRenderingContext2D

export function drawReview(canvas: Canvas, { arrows, arrow, badge }: ReviewOverlay): void {
  // A filled list wins over the single arrow; an empty list counts as none.
  const wanted = arrows?.length ? arrows : arrow ? [arrow] : []
  drawArrows(canvas, wanted.filter(({ from, to }) => from && to))
  if (badge?.at && badge.text) drawBadge(canvas, badge)
}

/** All bars first: a label covers every bar. */
function drawArrows(canvas: Canvas, arrows: readonly ReviewArrow[]): void {
  const lines = arrows.map(tipArrow)
  const placed = spreadTipArrowLabels(lines, labelRadius)
  lines.forEach(({ tail, head }, index) => {
    canvas.fillStyle = arrowColour(arrows[index])
    // Without a length a bar has no direction. Only the bar is skipped: a placed label is still
    // drawn below.
    if (!distance(tail, head)) return
    if (placed[index].circle) drawBar(canvas, tail, placed[index].end)
    else drawPointedBar(canvas, tail, towards(head, tail, 10))
  })
  lines.forEach(({ label }, index) => {
    const { circle } = placed[index]
    if (!circle) return
    canvas.fillStyle = arrowColour(arrows[index])
    fillDisc(canvas, circle, labelRadius)
    write(canvas, label, circle)
  })
}

/** A page that names black means "no colour of its own". */
function arrowColour({ color, label }: ReviewArrow): string {
  const own = readColour(color)
  if (own && own !== '#000000') return own
  return label ? '#2ba346' : '#00aa00'
}

function drawBar(canvas: Canvas, tail: Spot, end: Spot): void {
  if (!distance(tail, end)) return
  const side = sideStep(tail, end)
  // Widens from 4 units at the tail to 8 at the end.
  fillShape(canvas, [beside(tail, side, 2), beside(tail, side, -2), beside(end, side, -4), beside(end, side, 4)])
}

function drawPointedBar(canvas: Canvas, tail: Spot, end: Spot): void {
  drawBar(canvas, tail, end)
  const side = sideStep(tail, end)
  const back = towards(end, tail, 8)
  // The tip lies 14 beyond the bar's end, which drawArrows puts 10 short of the head, so it
  // reaches 4 past the head.
  fillShape(canvas, [towards(end, tail, -14), beside(back, side, 14), beside(back, side, -14)])
}

/** One unit across the line. */
function sideStep(tail: Spot, end: Spot): Spot {
  const ahead = towards(tail, end, 1)
  // A quarter turn: one step ahead of (1, 0) gives (0, 1), downwards on a canvas.
  return { x: tail.y - ahead.y, y: ahead.x - tail.x }
}

const beside = (spot: Spot, side: Spot, steps: number): Spot => ({ x: spot.x + side.x * steps, y: spot.y + side.y * steps })

/** Overhangs the top right corner of its square. */
function drawBadge(canvas: Canvas, { at, text, kind, color }: ReviewBadge): void {
  const corner = cellCorner(at)
  // With its radius of 18 the disc reaches 10 past the right edge and 6 above the upper one.
  const centre = { x: corner.x + scene.cell - 8, y: corner.y + 12 }
  canvas.fillStyle = readColour(color) ?? (kind === 'bad' ? 'rgb(211 47 47 / .96)' : '#2ba38e')
  fillDisc(canvas, centre, 18)
  if ('★☆✭'.includes(text)) {
    canvas.fillStyle = '#ffffff'
    fillShape(canvas, starCorners(centre))
  } else {
    write(canvas, text, centre)
  }
}

function starCorners(centre: Spot): Spot[] {
  return Array.from({ length: 10 }, (_, corner) => {
    // Corner 0 points straight up, at minus a quarter turn; odd corners lie on the inner radius.
    const angle = (corner / 5 - 0.5) * Math.PI
    const radius = corner % 2 ? 8.4 : 14
    return { x: centre.x + radius * Math.cos(angle), y: centre.y + radius * Math.sin(angle) }
  })
}

function fillShape(canvas: Canvas, corners: readonly Spot[]): void {
  canvas.beginPath()
  for (const { x, y } of corners) canvas.lineTo(x, y)
  canvas.fill()
}

function fillDisc(canvas: Canvas, { x, y }: Spot, radius: number): void {
  canvas.beginPath()
  canvas.arc(x, y, radius, 0, 2 * Math.PI)
  canvas.fill()
}

function write(canvas: Canvas, text: string, { x, y }: Spot): void {
  // Leaves the fill white, so a caller must set its colour again before the next shape.
  canvas.fillStyle = '#ffffff'
  canvas.font = '24px sans-serif'
  canvas.textAlign = 'center'
  canvas.textBaseline = 'middle'
  canvas.fillText(text, x, y + 1)
}
