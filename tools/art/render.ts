import { spawn, spawnSync } from 'node:child_process'
import { mkdir, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { chromium, type Browser, type Page } from 'playwright-core'
import { findChromium } from '../setup/browser.mjs'
import { defs } from './defs'
import { filesOf, type Picture, type PictureFile } from './picture'

export const staticFolder = path.resolve(import.meta.dirname, '../../public/static')

export async function openBrowser(): Promise<Browser> {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('Drawing needs Chromium: install it, or name it in CHROMIUM.')
  // Without the font the browser would quietly take another one.
  if (!spawnSync('fc-list', ['LXGW WenKai'], { encoding: 'utf8' }).stdout) throw new Error('Drawing needs the font LXGW WenKai (fonts-lxgw-wenkai).')
  return chromium.launch({ executablePath, args: ['--no-sandbox', '--force-color-profile=srgb'] })
}

/** Draws the pictures on several pages at once and writes them below public/static/. */
export async function render(browser: Browser, pictures: Picture[]): Promise<void> {
  const waiting = pictures.flatMap((picture) => filesOf(picture).map((file) => ({ picture, file })))
  const drawers = Array.from({ length: 6 }, async () => {
    const page = await browser.newPage()
    for (let next = waiting.shift(); next; next = waiting.shift()) {
      const target = path.join(staticFolder, next.file.path)
      await mkdir(path.dirname(target), { recursive: true })
      await writeFile(target, await draw(page, next.picture, next.file))
    }
    await page.close()
  })
  await Promise.all(drawers)
}

async function draw(page: Page, picture: Picture, { path: name, width, height }: PictureFile): Promise<Buffer> {
  await page.setViewportSize({ width, height })
  await page.setContent(`<style>body { margin: 0 } svg { display: block } text { font: 700 1px 'LXGW WenKai' }</style>
    <svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${picture.width} ${picture.height}">
    <defs>${defs}</defs>${picture.svg}</svg>`)
  await page.evaluate(placeLettering)
  if (name.endsWith('.jpg')) return page.screenshot({ type: 'jpeg', quality: 82 })
  return reduce(await page.screenshot({ omitBackground: true }), picture.plain ? ['--quality', '70-86', '--nofs'] : ['--quality', '85-95'])
}

/** Runs in the page: moves each lettering so that the middle of its ink lies where the drawing wants it. */
function placeLettering(): void {
  const pen = document.createElement('canvas').getContext('2d')
  if (!pen) throw new Error('no canvas')
  for (const text of document.querySelectorAll<SVGTextElement>('text[data-x]')) {
    const { x = '0', y = '0' } = text.dataset
    const size = Number(text.getAttribute('font-size'))
    const word = text.textContent ?? ''
    pen.font = "700 200px 'LXGW WenKai'"
    const ink = pen.measureText(word)
    // Words stand on one line whatever their letters are; a letter alone is centred by its own ink.
    const rise = word.length > 1 ? 200 * 0.76 : ink.actualBoundingBoxAscent - ink.actualBoundingBoxDescent
    text.setAttribute('x', String(Number(x) - ((ink.actualBoundingBoxRight - ink.actualBoundingBoxLeft) / 2) * (size / 200)))
    text.setAttribute('y', String(Number(y) + (rise / 2) * (size / 200)))
    text.style.fontSize = `${size}px`
  }
}

/** Fewer colours; a picture that would suffer from it stays as it is. */
function reduce(png: Buffer, options: string[]): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const quant = spawn('pngquant', [...options, '--speed', '1', '--strip', '-'], { stdio: ['pipe', 'pipe', 'inherit'] })
    const parts: Buffer[] = []
    quant.stdout.on('data', (part: Buffer) => parts.push(part))
    quant.on('error', reject)
    quant.on('close', (code) => {
      if (code === 0) resolve(Buffer.concat(parts))
      else if (code === 99) resolve(png)
      else reject(new Error(`pngquant ended with ${code}`))
    })
    quant.stdin.end(png)
  })
}
