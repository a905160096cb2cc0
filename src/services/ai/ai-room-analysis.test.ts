/*
 * Runs the room's analysis against a real controller, with an analyser that only logs its calls
 * and lets the test report scores by hand. The log shows which positions are asked for and when
 * the analyser is reset or rewound; the view shows what becomes of the reports.
 */
import { expect, it } from 'vitest'
import { AiRoomAnalysis } from './ai-room-analysis'
import type { StepReport } from './step-analyser'
import { AiTable } from './testing/ai-table'

function analysed(table: AiTable) {
  const calls: string[] = []
  let report: (report: StepReport) => void = () => {}
  const analysis = new AiRoomAnalysis({
    game: table.controller,
    createAnalyser: (onStep) => {
      report = onStep
      return {
        analyseAt: (_fen, moves, idx) => calls.push(`${idx} of ${moves.length}`),
        reset: () => calls.push('reset'),
        rewindTo: (ply) => calls.push(`back to ${ply}`),
        dispose: () => {},
      }
    },
  })
  table.controller.onStateChange(() => analysis.seedAnalyse())
  // An undo keeps the scores of the plies that remain; any other reset discards them all.
  table.controller.onBoardReset(({ reason }) => (reason === 'undo' ? analysis.truncateAnalyse() : analysis.resetAnalyse()))
  return { analysis, calls, found: (idx: number, score: number) => report({ idx, score, depth: 18, tipsStep: ['h2e2'] }) }
}

it('follows the game whenever the user is to move', async () => {
  const table = new AiTable()
  const { analysis, calls, found } = analysed(table)
  await table.start()
  found(0, 40)
  await table.play('h2e2', 'h9g7')
  // Nothing is asked after one ply, because the engine is to move there.
  expect(calls.splice(0)).toEqual(['0 of 0', 'reset', '0 of 0', '2 of 2'])
  expect([analysis.analyseScoreLabel, analysis.analyseFillPct, analysis.view.aiTipsStep]).toEqual(['分析中…', 50, []])
  // With no hint yet, resuming rewinds and asks again; the second call, after the report, does
  // nothing.
  analysis.resumeAnalyse()
  found(2, 30_000)
  analysis.resumeAnalyse()
  expect(calls.splice(0)).toEqual(['back to 2', '2 of 2'])
  // A report for a ply beyond the game's present one is dropped.
  found(3, 7)
  expect([analysis.analyseScoreLabel, analysis.analyseFillPct]).toEqual(['红胜 绝杀', 100])
  expect(analysis.view).toMatchObject({ situationRawScores: [40, null, 30_000], currentDepth: 18, aiTipsStep: ['h2e2'] })

  table.controller.undo()
  expect(calls).toEqual(['0 of 0', 'back to 0', '0 of 0'])
  expect(analysis.view).toMatchObject({ situationRawScores: [40], currentScore: 40, currentDepth: 0, aiTipsStep: [] })
})

it('lets the chart’s marker be moved, and follow the game again', async () => {
  const table = new AiTable()
  const { analysis, found } = analysed(table)
  await table.start()
  await table.play('h2e2', 'h9g7')
  found(2, 10)
  // The last scored ply is 2. 1.6 is cut to 1, NaN leaves the marker where it was, and 9 is held
  // to 2, which means following the game again.
  const marked = [1.6, Number.NaN, 0, 9].map((step) => {
    analysis.pickChartStep(step)
    return analysis.chart(2).currentStepIndex
  })
  expect(marked).toEqual([1, 1, 0, 2])
  expect(analysis.chart(2)).toMatchObject({ maxStep: 2, axisLen: 11 })
})
