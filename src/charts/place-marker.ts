/*
 * Draws a chart's marker as three HTML elements laid over the chart, which are moved by CSS
 * transforms without redrawing the canvas. The constructor appends them hidden to the given
 * element; each call to show then places or hides them from one place object.
 */
import type { ChartPlace } from './chart-kind'

/** Shows a chart's place over its canvas, so that it moves with a finger while the picture stands. */
export class PlaceMarker {
  private readonly line = document.createElement('div')
  private readonly dot = document.createElement('div')
  private readonly box = document.createElement('div')

  constructor(element: HTMLElement) {
    for (const part of [this.line, this.dot, this.box]) {
      // Absolute placement counts from the nearest positioned ancestor, so the given element
      // should be one. Without pointer events, touches reach the chart below.
      Object.assign(part.style, { position: 'absolute', top: '0', left: '0', pointerEvents: 'none', visibility: 'hidden' })
      element.append(part)
    }
    Object.assign(this.dot.style, { width: '4px', height: '4px', borderRadius: '50%' })
    Object.assign(this.box.style, { padding: '2px 6px', borderRadius: '3px', color: '#fff', fontSize: '11px', lineHeight: '14px', whiteSpace: 'nowrap' })
  }

  show(place: ChartPlace | null): void {
    if (!place) {
      for (const part of [this.line, this.dot, this.box]) move(part, null, '')
      return
    }
    const { x, line, dot, box } = place
    // The x is the line's centre, so half its width is taken off.
    move(this.line, `${x - line.width / 2}px, ${line.top}px`, paintOf(line))
    Object.assign(this.line.style, { width: `${line.width}px`, height: `${line.height}px` })
    move(this.dot, dot === undefined ? null : `${x - 2}px, ${dot - 2}px`, line.color)
    this.box.textContent = box?.text ?? ''
    // A percentage in a translation refers to the box's own width, so the box ends at the gap left
    // of x without being measured.
    const left = box?.side === 'left' ? `calc(${x - box.gap}px - 100%)` : `${x + (box?.gap ?? 0)}px`
    move(this.box, box ? `${left}, calc(${box.middle}px - 50%)` : null, box?.color ?? '')
  }
}

function paintOf({ top, color, gap }: ChartPlace['line']): string {
  if (!gap) return color
  // The gap counts from the chart's top but the gradient from the line's: with a top of 12, 21 to
  // 39 becomes 9px to 27px.
  const [from, to] = gap.map((y) => `${y - top}px`)
  return `linear-gradient(${color} ${from}, transparent ${from} ${to}, ${color} ${to})`
}

function move({ style }: HTMLElement, to: string | null, background: string): void {
  // Inheriting, unlike an explicit visible, lets a hidden parent hide the marker too.
  style.visibility = to === null ? 'hidden' : 'inherit'
  style.background = background
  if (to !== null) style.transform = `translate(${to})`
}
