/*
 * Lays finished pictures out in a web page, one page for each folder, and photographs it. Each
 * cell reads its files from the static folder and carries them inside the page, so they must have
 * been written before. Only the single size is shown, not the double one.
 */
import { mkdir, readFile } from 'node:fs/promises'
import path from 'node:path'
import type { Browser } from 'playwright-core'
import { palette } from './palette'
import type { Ground, Picture } from './picture'
import { staticFolder } from './render'

export const sheetFolder = path.resolve(import.meta.dirname, '../../.cache/sheets')

const grounds: Record<Ground, string> = { wood: palette.wood, paper: palette.woodPaper, card: '#FFFFFF', page: '#F2F3F5', video: '#1A1A1A' }

/**
 * The page is filled from a string and has no folder to load from, so the bytes travel in the
 * address itself. A file that is not there makes the whole run fail; that goes for a blank under a
 * lettering too, even if it was not among the pictures chosen.
 */
async function address(file: string): Promise<string> {
  const type = file.endsWith('.jpg') ? 'jpeg' : 'png'
  return `data:image/${type};base64,${(await readFile(path.join(staticFolder, file))).toString('base64')}`
}

async function cell({ path: file, width, height, density, ground, under }: Picture): Promise<string> {
  // CSS paints the first background on top, so the order is turned round to lay the lettering over
  // its blank.
  const images = [...(under ? [await address(under)] : []), await address(file)].map((url) => `url(${url})`).reverse()
  // A picture 144 px wide with density 3 is shown 48 px wide, then at its full 144.
  const at = (scale: number, more = '') =>
    `<i style="width:${width * scale}px;height:${height * scale}px;background:${images.join(',')};background-size:100% 100%;${more}"></i>`
  return `<figure style="background:${grounds[ground]}">
    <div>${at(1 / density)}${at(1 / density, 'filter:grayscale(1)')}</div>${at(1)}
    <figcaption>${path.basename(file)}</figcaption></figure>`
}

/** One picture for each folder: everything in it on its real ground, as large as on the phone (in grey too) and enlarged. */
export async function writeSheets(browser: Browser, pictures: Picture[]): Promise<void> {
  await mkdir(sheetFolder, { recursive: true })
  const page = await browser.newPage({ viewport: { width: 1500, height: 800 } })
  for (const folder of new Set(pictures.map((picture) => path.dirname(picture.path)))) {
    // Holds only the pictures passed in: a run for a single file replaces the folder's sheet with
    // one cell.
    const cells = await Promise.all(pictures.filter((picture) => path.dirname(picture.path) === folder).map(cell))
    await page.setContent(`<style>
      body { display: flex; flex-wrap: wrap; gap: 6px; margin: 6px; align-items: flex-start; background: #fff }
      figure { margin: 0; padding: 8px; font: 11px sans-serif } figcaption { color: #fff; mix-blend-mode: difference }
      div { display: flex; gap: 8px; margin-bottom: 8px } i { display: block; flex: none }
    </style>${cells.join('')}`)
    // Slashes would make subfolders, so practice/benefits becomes practice-benefits.png; pictures
    // without a folder go to static.png.
    await page.screenshot({ path: path.join(sheetFolder, `${folder === '.' ? 'static' : folder.replaceAll('/', '-')}.png`), fullPage: true })
  }
  await page.close()
}
