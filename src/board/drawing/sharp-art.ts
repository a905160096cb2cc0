import { scene, type Spot } from '@/board/geometry'
import { pieceFrames, type BoardArt } from './art'
import type { Rectangle } from './atlas-frames'
import { pieceSet } from './pieces'
// oxlint-disable-next-line import/default -- the build makes it
import ScalingWorker from './scaling-worker?worker&inline'

const pieceScale = 0.57
/** A piece overhangs its cell, with its shadow. */
const pieceRoom = 97
/** Both pictures are centred by these sizes, not by their frames'. */
const bodyInset = { x: (scene.cell - 128 * pieceScale) / 2, y: (scene.cell - 132 * pieceScale) / 2 }
const labelInset = { x: (scene.cell - 99 * pieceScale) / 2, y: (scene.cell - 113 * pieceScale) / 2 }

/** What sharp pictures are made of. */
interface Sheets {
  density: BoardArt['density']
  pictures: Record<'board' | 'chess', CanvasImageSource>
}

type SharpPicture = HTMLCanvasElement | ImageBitmap

/** What every frame draws, at the device's own pixels: copying it takes a tenth of the time that scaling takes. */
class SharpArt {
  readonly density: BoardArt['density']
  readonly pixels: number
  private readonly pictures: Sheets['pictures']
  private readonly drawn = new Map<string, SharpPicture>()

  constructor({ density, pictures }: Sheets, pixels: number) {
    this.density = density
    this.pixels = pixels
    this.pictures = pictures
  }

  /** Made of these pictures: the sheets would have to be unpacked. */
  shrink(pixels: number): SharpArt {
    const small = new SharpArt({ density: this.density, pictures: this.pictures }, pixels)
    for (const [name, picture] of this.drawn) {
      const [width, height] = [picture.width / this.pixels, picture.height / this.pixels]
      small.picture(name, width, height, (canvas) => canvas.drawImage(picture, 0, 0, width, height))
    }
    return small
  }

  /** Made aside in this size: memory for a canvas of its size would hold up whoever taps. */
  takeGround(board: ImageBitmap): void {
    if (this.drawn.has('')) board.close()
    else this.drawn.set('', board)
  }

  get ground(): SharpPicture {
    return this.picture('', scene.width, scene.height, (canvas) => canvas.drawImage(this.pictures.board, 0, 0, scene.width, scene.height))
  }

  /** It begins at the corner of its cell. */
  piece(letter: string): SharpPicture {
    return this.picture(letter, pieceRoom, pieceRoom, (canvas) => {
      const [body, label] = pieceFrames(letter)
      const put = (frame: Rectangle, inset: Spot) => {
        const [x, y, w, h] = frame.map((length) => length * this.density)
        canvas.drawImage(this.pictures.chess, x, y, w, h, inset.x, inset.y, frame[2] * pieceScale, frame[3] * pieceScale)
      }
      put(body, bodyInset)
      put(label, labelInset)
    })
  }

  get isWhole(): boolean {
    return this.drawn.size === 1 + new Set(pieceSet).size
  }

  /** A phone may throw canvases away in the background. */
  get isLost(): boolean {
    const canvas = [...this.drawn.values()].find((picture) => picture instanceof HTMLCanvasElement)
    // Its middle is opaque.
    return canvas?.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data[3] === 0
  }

  private picture(name: string, width: number, height: number, draw: (canvas: CanvasRenderingContext2D) => void): SharpPicture {
    const known = this.drawn.get(name)
    if (known) return known
    const picture = document.createElement('canvas')
    picture.dataset.letter = name
    picture.width = Math.ceil(width * this.pixels - 0.01)
    picture.height = Math.ceil(height * this.pixels - 0.01)
    const canvas = picture.getContext('2d', { willReadFrequently: true })
    if (!canvas) throw new Error('no canvas')
    canvas.imageSmoothingQuality = 'high'
    canvas.scale(this.pixels, this.pixels)
    draw(canvas)
    // Browsers put drawing off until a canvas is shown; the first frame of the board is a bad moment for it.
    canvas.getImageData(0, 0, 1, 1)
    this.drawn.set(name, picture)
    return picture
  }
}

/** Newest first: pages have boards of two sizes, and small pictures of positions. */
let kept: SharpArt[] = []
/** In memory of the largest. */
const mostKept = 2.5
/** Only what is much smaller stays sharp when it is made of other pictures. */
const muchSmaller = 1.5

/** For a board with so many device pixels to one unit of the scene; boards of one size share their pictures. */
export function sharpArt(art: Sheets, pixels: number): SharpArt {
  const alike = kept.filter((each) => each.density === art.density)
  const known = alike.find((each) => each.pixels === pixels && !each.isLost)
  const larger = known ? undefined : alike.find((each) => each.pixels > muchSmaller * pixels && each.isWhole && !each.isLost)
  const sharp = known ?? larger?.shrink(pixels) ?? new SharpArt(art, pixels)
  const others = kept.filter((each) => each !== sharp && each.pixels !== pixels)
  let room = mostKept * Math.max(...[sharp, ...others].map(memoryOf))
  kept = [sharp, ...others].filter((each) => (room -= memoryOf(each)) >= 0)
  return sharp
}

const memoryOf = ({ pixels }: SharpArt): number => pixels ** 2

/** Device pixels to one unit of the scene, on a board of this width. */
export function sharpnessOf(width: number): number {
  return (width / scene.width) * window.devicePixelRatio
}

/** Whether a board of this width can be drawn without making its pictures first. */
export function isSharpArtMade(width: number): boolean {
  return kept.some((each) => each.pixels === sharpnessOf(width) && each.isWhole)
}

/** An image element would be unpacked where it is drawn, on the thread that hears the user. */
async function unpackAside({ src }: HTMLImageElement): Promise<ImageBitmap> {
  const reply = await fetch(src)
  return createImageBitmap(await reply.blob())
}

export interface Scaling {
  address: string
  size: ImageBitmapOptions
}

async function scaleAside({ src }: HTMLImageElement, size: ImageBitmapOptions): Promise<ImageBitmap> {
  const worker = new ScalingWorker()
  const picture = await new Promise<ImageBitmap | null>((resolve) => {
    worker.addEventListener('message', ({ data }: MessageEvent<ImageBitmap | null>) => resolve(data))
    worker.addEventListener('error', () => resolve(null))
    worker.postMessage({ address: src, size } satisfies Scaling)
  })
  worker.terminate()
  if (!picture) throw new Error(`not scaled: ${src}`)
  return picture
}

/** The pictures one by one: `rest` comes before each. */
export async function drawAhead({ density, pictures: { board, chess } }: BoardArt, pixels: number, rest: () => Promise<void>): Promise<void> {
  // The largest of them all.
  const size = { resizeWidth: Math.round(scene.width * pixels), resizeHeight: Math.round(scene.height * pixels), resizeQuality: 'high' } as const
  const sheets = { board: await scaleAside(board, size), chess: await unpackAside(chess) }
  const sharp = sharpArt({ density, pictures: sheets }, pixels)
  sharp.takeGround(sheets.board)
  for (const letter of new Set(pieceSet)) {
    await rest()
    sharp.piece(letter)
  }
  // There is nothing left to be made of it.
  sheets.chess.close()
}
