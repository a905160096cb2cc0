/*
 * Builds a page of three boards from the finished double-size PNG files and saves a screenshot of
 * it. The files must therefore be written before this runs. They are loaded once into shared
 * definitions, and every board refers to them by the ids that are the keys of the image table. The
 * caller owns the browser; only the page is opened and closed here.
 */
import { readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import type { Browser } from 'playwright-core'
import { staticFolder } from './render'

/**
 * The place of a letter here is its place among the labels on the sheet, counted from 0.
 */
const codes = 'rncbapkRNCBAPK'
/**
 * Rows from the top, parted by slashes; a digit stands for that many empty points.
 */
const position = '1nbakab1r/r8/1c4nc1/p1p1p3p/6p2/2P6/P3P1P1P/1C2C1N2/9/RNBAKAB1R'

/**
 * File name, width and height in board units; the files themselves have twice as many pixels each
 * way.
 */
const images = {
  board: ['board', 720, 830],
  border1: ['border1', 642, 19],
  border2: ['border2', 642, 19],
  chess: ['atlas/chess', 202, 854],
  others: ['atlas/others', 1114, 100],
  dot: ['slim/dot', 14, 14],
} as const

type Rectangle = readonly [x: number, y: number, width: number, height: number]

/**
 * The inner svg works as a window: its viewBox picks one frame of the sheet, and what lies beyond
 * is clipped.
 */
function part(sheet: keyof typeof images, [x, y, width, height]: Rectangle, left: number, top: number, scale: number): string {
  return `<svg x="${left}" y="${top}" width="${width * scale}" height="${height * scale}" viewBox="${x} ${y} ${width} ${height}"><use href="#${sheet}"/></svg>`
}

/** A game in progress, put together with the offsets that the app's board uses. */
function game(): string {
  // The upper left of a square of 78 around the point, whose middle is 39 further right and down.
  const cell = (file: number, row: number) => ({ x: 9 + 78 * file, y: 20 + 78 * row })
  const pieces = position.split('/').flatMap((row, y) =>
    [...row.replace(/\d/g, (count) => ' '.repeat(Number(count)))].map((letter, x) => {
      // Digits have become blanks, which are not among the codes and give -1. For R the code is 7,
      // so its label is cut out at 1 + 101 = 102 and 169 + 98 * 3 = 463.
      const code = codes.indexOf(letter)
      // The body goes first, the label over it. Their offsets make the middles meet: 2.52 + 62 *
      // 0.57 and 10.785 + 47.5 * 0.57 are both 37.86.
      const { x: left, y: top } = cell(x, y)
      if (code < 0) return ''
      return part('chess', [1, 1, 162, 166], left + 2.52, top + 1.38, 0.57)
        + part('chess', [1 + 101 * (code % 2), 169 + 98 * Math.floor(code / 2), 99, 96], left + 10.785, top + 6.795, 0.57)
    }),
  )
  const dots = [[4, 5], [5, 5], [6, 5], [4, 3], [7, 5], [5, 9]].map(([x = 0, y = 0]) => `<use href="#dot" x="${cell(x, y).x + 32}" y="${cell(x, y).y + 32}"/>`)
  // What comes later lies on top: the box and the light go under the pieces, the dots and the tips
  // over them.
  return `<use href="#board"/><use href="#border1" x="39" y="8"/><use href="#border2" x="39" y="794"/>
    ${part('others', [0, 0, 32, 32], cell(7, 9).x + 24, cell(7, 9).y + 24, 1)}
    ${part('others', [946, 0, 78, 78], cell(6, 7).x - 1.95, cell(6, 7).y - 1.95, 1.05)}
    ${pieces.join('')}${dots.join('')}
    ${part('others', [1024, 0, 90, 90], cell(1, 7).x - 8.25, cell(1, 7).y - 8.25, 1.05)}`
}

/** Whole boards, as wide as on a phone (in grey too) and on a tablet: what the art is judged by. */
export async function writeBoardScene(browser: Browser, target: string): Promise<void> {
  const load = async ([id, [name, width, height]]: [string, readonly [string, number, number]]) => {
    const file = await readFile(path.join(staticFolder, 'chess-velk', `${name}@2x.png`), 'base64')
    return `<image id="${id}" width="${width}" height="${height}" href="data:image/png;base64,${file}"/>`
  }
  const art = await Promise.all(Object.entries(images).map(load))
  const board = (width: number, more = '') => `<svg width="${width}" viewBox="0 0 720 830" style="flex:none;${more}">${game()}</svg>`
  // Just wide enough: boards of 359, 768 and 359, two gaps of 12 and two margins of 8 make 1526.
  const page = await browser.newPage({ viewport: { width: 1526, height: 900 }, deviceScaleFactor: 2 })
  await page.setContent(`<body style="margin:8px;background:#996633;display:flex;gap:12px;align-items:flex-start">
    <svg width="0" height="0" style="position:absolute"><defs>${art.join('')}</defs></svg>
    ${board(359)}${board(768)}${board(359, 'filter:grayscale(1)')}</body>`)
  // The wide board is about 885 high and with its margins passes the 900 of the window, so the
  // full page is taken.
  await writeFile(target, await page.screenshot({ fullPage: true }))
  await page.close()
}
