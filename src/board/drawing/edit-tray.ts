/*
 * Shows faint pictures in a group on the board while the tray is on, and draws the number badge
 * next to a tray place. The first `show` that turns the tray on adds one image per tray letter at
 * once, and the pictures arrive later. Images are found again by their index in `trayLetters`, so
 * the group must hold nothing else before them and keep that order. Pictures and badges share one
 * position helper and so stay together when the board is flipped.
 */
import type { Group } from 'konva/lib/Group'
import { trayLetters, traySpot } from '@/board/geometry'
import { loadPicture, type BoardArt } from './art'
import type { BoardEngine } from './sprites'

const placeholders: Record<string, string> = {
  R: 'red_che', N: 'red_ma', C: 'red_pao', B: 'red_xiang', A: 'red_shi', P: 'red_bing',
  r: 'black_che', n: 'black_ma', c: 'black_pao', b: 'black_xiang', a: 'black_shi', p: 'black_zu',
}

const placeholderSize = 128 * 0.6

/** Pale pictures of the kinds that can lie beside the board, under the pieces that do; fetched when first needed. */
export class EditTray {
  private readonly engine: BoardEngine
  private readonly art: BoardArt
  private readonly group: Group
  private filled = false

  constructor(engine: BoardEngine, art: BoardArt, group: Group) {
    this.engine = engine
    this.art = art
    this.group = group
  }

  show(on: boolean, flipped: boolean): void {
    this.group.visible(on)
    // Must come before the positioning below, which skips children that don't exist yet.
    if (on && !this.filled) this.fill()
    for (const [index, letter] of trayLetters.entries()) this.group.children[index]?.position(placeholderSpot(letter, flipped))
  }

  /** A picture that fails to load leaves its place bare. */
  private fill(): void {
    // Set before any picture has loaded, so a second `show` can't add the images twice; a failed
    // picture isn't asked for again.
    this.filled = true
    for (const letter of trayLetters) {
      const image = new this.engine.Image({ image: undefined, width: placeholderSize, height: placeholderSize })
      this.group.add(image)
      loadPicture(`edit-placeholders/${placeholders[letter]}`, this.art.density).then(
        (picture) => image.image(picture),
        (error: unknown) => console.warn('[board-engine]', error),
      )
    }
  }
}

function placeholderSpot(letter: string, flipped: boolean) {
  const { x, y } = traySpot(letter, flipped) ?? { x: 0, y: 0 }
  return { x: x + 0.6, y: y + 0.6 }
}

/** How many pieces of a kind lie there. */
export function drawTrayCount(canvas: CanvasRenderingContext2D, letter: string, count: number, flipped: boolean): void {
  const spot = placeholderSpot(letter, flipped)
  canvas.font = 'bold 22px -apple-system, "Noto Sans CJK SC", sans-serif'
  canvas.textAlign = 'left'
  canvas.textBaseline = 'middle'
  // Measured after the font is set, as the width depends on it. The 10 extra units leave 5 on each
  // side: the box starts at -8, the text at -3.
  const width = canvas.measureText(String(count)).width + 10
  canvas.fillStyle = '#d32f2f'
  canvas.beginPath()
  canvas.roundRect(spot.x + placeholderSize - 8, spot.y - 4, width, 26, 6)
  canvas.fill()
  canvas.fillStyle = '#ffffff'
  canvas.fillText(String(count), spot.x + placeholderSize - 3, spot.y + 10)
}
