/*
 * Drives a StepAnalyser with a manual clock and a stubbed engine. Requests are only acknowledged
 * by the stub; the scores arrive when a test calls `answer`, which pushes a reply built from a
 * recorded request. The order of the recorded plies then shows what the analyser chose to ask
 * next.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { AnalysisRequest } from '@/core/protocol/engine'
import type { Side } from '@/rules/board'
import { startPosition } from '@/rules/position'
import { StepAnalyser, type StepReport } from './step-analyser'
import { success } from './testing/ai-table'

const game = ['h2e2', 'h9g7', 'h0g2', 'i9h9']

function watched(options: { backfill?: boolean } = {}) {
  const clock = new ManualClock()
  const requests: AnalysisRequest[] = []
  const reports: StepReport[] = []
  let push: (push: never) => void = () => {}
  const analyser = new StepAnalyser({
    clock,
    game: {
      getData: async (body) => {
        if (body) requests.push(body)
        return success(null)
      },
      onAnalyseAnalyseData: (handler) => {
        push = handler
        return () => {}
      },
    },
    ensureConnected: async () => {},
    onStep: (report) => reports.push(report),
    ...options,
  })
  return {
    clock,
    requests,
    reports,
    analyser,
    plies: () => requests.map(({ currentId }) => currentId),
    async ask(moves: readonly string[], idx = moves.length, first: Side = 'red') {
      analyser.analyseAt({ ...startPosition, side: first }, moves, idx)
      await clock.advance(0)
    },
    // The reply repeats the request's ids, so passing an older request plays a late answer.
    async answer(request = requests[requests.length - 1], fields: object = {}) {
      const { movesIndex, reqId, currentId } = request
      const reply = { type: 1, score: 120, result: [[18, 120, ['b9c7', 'b0c2']]], movesIndex, params: { reqId, currentId }, ...fields }
      push(success(reply) as never)
      await clock.advance(0)
    },
  }
}

it('asks for the wanted position first, then for those before it, one at a time', async () => {
  const { ask, answer, plies, requests, reports } = watched()
  await ask(game)
  expect(plies()).toEqual([4])
  // A reply without a score leaves the attempt open, so ply 3 has to wait.
  await answer(requests[0], { type: 0, result: [] })
  expect(plies()).toEqual([4])
  for (let ply = 4; ply >= 0; ply--) await answer()
  expect(plies()).toEqual([4, 3, 2, 1, 0])
  expect(requests.map(({ type }) => type)).toEqual(['all', 'analyse', 'analyse', 'analyse', 'analyse'])
  expect(reports[0]).toEqual({ idx: 4, score: 120, depth: 18, tipsStep: ['b9c7', 'b0c2'] })
})

it('drops what it is doing when the game goes on', async () => {
  const { ask, answer, plies } = watched()
  await ask(game.slice(0, 2))
  await answer()
  await ask(game)
  // Ply 1 was under way when ply 4 became wanted, so it is dropped and comes round again after 3.
  // Ply 2 has its score and isn't repeated.
  expect(plies()).toEqual([2, 1, 4])
  await answer()
  await answer()
  expect(plies()).toEqual([2, 1, 4, 3, 1])
})

it('gives every position two tries of 12 s, and takes late answers all the same', async () => {
  const { ask, answer, plies, clock, requests, reports } = watched({ backfill: false })
  await ask(game, 4, 'black')
  // Two waits of 12 s end after 24 s; the rest of the minute shows that no third try follows.
  await clock.advance(60_000)
  expect(plies()).toEqual([4, 4])
  await answer(requests[0])
  // Black moves first here, so the engine's 120 becomes -120 for red.
  expect(reports).toMatchObject([{ idx: 4, score: -120 }])
  await ask(game)
  expect(plies()).toEqual([4, 4])
})

it('ignores answers for moves that were taken back and for other games', async () => {
  const { ask, answer, plies, analyser, requests, reports } = watched({ backfill: false })
  const other = watched()
  await ask(game)
  // The other analyser has its own instance id and must pass over this reply.
  await other.answer(requests[0])
  analyser.rewindTo(2)
  // Ply 4 exists again but holds another position, so the first answer no longer fits it.
  await ask([...game.slice(0, 2), 'b0c2', 'i9h9'])
  await answer(requests[0])
  expect([reports, other.reports, plies()]).toEqual([[], [], [4, 4]])
  analyser.reset()
  await answer()
  expect(reports).toEqual([])
})
