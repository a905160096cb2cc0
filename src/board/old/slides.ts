import type { Tween } from 'konva/lib/Tween'
import type { BoardPoint } from '@/rules/point'
import type { Spot } from './geometry'
import { isSameSquare } from './pieces'
import type { BoardEngine, Sprite } from './sprites'

interface Slide {
  /** The square that it ends on; null beside the board. */
  readonly target: BoardPoint | null
  /** Every piece that isn't yet where the position says, a captured one under its captor too. */
  readonly sprites: readonly Sprite[]
  readonly tweens: Tween[]
}

/** The slides that are running. The position changes before a slide begins: ending it early loses nothing. */
export class Slides {
  private readonly engine: BoardEngine
  private readonly running = new Set<Slide>()

  constructor(engine: BoardEngine) {
    this.engine = engine
  }

  start(paths: readonly { sprite: Sprite; to: Spot }[], options: { ms: number; target: BoardPoint | null; under?: Sprite | null; landed(): void }): void {
    const { ms, target, under, landed } = options
    const slide: Slide = { target, sprites: [...paths.map(({ sprite }) => sprite), ...(under ? [under] : [])], tweens: [] }
    this.running.add(slide)
    for (const [index, { sprite, to }] of paths.entries()) {
      const onFinish = () => {
        this.end(slide)
        landed()
      }
      slide.tweens.push(new this.engine.Tween({ node: sprite.node, ...to, duration: ms / 1000, ...(index === 0 && { onFinish }) }))
    }
    for (const tween of slide.tweens) tween.play()
  }

  /** Ends them at once; the pieces are left for the caller to put in their places. */
  finish(which: (slide: Slide) => boolean = () => true): void {
    for (const slide of this.running) if (which(slide)) this.end(slide)
  }

  finishAt(...squares: BoardPoint[]): void {
    this.finish(({ target }) => squares.some((square) => isSameSquare(square, target)))
  }

  moves(sprite: Sprite): boolean {
    return [...this.running].some(({ sprites }) => sprites.includes(sprite))
  }

  private end(slide: Slide): void {
    this.running.delete(slide)
    for (const tween of slide.tweens) tween.destroy()
  }
}
