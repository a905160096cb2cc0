/*
 * Paints a five-axis radar with plain pen calls, each layer over the one before: backdrop, grid,
 * values, names. Every corner and name is placed by pointAt, as a share of one radius around one
 * centre. The caller's transform stays as it is, so width and height must be in the pen's own
 * units.
 */
import { radarNames, type SettleRadar } from '../room-radar'
import { drawLine, tracePath, writeText, type Pen, type Point } from './pen'

const gridColor = 'rgba(255,255,255,0.3)'

/** How both sides played a finished game, on a canvas of the page itself. */
export function drawRadarCanvas(pen: Pen, width: number, height: number, radar: SettleRadar | null): void {
  pen.clearRect(0, 0, width, height)
  if (!radar) return
  const centre: Point = [width / 2, 0.54 * height]
  // 200 by 200 gives a radius of 68 around (100, 108); the rest is room for the names.
  const radius = (Math.min(width, height) / 2) * 0.68
  /** The first axis points up, the others follow counter-clockwise. */
  const pointAt = (axis: number, share: number): Point => {
    // Canvas y grows downwards, so -90 degrees is up. Axis 1 lies at -162 degrees, to the upper
    // left.
    const angle = (-90 - 72 * axis) * (Math.PI / 180)
    return [centre[0] + share * radius * Math.cos(angle), centre[1] + share * radius * Math.sin(angle)]
  }
  // The first share comes again as axis 5, a full turn on, which closes the outline.
  const ring = (shares: readonly number[]) => [...shares, shares[0]].map((share, axis) => pointAt(axis, share))
  const fillRing = (shares: readonly number[], color: string) => {
    tracePath(pen, ring(shares))
    pen.fillStyle = color
    pen.fill()
  }

  const { middleFen, redKaijuFen, canFen, jsz, blackKaijuFen } = radar
  const shares = [middleFen, redKaijuFen, canFen, jsz, blackKaijuFen].map((value) => Math.max(0, Math.min(value, 100)) / 100)
  fillRing(shares.map(() => 1), 'rgba(255,255,255,0.2)')
  for (const level of [1 / 3, 2 / 3, 1]) drawLine(pen, ring(shares.map(() => level)), gridColor)
  shares.forEach((_, axis) => drawLine(pen, [centre, pointAt(axis, 1)], gridColor))
  fillRing(shares, 'rgba(246,200,11,0.49)')
  drawLine(pen, ring(shares), '#eeb524', 1.5)

  pen.font = 'bold 11px sans-serif'
  // The names must come in the order of the shares, as only the index ties them together.
  radarNames(radar).forEach((name, axis) => {
    const place = pointAt(axis, 1.14)
    const [right, down] = [place[0] - centre[0], place[1] - centre[1]]
    // Text grows away from the chart. Axis 0 has right 0 and down -1.14 radius: centred, standing
    // on its place. Axis 2 is left and below: right-aligned, hanging from it.
    writeText(pen, name, place, '#ffffff', {
      align: Math.abs(right) < 0.2 * radius ? 'center' : right < 0 ? 'right' : 'left',
      baseline: down < -0.5 * radius ? 'bottom' : down > 0.5 * radius ? 'top' : 'middle',
    })
  })
}
