import { boardWidths, scene } from '@/board/geometry'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { windowInfo } from '@/kit/device'
import { idle } from '@/kit/screen/frames'
import { loadBoardParts } from './board-parts'
import { drawAhead, sharpnessOf } from './sharp-art'
import { prepareCanvas } from './spare-canvas'

/** The largest step comes when nobody looks round on the first page any more. */
const settledMs = 1000

/** Everything that the first boards of pages need to appear at once, in slices between other work. */
export async function warmUpBoards(): Promise<void> {
  const widths = boardWidths(windowInfo().width)
  for (const width of widths) await drawAhead((await loadBoardParts(width)).art, sharpnessOf(width), idle)
  await pause(systemClock, settledMs)
  for (const width of widths) {
    const { engine } = await loadBoardParts(width)
    await prepareCanvas(engine, { width, height: Math.round((width * scene.height) / scene.width) })
  }
}
