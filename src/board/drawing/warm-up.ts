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

/** Everything that the first boards of pages need to appear at once, in slices between other work. */
export async function warmUpBoards(): Promise<void> {
  const widths = boardWidths(windowInfo().width)
  const parts = await Promise.all(widths.map(loadBoardParts))
  for (const [index, { art }] of parts.entries()) await drawAhead(art, sharpnessOf(widths[index]), idle)
  await pause(systemClock, settledMs)
  for (const [index, { engine }] of parts.entries()) {
    const width = widths[index]
    await prepareCanvas(engine, { width, height: Math.round((width * scene.height) / scene.width) })
  }
}
