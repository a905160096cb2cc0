import { boardWidths, scene } from '@/board/geometry'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { windowInfo } from '@/kit/device'
import { idle } from '@/kit/screen/frames'
import { loadBoardParts } from './board-parts'
import { drawAhead, sharpnessOf } from './sharp-art'
import { prepareCanvas } from './spare-canvas'

/** The largest steps come when nobody looks round on the first page any more. */
const settledMs = 1000

/** Everything that the first boards of pages need to appear at once, in slices between other work; all for the usual size before the other. */
export async function warmUpBoards(): Promise<void> {
  for (const width of boardWidths(windowInfo().width)) {
    const { engine, art } = await loadBoardParts(width)
    await drawAhead(art, sharpnessOf(width), idle)
    await pause(systemClock, settledMs)
    await prepareCanvas(engine, { width, height: Math.round((width * scene.height) / scene.width) })
  }
}
