/*
 * Runs useAnalysis on a real move tree against a faked engine service and fake timers. Requests
 * are collected in service.asked, and results come in through service.push, the handler that the
 * session registers. The test follows one position through a first result, a held back refresh and
 * a move to the next position.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { AnalysisRequest } from '@/core/protocol/engine'
import { formatIccsMove } from '@/rules/move-text'
import { emitLineBack } from '@/utils/line-back'
import { useAnalysis } from './analysis'
import { useMoveTree } from './move-tree'

/**
 * Hoisted because the mock factories below run before the other statements of this module and need
 * it.
 */
const service = vi.hoisted(() => ({ asked: [] as AnalysisRequest[], push: (_push: object) => {} }))
vi.mock('@/utils/usage/track', () => ({ trackEvent: () => {} }))
vi.mock('@/wiring', () => ({
  connectionManager: { isReady: () => false, isEntered: () => false },
  ensureSocketConnected: async () => {},
  engineService: {
    getData: async (body: AnalysisRequest) => {
      service.asked.push(body)
      // The reply itself carries no rows; they come by push.
      return { errno: 0, message: '', data: null }
    },
    stopHighData: async () => {},
    onAnalyseAnalyseData: (handler: typeof service.push) => {
      service.push = handler
      return () => {}
    },
  },
}))

const scope = effectScope()
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

it('shows what is known of the position, refreshed a few times a second at most', async () => {
  vi.useFakeTimers()
  const opened = scope.run(() => {
    const game = useMoveTree()
    return { game, analysis: useAnalysis(game) }
  })
  if (!opened) throw new Error('no scope')
  const { game, analysis } = opened
  const arrows = () => analysis.arrows.map(({ from, to, label, color }) => `${label} ${formatIccsMove(from, to)} ${color}`)
  // Echoes the latest request, so an answer belongs to the position asked about last.
  const answer = (fields: object) => service.push({ movesIndex: 0, params: service.asked.at(-1), ...fields })
  game.tree.start()
  await vi.advanceTimersByTimeAsync(0)
  emitLineBack()
  await vi.advanceTimersByTimeAsync(0)
  // Starting asks once, and the line coming back asks again for the same position.
  expect(service.asked.map(({ currentId }) => currentId)).toEqual([0, 0])

  answer({ type: 1, score: 9, result: [[12, 9, ['h2e2', 'h9g7']]] })
  expect([arrows(), analysis.evalScore, analysis.state.loading]).toEqual([['先 h2e2 #e52323', '后 h9g7 #333333'], 9, false])
  const { revision } = analysis
  answer({ type: 1, score: 8, result: [[13, 8, ['h2e2']]] })
  answer({ type: 0, result: [['b2e2', 5, 3, 2, 0, 0]], followed: 'b2e2' })
  // Both answers fall into the 200 ms pause after the first refresh. The revision stands still, so
  // openingRows keeps its computed [] although the library has answered.
  expect([analysis.revision, analysis.openingRows]).toEqual([revision, []])
  vi.advanceTimersByTime(200)
  // One refresh brings both answers. The followed library move now replaces the arrows of the
  // engine.
  expect([analysis.revision, analysis.engineRows[0].depth, arrows()]).toEqual([revision + 1, 13, ['官 b2e2 #644227']])
  emitLineBack()
  game.tree.applyStep('h2e2')
  // The arrows go at once with the position, before anything new is asked.
  expect([arrows(), service.asked.length]).toEqual([[], 2])

  // The first rows of the engine don't wait behind those of the library.
  await vi.advanceTimersByTimeAsync(200)
  expect(analysis.engineRows).toEqual([])
  answer({ type: 0, result: [['b9c7', 5, 3, 2, 0, 0]] })
  // No time passes after the library's answer, so this row has to be readable within the pause
  // that answer began.
  answer({ type: 1, score: 7, result: [[8, 7, ['b9c7']]] })
  expect(analysis.engineRows[0].depth).toBe(8)
})
