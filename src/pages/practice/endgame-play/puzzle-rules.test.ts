/*
 * Plays through the puzzle rules with a small reactive game whose controller merely collects the
 * handlers it is given. The helpers move and undo replace the state and then call those handlers,
 * and the test reads the outcome from the rules and from the calls to scheduleSettle.
 */
import { expect, it, vi } from 'vitest'
import { shallowReactive } from 'vue'
import type { AiGame } from '@/components/play/ai-game'
import { parsePosition, startPosition } from '@/rules/position'
import type { AiGameState } from '@/services/ai/ai-game'
import { usePuzzleRules } from './puzzle-rules'

const quiet = '4k4/9/9/9/9/9/9/9/9/R2K5'
/**
 * The rook shares the top rank with the black king and nothing stands between them; in the other
 * position it is on the bottom rank and gives no check.
 */
const check = 'R3k4/9/9/9/9/9/9/9/9/3K5'

function start(depth: number) {
  const handlers: ((state: AiGameState) => void)[] = []
  const resets: Parameters<AiGame['ctrl']['onBoardReset']>[0][] = []
  const state: AiGameState = {
    phase: 'playing', userSide: 'red', levelName: 'Orvalo', position: startPosition, lastMove: null, moves: [], movesIndex: 0,
    thinking: false, thinkingSlow: false, netStalled: false, undoLeft: 9, gameOver: null,
  }
  // Only the top level is reactive, so a change must replace state as a whole.
  const game = shallowReactive({
    state,
    ctrl: {
      onStateChange: (handler: (state: AiGameState) => void) => (handlers.push(handler), () => {}),
      onBoardReset: (handler: (typeof resets)[number]) => (resets.push(handler), () => {}),
    },
  })
  const scheduleSettle = vi.fn()
  const rules = usePuzzleRules(game, { level: () => [`${quiet} w`, depth, 1], me: { nickname: '我', rankText: '' }, clearHint() {}, scheduleSettle })
  return {
    rules, scheduleSettle,
    move(position: string) {
      const moves = [...game.state.moves, 'a0a9']
      // After an odd number of moves black is to play, so the user's moves are the 1st, 3rd and
      // 5th.
      game.state = { ...game.state, position: parsePosition(`${position} ${moves.length % 2 ? 'b' : 'w'}`), moves, movesIndex: moves.length }
      for (const handler of handlers) handler(game.state)
    },
    undo() {
      game.state = { ...game.state, moves: [], movesIndex: 0 }
      for (const reset of resets) reset({ reason: 'undo' })
    },
  }
}

it('ends the try with the first quiet move, until it is taken back', () => {
  const { rules, scheduleSettle, move, undo } = start(3)
  expect(rules.titleSuffix).toBe('3步连将杀 · 剩 3 着')
  move(quiet)
  expect([rules.sealed, scheduleSettle.mock.calls.length]).toEqual([true, 0])
  // This is black's answer: the quiet move seals the try at once, but the settlement waits for the
  // reply.
  move(quiet)
  expect(scheduleSettle.mock.calls[0]![0].subline).toBe('残局闯关·3步连将杀，共1回合，第1着未将军')
  undo()
  expect(rules.sealed).toBe(false)
  // Four plies hold two moves of the user, which leaves 3 - 2 = 1. The single settlement counted
  // is still the one from the first try.
  for (let ply = 0; ply < 4; ply++) move(check)
  expect([rules.sealed, rules.titleSuffix, scheduleSettle.mock.calls.length]).toEqual([false, '3步连将杀 · 剩 1 着', 1])
  move(check)
  move(check)
  expect(scheduleSettle.mock.lastCall![0]).toMatchObject({ resultKind: 'fu', rematchKind: 'retry', subline: expect.stringContaining('第3着未成杀') })
})
