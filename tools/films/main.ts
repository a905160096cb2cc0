/*
 * Makes one media file per video or audio section: scenes become a raw sound track and, for a
 * film, a series of screenshots, and ffmpeg joins them. One browser page serves all films; it is
 * loaded once with the board's art, and then only its board and side are replaced. Sections are
 * made one after another because they share that page.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { chromium } from 'playwright-core'
import { courses } from '../../service/lessons/courses/courses'
import type { SectionSource } from '../../service/lessons/courses/source'
import { findChromium } from '../setup/browser.mjs'
import { filmPage, frameAt, frameSize, type Frame } from './frame'
import { scenesOf, type Scene } from './scene'
import { slideSeconds, soundOf, soundRate } from './sound'

// npm run films [-- numbers of sections]: draws the films of the courses and makes their sounds.

const folder = path.resolve(import.meta.dirname, '../../service/lessons/films')
const framesASecond = 12
/** A picture stays until the next one: a still second costs nothing, and a jump has little to decode. */
const packing = [
  '-c:v', 'libx264', '-preset', 'veryslow', '-tune', 'animation', '-crf', '38', '-pix_fmt', 'yuv420p', '-fps_mode', 'vfr',
  '-force_key_frames', `expr:gte(t,n_forced*10)`, '-g', '1000', '-sc_threshold', '0',
]
/**
 * Without numbers everything is made. A word that is no number becomes NaN, which equals no
 * section's number.
 */
const wanted = process.argv.slice(2).map(Number)

const sections = courses.flatMap(({ chapters }) => chapters.flatMap((chapter) => chapter.sections))
const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: ['--force-color-profile=srgb'] })
/**
 * The 640 by 360 page is captured at 1.5 times its size, as 960 by 540 pixels.
 */
const page = await browser.newPage({ viewport: frameSize, deviceScaleFactor: 1.5 })
await page.setContent(filmPage)
mkdirSync(folder, { recursive: true })
for (const section of sections) {
  if (wanted.length > 0 && !wanted.includes(section.id)) continue
  if (section.kind === 'video' || section.kind === 'audio') await make(section)
}
await browser.close()

async function make(section: SectionSource): Promise<void> {
  // Rounds to whole frames, so that sound and pictures last equally long: 3.37 s becomes 40
  // frames, or 3.33 s.
  const scenes = scenesOf(section).map((scene) => ({ ...scene, seconds: Math.round(scene.seconds * framesASecond) / framesASecond }))
  const isFilm = section.kind === 'video'
  const work = mkdtempSync(path.join(tmpdir(), 'film-'))
  const sound = path.join(work, 'sound.f32')
  const file = path.join(folder, `${section.id}.${isFilm ? 'mp4' : 'm4a'}`)
  writeFileSync(sound, new Uint8Array(soundOf(scenes, !isFilm).buffer))
  // Raw samples have no header, so format, rate and channel are given before their input. The
  // picture list holds absolute paths, which concat accepts only with -safe 0.
  execFileSync('ffmpeg', [
    '-v', 'error', '-y', ...(isFilm ? ['-f', 'concat', '-safe', '0', '-i', await drawFrames(work, scenes)] : []),
    '-f', 'f32le', '-ar', `${soundRate}`, '-ac', '1', '-i', sound, ...(isFilm ? packing : []),
    '-c:a', 'aac', '-b:a', '24k', '-movflags', '+faststart', '-map_metadata', '-1', '-fflags', '+bitexact', file,
  ])
  rmSync(work, { recursive: true })
  const seconds = scenes.reduce((sum, scene) => sum + scene.seconds, 0)
  console.log(`${section.id} ${section.title}: ${Math.round(seconds)} s, ${Math.round(statSync(file).size / 1024)} KB`)
}

/** Draws a picture whenever something changes; answers the list of them and of how long each stays. */
async function drawFrames(work: string, scenes: readonly Scene[]): Promise<string> {
  const shown: { file: string; frames: number }[] = []
  let before = ''
  let passed = 0
  for (const scene of scenes) {
    // index restarts with each scene and drives the slide; passed runs on through the film and
    // keeps file names unique.
    for (let index = 0; index < scene.seconds * framesASecond; index++, passed++) {
      // Were a slide 6 frames long, the first would show 1/6 of the way and the sixth exactly 1,
      // where frameAt draws the piece at rest.
      const slid = scene.move ? Math.min(1, (index + 1) / (slideSeconds * framesASecond)) : 1
      const frame = frameAt(scene, slid)
      const last = shown.at(-1)
      // Comparing markup spares a screenshot: an unchanged frame only lengthens the picture before
      // it.
      if (last && frame.board + frame.side === before) {
        last.frames++
        continue
      }
      before = frame.board + frame.side
      const file = path.join(work, `${passed}.png`)
      await page.evaluate(showFrame, frame)
      await page.screenshot({ path: file })
      shown.push({ file, frames: 1 })
    }
  }
  const list = path.join(work, 'frames.txt')
  // The last one is named again: the list knows no end.
  const lines = shown.map(({ file, frames }) => `file '${file}'\nduration ${frames / framesASecond}`)
  writeFileSync(list, [...lines, `file '${shown.at(-1)?.file}'`].join('\n'))
  return list
}

/** Runs in the page. */
function showFrame(frame: Frame): void {
  // The keys of a Frame are the ids of the page's elements. Playwright sends this function as
  // text, so it can use nothing from outside itself.
  for (const [id, html] of Object.entries(frame)) {
    const element = document.getElementById(id)
    if (element) element.innerHTML = html
  }
}
