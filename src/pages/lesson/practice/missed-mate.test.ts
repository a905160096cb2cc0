/*
 * Drives useMissedMate with a hand-made controller and fake timers: the test plays the moves by
 * calling the captured handlers and looks whether a modal is open.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { AiGameEvents, AiGameState } from '@/services/ai/ai-game'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { useMissedMate } from './missed-mate'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('says once in a game that the mate has not come in time, and begins it again', async () => {
  let change = (_state: AiGameState) => {}
  let reset = (_event: AiGameEvents['boardReset']) => {}
  // As in a real game, starting again resets the board, which allows the question once more.
  const restart = vi.fn(() => reset({ reason: 'start' }))
  const ctrl = { restart, onStateChange: (handler: typeof change) => ((change = handler), () => {}), onBoardReset: (handler: typeof reset) => ((reset = handler), () => {}) }
  const scope = effectScope()
  scope.run(() => useMissedMate({ ctrl }, { title: '黑先，两步杀：黑马也会用角' }))
  const play = async (plies: number, gameOver: object | null = null) => {
    // The title wants two moves, and the user's second is the third ply. One or two plies are too
    // early, and a third that ends the game is no miss.
    change({ phase: gameOver ? 'over' : 'playing', moves: Array(plies).fill('h2e2'), gameOver } as unknown as AiGameState)
    // Longer than the 800 ms that the question waits for.
    await vi.advanceTimersByTimeAsync(1000)
    return modalState.show
  }

  expect([await play(1), await play(2), await play(3, {})]).toEqual([false, false, false])
  expect(await play(3)).toBe(true)
  resolveModal(false)
  expect(await play(5)).toBe(false)
  reset({ reason: 'start' })
  expect(await play(3)).toBe(true)
  resolveModal(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(restart).toHaveBeenCalledOnce()
  scope.stop()
})
