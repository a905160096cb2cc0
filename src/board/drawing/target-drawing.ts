import type { Spot } from '@/board/geometry'

/** The colours of the other marks. */
const jade = '#0b7a5b'
const light = '#fff9e6'
const quarter = Math.PI / 2
/** A piece's face stands a little above its point and left of it. */
const faceShift = -2

/** Where the picked piece may go: a dot, or four arcs round a piece that it would take. */
export function drawTarget(canvas: CanvasRenderingContext2D, { x, y }: Spot, taken: boolean): void {
  canvas.lineCap = 'round'
  for (const [colour, edge] of [[light, 2.5], [jade, 0]] as const) {
    canvas.beginPath()
    if (!taken) {
      canvas.arc(x, y, 9 + edge, 0, 2 * Math.PI)
      canvas.fillStyle = colour
      canvas.fill()
      continue
    }
    for (const corner of [0.5, 1.5, 2.5, 3.5]) {
      const [start, end] = [corner * quarter - 0.4, corner * quarter + 0.4]
      const [left, top] = [x + faceShift, y + faceShift]
      canvas.moveTo(left + 37 * Math.cos(start), top + 37 * Math.sin(start))
      canvas.arc(left, top, 37, start, end)
    }
    canvas.strokeStyle = colour
    canvas.lineWidth = 6 + 2 * edge
    canvas.stroke()
  }
}
