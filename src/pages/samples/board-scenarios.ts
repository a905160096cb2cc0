/*
 * A set of scripted position changes that put a board view under strain, mostly by changing it
 * again before a piece can have landed. Each scenario writes straight to the view's properties,
 * with short pauses between. `prepare` brings the view back to a known state before a run, and
 * `settle` waits before the result is looked at.
 */
import type { BoardView } from '@/board/board-view'
import { systemClock } from '@/core/clock'
import { pause } from '@/core/late'
import { startBoardFen } from '@/rules/fen'
import { parseMoveCoords } from '@/rules/move-text'
import { formatPosition, parsePosition, positionAfter } from '@/rules/position'

const wait = (ms: number) => pause(systemClock, ms)

const game = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'i0h0', 'b9c7', 'h0h6', 'c6c5', 'b0c2', 'b7b3', 'e2e6', 'd9e8']

/**
 * Works out all given moves first and sets the position once, so two moves reach the view as a
 * single change with just the second marked as the last. At least one move is needed, since
 * `lastMove` is read from the end of the list.
 */
export function play(view: BoardView, ...moves: string[]): void {
  view.position = formatPosition(moves.reduce(positionAfter, parsePosition(view.position)))
  view.lastMove = parseMoveCoords(moves.at(-1))
}

/** What has gone wrong on boards like this one; each begins with the start position outside the editor. */
export const boardScenarios: [name: string, run: (view: BoardView) => Promise<void> | void][] = [
  ['吃子后马上退回', async (view) => {
    play(view, 'h2h9')
    await wait(100)
    view.position = startBoardFen
  }],
  ['同一刻两步', (view) => play(view, 'h2e2', 'h9g7')],
  ['连续走子', async (view) => {
    // Twelve moves, 100 ms apart, so the changes come in quick succession.
    for (const move of game) {
      play(view, move)
      await wait(100)
    }
  }],
  ['走子中再吃同一格', async (view) => {
    play(view, 'b2b9')
    await wait(80)
    // The rook takes back on b9, where the cannon was sent 80 ms before.
    play(view, 'a9b9')
  }],
  ['走子中翻转', async (view) => {
    play(view, 'b2e2')
    await wait(60)
    view.turned = true
    play(view, 'b9c7')
  }],
  ['回盒后马上摆满', async (view) => {
    view.editing = true
    // `replace` changes the first match alone, so one rook leaves the board and is back 80 ms
    // later.
    view.position = startBoardFen.replace('RN', '1N')
    await wait(80)
    view.position = startBoardFen
  }],
  ['编辑中吃马再走另一马', async (view) => {
    view.editing = true
    play(view, 'a0b9')
    await wait(1000)
    play(view, 'h9g7')
  }],
  ['盒中取子，随即离开编辑', async (view) => {
    view.editing = true
    view.position = '4k4/9/9/9/9/9/9/9/9/4K4'
    await wait(50)
    // One P comes onto an otherwise bare board, and 50 ms later the editor is left.
    view.position = '4k4/9/9/9/9/9/4P4/9/9/4K4'
    await wait(50)
    view.editing = false
  }],
]

export async function prepare(view: BoardView): Promise<void> {
  // All that a scenario may have changed is set back, also `turned` and `editing`, so that the
  // next one doesn't inherit it.
  Object.assign(view, { position: startBoardFen, lastMove: null, picked: null, targets: [], turned: false, editing: false })
  await wait(50)
}

/** Every piece has landed by then. */
export const settle = () => wait(500)
