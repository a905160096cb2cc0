import type { Tween } from 'konva/lib/Tween'
import type { Spot } from '@/board/geometry'
import type { BoardEngine, Sprite } from './sprites'

const slideMs = 200

/** A position that stands when these pieces have arrived. */
interface Arrival {
  readonly pieces: Set<Sprite>
  landed(): void
}

/** The pieces on their way. One that gets a new goal turns towards it from where it is. */
export class Slides {
  private readonly engine: BoardEngine
  private readonly tweens = new Map<Sprite, Tween>()
  /** Oldest first: positions land in the order in which they came. */
  private readonly arrivals: Arrival[] = []

  constructor(engine: BoardEngine) {
    this.engine = engine
  }

  get areRunning(): boolean {
    return this.arrivals.length > 0
  }

  moves(sprite: Sprite): boolean {
    return this.tweens.has(sprite)
  }

  start(sprite: Sprite, to: Spot, arrived: () => void): void {
    this.stop(sprite)
    const onFinish = () => {
      this.stop(sprite)
      arrived()
      this.settle()
    }
    const tween = new this.engine.Tween({ node: sprite.node, ...to, duration: slideMs / 1000, onFinish })
    this.tweens.set(sprite, tween)
    tween.play()
  }

  /** Leaves the piece where it is, for the caller to put somewhere. */
  stop(sprite: Sprite): void {
    this.tweens.get(sprite)?.destroy()
    this.tweens.delete(sprite)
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
    for (const tween of this.tweens.values()) tween.destroy()
    this.tweens.clear()
    this.arrivals.length = 0
  }
}
