/*
 * Draws the pictures whose paths start with one of the given names, or all of them when no name is
 * given. With --sheet the written files are then read back for the contact sheets, so drawing
 * comes first.
 */
import path from 'node:path'
import { writeBoardScene } from './board-scene'
import { pictures } from './pictures'
import { openBrowser, render } from './render'
import { sheetFolder, writeSheets } from './sheet'

// npm run art -- [--sheet] [folder or file …]
const names = process.argv.slice(2).filter((name) => name !== '--sheet')
const chosen = pictures.filter((picture) => names.length === 0 || names.some((name) => picture.path.startsWith(name)))

const browser = await openBrowser()
try {
  await render(browser, chosen)
  console.log(`${chosen.length} pictures drawn`)
  if (process.argv.includes('--sheet')) {
    await writeSheets(browser, chosen)
    await writeBoardScene(browser, path.join(sheetFolder, 'board.png'))
    console.log(`contact sheets in ${sheetFolder}`)
  }
} finally {
  // Runs after a failure too, so that Chromium does not outlive the script.
  await browser.close()
}
