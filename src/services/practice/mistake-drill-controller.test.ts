/*
 * Drives the drill by hand: a manual clock decides when patience runs out, and the test plays the
 * engine by passing in reports. Index 0 reports on the question itself, index 1 on the position
 * after the user's move. The collected requests show whether the engine was asked again or spared.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { parseMoveCoords } from '@/rules/move-text'
import { parsePosition } from '@/rules/position'
import type { StepReport } from '@/services/ai/step-analyser'
import { MistakeDrillController } from './mistake-drill-controller'

/** Whoever moves may take the other's rook. */
const { board } = parsePosition('3k5/R8/9/9/r8/9/9/9/9/4K4')

function drilled(side: 'red' | 'black' = 'red') {
  const clock = new ManualClock()
  const asked: (readonly string[])[] = []
  let report: (step: StepReport) => void = () => {}
  const ctrl = new MistakeDrillController({
    clock,
    createAnalyser(onStep) {
      report = onStep
      return { analyseAt: (_fen, moves) => void asked.push(moves), reset: () => {}, dispose: () => {} }
    },
  })
  ctrl.start({ board, side })
  return {
    clock,
    asked,
    ctrl,
    state: () => ctrl.getState(),
    answer: (idx: number, score: number | null, best = '') => report({ idx, score, depth: 18, tipsStep: best ? [best] : [] }),
    play(move: string) {
      const points = parseMoveCoords(move)
      return points !== null && ctrl.userMove(points)
    },
  }
}

it('asks for one move when the engine knows the position, and judges it by what it costs', () => {
  const { answer, asked, ctrl, play, state } = drilled()
  // A score without a best move isn't enough to judge by, so the phase stays `loading`. The next
  // report has no score, but the 900 is kept and completes it.
  answer(0, 900)
  expect([play('a8a5'), state().phase]).toEqual([false, 'loading'])
  answer(0, null, 'a8a5')
  // Black's rook isn't red's to move, and a rook can't go diagonally. The last move comes too
  // late, as the one before it is being probed.
  expect([play('a5a6'), play('a8b9'), play('a8b8'), play('a8a7')]).toEqual([false, false, true, false])
  expect([state().phase, asked.at(-1)]).toEqual(['probing', ['a8b8']])
  // A report on the question that arrives during the probe is ignored: the best move stays a8a5
  // and the base score 900, against which 700 is judged.
  answer(0, 5000, 'a8c8')
  answer(1, 700, 'a5b5')
  expect(state()).toMatchObject({ phase: 'done', grade: { grade: '差' }, passed: false, bestStep: 'a8a5', reply: 'a5b5' })

  ctrl.retry()
  // The best move and its score are still known, so a retry is `ready` at once, without a third
  // request.
  expect([state().phase, state().userMove, asked.length]).toEqual(['ready', '', 2])
  play('a8a5')
  expect([state(), asked.length]).toMatchObject([{ phase: 'done', grade: { isCorrect: true }, reply: '', passed: true }, 2])
  ctrl.showAnswer()
  expect(state().passed).toBe(false)
})

it('sees a mate without the engine', () => {
  // Replaces the position that `drilled` has started with one where red mates in one move.
  const drill = drilled('black')
  drill.ctrl.start(parsePosition('3k5/1R7/R8/9/9/9/9/9/9/4K4 w'))
  drill.answer(0, 29_990, 'a7a9')
  const asked = drill.asked.length
  expect(drill.play('a7a9')).toBe(true)
  expect([drill.state(), drill.asked.length]).toMatchObject([{ phase: 'done', terminal: '绝杀', passed: true }, asked])
})

it('gives up on a silent engine, and asks again for what was missing', async () => {
  const { answer, asked, clock, ctrl, play, state } = drilled('black')
  await clock.advance(15_000)
  expect(state().phase).toBe('error')
  // Comes after the 15 seconds, so it is dropped and the retry has to ask anew.
  answer(0, 50, 'a5a8')
  expect(state().phase).toBe('error')
  ctrl.retry()
  answer(0, 50, 'a5a8')
  play('a5b5')
  await clock.advance(15_000)
  expect([state().phase, state().userMove]).toEqual(['error', 'a5b5'])
  // This time the question is known and just the judgement is missing: the move is kept and probed
  // again.
  ctrl.retry()
  expect([state().phase, asked]).toEqual(['probing', [[], [], ['a5b5'], ['a5b5']]])
  answer(1, 60)
  expect(state()).toMatchObject({ grade: { grade: '优' }, passed: true })
  // The verdict has cancelled the timeout, which would otherwise turn `done` into `error`.
  expect(clock.pending).toBe(0)
})
