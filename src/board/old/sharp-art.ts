import { pieceFrames, type BoardArt } from '../art'
import type { Rectangle } from '../atlas-frames'
import { scene, type Spot } from './geometry'
import { pieceSet } from './pieces'

/** What every frame draws, at the device's own pixels: copying it takes a tenth of the time that scaling takes. */
interface SharpArt {
  ground: HTMLCanvasElement
  /** By letter; each begins at the corner of its cell. */
  pieces: ReadonlyMap<string, HTMLCanvasElement>
}

const pieceScale = 0.57
/** A piece overhangs its cell, with its shadow. */
const pieceRoom = 97
/** Both pictures are centred by these sizes, not by their frames'. */
const bodyInset = { x: (scene.cell - 128 * pieceScale) / 2, y: (scene.cell - 132 * pieceScale) / 2 }
const labelInset = { x: (scene.cell - 99 * pieceScale) / 2, y: (scene.cell - 113 * pieceScale) / 2 }

let latest: { density: number; pixels: number; sharp: SharpArt } | null = null

/** For a board with so many device pixels to one unit of the scene; boards of one size share their pictures. */
export function sharpArt(art: BoardArt, pixels: number): SharpArt {
  if (latest?.pixels !== pixels || latest.density !== art.density || isLost(latest.sharp.ground)) {
    latest = { density: art.density, pixels, sharp: drawSharp(art, pixels) }
  }
  return latest.sharp
}

/** A phone may throw canvases away in the background. */
function isLost(ground: HTMLCanvasElement): boolean {
  return ground.getContext('2d')?.getImageData(1, 1, 1, 1).data[3] === 0
}

function drawSharp({ density, pictures }: BoardArt, pixels: number): SharpArt {
  const ground = drawn(scene.width, scene.height, pixels, (canvas) => canvas.drawImage(pictures.board, 0, 0, scene.width, scene.height))
  const pieces = new Map([...new Set(pieceSet)].map((letter) => {
    const piece = drawn(pieceRoom, pieceRoom, pixels, (canvas) => {
      const [body, label] = pieceFrames(letter)
      const put = ([x, y, w, h]: Rectangle, inset: Spot) =>
        canvas.drawImage(pictures.chess, x * density, y * density, w * density, h * density, inset.x, inset.y, w * pieceScale, h * pieceScale)
      put(body, bodyInset)
      put(label, labelInset)
    })
    piece.dataset.letter = letter
    return [letter, piece]
  }))
  return { ground, pieces }
}

function drawn(width: number, height: number, pixels: number, draw: (canvas: CanvasRenderingContext2D) => void): HTMLCanvasElement {
  const picture = document.createElement('canvas')
  picture.width = Math.ceil(width * pixels - 0.01)
  picture.height = Math.ceil(height * pixels - 0.01)
  const canvas = picture.getContext('2d', { willReadFrequently: true })
  if (!canvas) throw new Error('no canvas')
  canvas.imageSmoothingQuality = 'high'
  canvas.scale(pixels, pixels)
  draw(canvas)
  // Browsers put drawing off until a canvas is shown; the first frame of the board is a bad moment for it.
  canvas.getImageData(0, 0, 1, 1)
  return picture
}
