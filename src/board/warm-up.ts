import { prepareBoard } from './load-board'
import { boardColumnWidth } from './board-fit-mixin'

/** For the first board of most pages. */
export async function warmUpBoards(): Promise<void> {
  await prepareBoard(boardColumnWidth(16))
}
