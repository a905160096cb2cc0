import type { Spot } from '@/board/geometry'
import type { Sprite } from './sprites'

const slideMs = 200
/** In its first frame a piece has left its place already. */
const aheadMs = 16

interface Slide {
  readonly from: Spot
  readonly to: Spot
  /** With the first frame, which a busy phone draws late. */
  begun?: number
  arrived(): void
}

/** A position that stands when these pieces have arrived. */
interface Arrival {
  readonly pieces: Set<Sprite>
  landed(): void
}

/** The pieces on their way, which start quickly and land softly. One that gets a new goal turns towards it from where it is. */
export class Slides {
  private readonly draw: () => void
  private readonly slides = new Map<Sprite, Slide>()
  /** Oldest first: positions land in the order in which they came. */
  private readonly arrivals: Arrival[] = []
  private frame = 0

  /** `draw` shows at once where the pieces are. */
  constructor(draw: () => void) {
    this.draw = draw
  }

  get areRunning(): boolean {
    return this.arrivals.length > 0
  }

  moves(sprite: Sprite): boolean {
    return this.slides.has(sprite)
  }

  start(sprite: Sprite, to: Spot, arrived: () => void): void {
    this.stop(sprite)
    this.slides.set(sprite, { from: sprite.node.position(), to, arrived })
    this.frame ||= requestAnimationFrame(this.step)
  }

  private readonly step = (now: number) => {
    const over: [Sprite, Slide][] = []
    for (const [sprite, slide] of this.slides) {
      const { from, to } = slide
      slide.begun ??= now - aheadMs
      const part = Math.min(1, (now - slide.begun) / slideMs)
      const way = part * (2 - part)
      sprite.node.position({ x: from.x + (to.x - from.x) * way, y: from.y + (to.y - from.y) * way })
      if (part === 1) over.push([sprite, slide])
    }
    this.draw()
    this.frame = 0
    for (const [sprite, slide] of over) {
      // An earlier one may have sent it somewhere else.
      if (this.slides.get(sprite) !== slide) continue
      this.stop(sprite)
      slide.arrived()
      this.settle()
    }
    if (this.slides.size > 0) this.frame ||= requestAnimationFrame(this.step)
  }

  /** Leaves the piece where it is, for the caller to put somewhere. */
  stop(sprite: Sprite): void {
    this.slides.delete(sprite)
    for (const { pieces } of this.arrivals) pieces.delete(sprite)
  }

  /** `landed` runs when these pieces have arrived or got other goals: at once when there are none. */
  await(pieces: readonly Sprite[], landed: () => void): void {
    this.arrivals.push({ pieces: new Set(pieces), landed })
    this.settle()
  }

  /** After slides were stopped. */
  settle(): void {
    while (this.arrivals[0]?.pieces.size === 0) this.arrivals.shift()?.landed()
  }

  destroy(): void {
    cancelAnimationFrame(this.frame)
    this.slides.clear()
    this.arrivals.length = 0
  }
}
