import type { Group } from 'konva/lib/Group'
import type { Image } from 'konva/lib/shapes/Image'
import type { Tween } from 'konva/lib/Tween'
import { scene, type Spot } from '@/board/geometry'
import type { BoardArt } from './art'
import { boardAtlases, markScale } from './atlas-frames'
import { liftedScale, type BoardEngine } from './sprites'

/** Round a lifted piece. */
const pickedRingScale = markScale * liftedScale

/** Corners of cells; null where there is nothing to mark. */
interface MarkedCells {
  lastFrom: Spot | null
  lastTo: Spot | null
  picked: Spot | null
  halo: Spot | null
}

interface MarksOptions {
  engine: BoardEngine
  art: BoardArt
  host: Element
  under: Group
  over: Group
}

/** Marks the last move, the picked piece, and the one that a hint is about. */
export class Marks {
  private readonly lastFrom: Image
  private readonly lastTo: Image
  private readonly picked: Image
  private readonly halo: Image
  private readonly pulse: Tween

  /** `under` and `over` lie below and above the pieces. */
  constructor({ engine, art, host, under, over }: MarksOptions) {
    this.lastFrom = markSprite(engine, art, 'box', 1)
    this.lastTo = markSprite(engine, art, 'light', markScale)
    this.picked = markSprite(engine, art, 'light', pickedRingScale)
    under.add(this.lastFrom, this.picked, this.lastTo)
    this.halo = markSprite(engine, art, 'tips', markScale)
    // It grows from its centre.
    this.halo.offset({ x: this.halo.width() / 2, y: this.halo.height() / 2 })
    over.add(this.halo)
    this.pulse = endlessPulse(engine, this.halo, host)
  }

  show({ lastFrom, lastTo, picked, halo }: MarkedCells): void {
    place(this.lastFrom, lastFrom)
    place(this.lastTo, lastTo)
    // The names of the files stand close above the highest row.
    if (lastTo?.y === scene.top) this.lastTo.y(this.lastTo.y() + 2)
    place(this.picked, picked)
    this.showHalo(halo && { x: halo.x + scene.cell / 2, y: halo.y + scene.cell / 2 })
  }

  /** Behind a page that covered it the halo has rested. */
  wake(): void {
    if (this.halo.visible()) this.pulse.play()
  }

  destroy(): void {
    this.pulse.destroy()
  }

  private showHalo(spot: Spot | null): void {
    const { halo } = this
    if (halo.visible() === Boolean(spot) && (!spot || (halo.x() === spot.x && halo.y() === spot.y))) return
    this.pulse.reset()
    halo.visible(spot !== null)
    if (!spot) return
    halo.position(spot)
    this.pulse.play()
  }
}

function markSprite(engine: BoardEngine, { density, pictures }: BoardArt, name: 'box' | 'light' | 'tips', scale: number): Image {
  const [x, y, w, h] = boardAtlases.others[name]
  const crop = { x: x * density, y: y * density, width: w * density, height: h * density }
  return new engine.Image({ image: pictures.others, width: w, height: h, scaleX: scale, scaleY: scale, crop, visible: false })
}

/** Up and down without end, but not behind a page that covers it. */
function endlessPulse(engine: BoardEngine, node: Image, host: Element): Tween {
  const pulse: Tween = new engine.Tween({
    node,
    scaleX: 1.2,
    scaleY: 1.2,
    duration: 1,
    yoyo: true,
    onUpdate: () => {
      if (getComputedStyle(host).visibility === 'hidden') pulse.pause()
    },
  })
  return pulse
}

/** In the middle of its cell. */
function place(mark: Image, corner: Spot | null): void {
  mark.visible(corner !== null)
  if (!corner) return
  const inset = (scene.cell - mark.width() * mark.scaleX()) / 2
  mark.position({ x: corner.x + inset, y: corner.y + inset })
}
