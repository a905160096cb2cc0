import { windowInfo } from '@/kit/device'
import { boardColumnWidth } from './board-fit-mixin'

/** The width of the board under a full result, which takes 350 px of the page's height. */
export function settleBoardWidth(): number {
  const height = windowInfo().height || 667
  return Math.round(0.8 * Math.min(boardColumnWidth(0), ((height - 350) / 83) * 72))
}
