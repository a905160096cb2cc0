import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import path from 'node:path'
import { run } from './run.mjs'

const headless = 'chromium-headless-shell'
const names = [headless, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** The browser of the tests: CHROMIUM, or what stands on PATH. One without windows opens pages in a third of the time. */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(path.delimiter)
  return names.flatMap((name) => folders.map((folder) => path.join(folder, name))).find((file) => existsSync(file)) ?? null
}

function hasChineseFont() {
  const fonts = spawnSync('fc-list', [':lang=zh', 'family'], { encoding: 'utf8' })
  return fonts.error === undefined && fonts.stdout.trim() !== ''
}

const hasPackage = (name) => spawnSync('apt-cache', ['show', name]).status === 0

/** Browser and font: installed where that can be done, else named in one line. */
export async function ensureBrowser() {
  const isQuick = Boolean(process.env.CHROMIUM || findChromium()?.endsWith(headless))
  const canInstall = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')
  // Another browser that stands here will do.
  if (canInstall && !(isQuick && hasChineseFont())) await install(isQuick).catch(() => {})
  const missing = [...(findChromium() ? [] : ['chromium']), ...(hasChineseFont() ? [] : ['fonts-noto-cjk'])]
  if (missing.length > 0) throw new Error(`The browser tests need ${missing.join(' and ')}: install it, or name a browser in CHROMIUM.`)
}

async function install(isQuick) {
  const env = { DEBIAN_FRONTEND: 'noninteractive' }
  await run('apt-get', ['update'], { quiet: true, env })
  const browser = isQuick ? null : [headless, ...(findChromium() ? [] : ['chromium'])].find(hasPackage)
  const packages = [...(browser ? [browser] : []), ...(hasChineseFont() ? [] : ['fonts-noto-cjk', 'fontconfig'])]
  if (packages.length === 0) return
  console.log(`Installing ${packages.join(' and ')} …`)
  await run('apt-get', ['install', '-y', '--no-install-recommends', ...packages], { quiet: true, env })
}
