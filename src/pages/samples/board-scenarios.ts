import type { BoardMirror } from '@/board/board-mirror'
import { pause } from '@/core/late'
import { systemClock } from '@/core/clock'
import { startBoardFen } from '@/rules/fen'

const slide = { animate: true, durationMs: 200 }
const wait = (ms: number) => pause(systemClock, ms)

const game = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'i0h0', 'b9c7', 'h0h6', 'c6c5', 'b0c2', 'b7b3', 'e2e6', 'd9e8']

async function play(board: BoardMirror, moves: string[]): Promise<void> {
  for (const move of moves) {
    board.applyMove(move, slide)
    await wait(100)
  }
}

/** What has gone wrong on boards like this one; each begins with the start position outside the editor. */
export const boardScenarios: [name: string, run: (board: BoardMirror) => Promise<void>][] = [
  ['吃子后马上退回', async (board) => {
    board.applyMove('h2h9', slide)
    await wait(100)
    board.setBoard(startBoardFen)
  }],
  ['同一刻两步', async (board) => {
    board.applyMove('h2e2', slide)
    board.applyMove('h9g7', slide)
  }],
  ['连续走子', (board) => play(board, game)],
  ['走子中再吃同一格', async (board) => {
    board.applyMove('b2b9', slide)
    await wait(80)
    board.applyMove('a9b9', slide)
  }],
  ['走子中翻转', async (board) => {
    board.applyMove('b2e2', slide)
    await wait(60)
    board.setBoardViewFlip(true)
    board.applyMove('b9c7', slide)
  }],
  ['回盒后马上摆满', async (board) => {
    board.setEditMode(true)
    board.editAnimateBoardToTray({ x: 0, y: 9 }, 'R')
    await wait(80)
    board.setBoard(startBoardFen)
  }],
  ['编辑中吃马再走另一马', async (board) => {
    board.setEditMode(true)
    board.applyMove('a0b9', { ...slide, captureToTray: true })
    await wait(1000)
    board.applyMove('h9g7', slide)
  }],
  ['盒中取子，随即离开编辑', async (board) => {
    board.setEditMode(true)
    board.setBoard('4k4/9/9/9/9/9/9/9/9/4K4')
    board.editAnimateTrayPlacement('P', { x: 4, y: 6 })
    await wait(50)
    board.setEditMode(false)
  }],
]

export async function prepare(board: BoardMirror): Promise<void> {
  board.setEditMode(false)
  board.setBoardViewFlip(false)
  board.setBoard(startBoardFen)
  board.setInteractionOverlay(null, [], null)
  await wait(50)
}

/** Every piece has landed by then. */
export const settle = () => wait(500)
