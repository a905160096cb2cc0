/*
 * Draws a sheet of letters in a browser page and saves it as a PNG. Each piece has a column; the
 * first row holds the labels cut from the atlas, each further row the same letters in another
 * font. Everything ends up white on black, so only the shapes differ.
 */
import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { letterSize, otherFonts, otherPieces } from '../../service/ocr/letter-sheet'
import { sheets } from '../art/chess-velk'
import { openBrowser, staticFolder } from '../art/render'

// npm run letters: what the service compares the pieces of photos with. Draw the pictures first.

const file = path.resolve(import.meta.dirname, '../../service/ocr/letters.png')
const art = await readFile(path.join(staticFolder, 'chess-velk/atlas/chess@2x.png'), 'base64')
/** In the atlas's units: the middle of a label in its frame, and how far the inside of its ring is from there. */
const label = { x: 47.5, y: 47.5, inside: 41 }

/**
 * Opened after the atlas is read, so a missing picture leaves no browser running.
 */
const browser = await openBrowser()
try {
  const page = await browser.newPage()
  await page.setContent(`<canvas width="${letterSize * otherPieces.length}" height="${letterSize * (1 + otherFonts.length)}"></canvas>`)
  const address = await page.evaluate(draw, {
    art: `data:image/png;base64,${art}`,
    own: sheets.chess.slice(1).map(({ x, y }) => ({ x: x + label.x - label.inside, y: y + label.y - label.inside, side: 2 * label.inside })),
    letters: otherPieces.map(([letter]) => letter), fonts: otherFonts, size: letterSize,
  })
  // Cuts off the head of the data address up to the comma; the rest is the file.
  await writeFile(file, Buffer.from(address.slice(address.indexOf(',') + 1), 'base64'))
} finally {
  await browser.close()
}

/**
 * Crosses into the page as plain data: `draw` can use nothing else from this module.
 */
interface Drawing {
  art: string
  own: { x: number; y: number; side: number }[]
  letters: string[]
  fonts: string[]
  size: number
}

/** Runs in the page: white ink on black. */
async function draw({ art, own, letters, fonts, size }: Drawing): Promise<string> {
  const canvas = document.querySelector('canvas')
  const pen = canvas?.getContext('2d')
  if (!canvas || !pen) throw new Error('no canvas')
  const atlas = new Image()
  atlas.src = art
  // An image that is not decoded yet would draw nothing.
  await atlas.decode()
  pen.imageSmoothingQuality = 'high'
  // The atlas has two pixels to a unit: a side of 82 units is 164 pixels.
  own.forEach(({ x, y, side }, index) => pen.drawImage(atlas, 2 * x, 2 * y, 2 * side, 2 * side, index * size, 0, size, size))
  // Turns whatever ink there is white and keeps its outline. This mode also clears all outside the
  // filled area, so the fonts must come later.
  pen.globalCompositeOperation = 'source-in'
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, size)
  pen.globalCompositeOperation = 'source-over'
  fonts.forEach((font, row) =>
    letters.forEach((letter, column) => {
      pen.font = `700 ${size * 0.9}px '${font}'`
      const ink = pen.measureText(letter)
      // Centres the ink, not the advance width. With 70 above the baseline and 10 below, the
      // baseline goes (70 - 10) / 2 = 30 under the middle of the cell.
      const x = (column + 0.5) * size - (ink.actualBoundingBoxRight - ink.actualBoundingBoxLeft) / 2
      const y = (row + 1.5) * size + (ink.actualBoundingBoxAscent - ink.actualBoundingBoxDescent) / 2
      pen.fillText(letter, x, y)
    }),
  )
  // Puts the black behind the finished ink.
  pen.globalCompositeOperation = 'destination-over'
  pen.fillStyle = '#000'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/png')
}
