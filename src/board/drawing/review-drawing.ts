/*
 * Paints arrows, their labels and square badges straight onto a 2D canvas. Arrows take two passes,
 * bars beneath the pieces and labels above them, and both passes derive their geometry from
 * `tipArrow`. The small helpers at the end fill with whatever colour the canvas has at the time,
 * and `write` leaves it white, so callers set the colour again before each shape.
 */
import type { BoardArrow, BoardBadge } from '@/board/board-view'
import { cellCorner, scene, type Spot } from '@/board/geometry'
import { distance, labelRadius, spreadTipArrowLabels, tipArrow, towards } from './tip-arrows'

type Canvas = CanvasRenderingContext2D

const pieceRadius = 36
/**
 * Right and up by 28 each is about 39.6 from the centre, just outside a piece's radius of 36.
 */
const labelOffset = 28

/** An arrow as it is seen. */
export interface SeenArrow extends BoardArrow {
  /** A piece stands on its target. */
  takes: boolean
}

/** Under the pieces, which stay readable; a head ends where the piece begins that is taken. */
export function drawArrowBars(canvas: Canvas, arrows: readonly SeenArrow[], size = 1): void {
  for (const arrow of arrows) {
    const { tail, head, label } = tipArrow(arrow)
    canvas.fillStyle = arrowColour(arrow)
    // Without length there is no direction to draw in.
    if (!distance(tail, head)) continue
    // A labelled arrow gets no point, as its disc is drawn at the head in the other pass. A
    // pointed one stops short by 50 before a piece; its point then reaches 14 further, to the rim
    // at 36.
    if (label) drawBar(canvas, tail, head, size)
    else drawPointedBar(canvas, tail, towards(head, tail, (arrow.takes ? pieceRadius + 14 : 10) * size), size)
  }
}

/** Over the pieces: on an empty target, else at the upper edge of the piece there. */
export function drawArrowLabels(canvas: Canvas, arrows: readonly SeenArrow[], size = 1): void {
  const lines = arrows.map((arrow) => {
    const line = tipArrow(arrow)
    const { x, y } = line.head
    return arrow.takes ? { ...line, head: { x: x + labelOffset, y: y - labelOffset } } : line
  })
  // Takes all lines, even those without a label, so that `placed` and `arrows` share their
  // indexes.
  const placed = spreadTipArrowLabels(lines, labelRadius * size)
  lines.forEach(({ label }, index) => {
    const { circle } = placed[index]
    if (!circle) return
    canvas.fillStyle = arrowColour(arrows[index])
    fillDisc(canvas, circle, labelRadius * size)
    write(canvas, label, circle, size)
  })
}

function arrowColour({ color, label }: BoardArrow): string {
  // An arrow's own colour wins; an empty label counts as none.
  return color ?? (label ? '#2ba346' : '#00aa00')
}

function drawBar(canvas: Canvas, tail: Spot, end: Spot, size: number): void {
  if (!distance(tail, end)) return
  const side = sideStep(tail, end, size)
  // The bar widens from 4 at the tail to 8 at the end, times `size`. The corners run round the
  // outline; in another order the sides would cross.
  fillShape(canvas, [beside(tail, side, 2), beside(tail, side, -2), beside(end, side, -4), beside(end, side, 4)])
}

function drawPointedBar(canvas: Canvas, tail: Spot, end: Spot, size: number): void {
  drawBar(canvas, tail, end, size)
  const side = sideStep(tail, end, size)
  const back = towards(end, tail, 8 * size)
  // The negative length goes past `end`: the head reaches from 8 behind it to 14 beyond, and is 28
  // wide at its base.
  fillShape(canvas, [towards(end, tail, -14 * size), beside(back, side, 14), beside(back, side, -14)])
}

/** Across the line. */
function sideStep(tail: Spot, end: Spot, length: number): Spot {
  const ahead = towards(tail, end, length)
  // A quarter turn of the step ahead: from (0, 0) towards (10, 0) with length 1, the step (1, 0)
  // becomes (0, 1).
  return { x: tail.y - ahead.y, y: ahead.x - tail.x }
}

const beside = (spot: Spot, side: Spot, steps: number): Spot => ({ x: spot.x + side.x * steps, y: spot.y + side.y * steps })

/** Overhangs the top right corner of its square. */
export function drawBadge(canvas: Canvas, { at, text, color }: BoardBadge): void {
  const corner = cellCorner(at)
  // With a radius of 18 the disc sticks out 10 to the right of the square and 6 above it.
  const centre = { x: corner.x + scene.cell - 8, y: corner.y + 12 }
  canvas.fillStyle = color
  fillDisc(canvas, centre, 18)
  if (text === '★') {
    canvas.fillStyle = '#ffffff'
    fillShape(canvas, starCorners(centre))
  } else {
    write(canvas, text, centre)
  }
}

function starCorners(centre: Spot): Spot[] {
  return Array.from({ length: 10 }, (_, corner) => {
    // Ten corners, 36 degrees apart, alternate between the points and the notches. Corner 0 has
    // the angle -π/2, which is straight up because y grows downwards.
    const angle = (corner / 5 - 0.5) * Math.PI
    const radius = corner % 2 ? 8.4 : 14
    return { x: centre.x + radius * Math.cos(angle), y: centre.y + radius * Math.sin(angle) }
  })
}

function fillShape(canvas: Canvas, corners: readonly Spot[]): void {
  canvas.beginPath()
  // On an empty path the first `lineTo` only sets the starting point, and `fill` closes the
  // outline.
  for (const { x, y } of corners) canvas.lineTo(x, y)
  canvas.fill()
}

function fillDisc(canvas: Canvas, { x, y }: Spot, radius: number): void {
  canvas.beginPath()
  canvas.arc(x, y, radius, 0, 2 * Math.PI)
  canvas.fill()
}

function write(canvas: Canvas, text: string, { x, y }: Spot, size = 1): void {
  canvas.fillStyle = '#ffffff'
  canvas.font = `${24 * size}px sans-serif`
  canvas.textAlign = 'center'
  canvas.textBaseline = 'middle'
  canvas.fillText(text, x, y + 1)
}
