/*
 * Checks what is reported of a finished game and what its result card and review get back, with a
 * real controller and reports that the test answers by hand. Since the answers can be held back,
 * one game can end while the record of the one before is still on its way.
 */
import { expect, it, vi } from 'vitest'
import { parsePosition } from '@/rules/position'
import { AiGameSettlement } from './ai-game-settlement'
import type { GameReports } from './game-reports'
import { AiTable } from './testing/ai-table'

function settled(table: AiTable) {
  // Filled in the order of the reports, so answers[0] belongs to the first game.
  const answers: ((chessid: number) => void)[] = []
  const report = vi.fn<GameReports['report']>(() => new Promise((resolve) => answers.push(resolve)))
  const loadAiWinRate = vi.fn(async () => ({ win: 1, lose: 0, draw: 0, pass: 40 }))
  const settlement = new AiGameSettlement({ clock: table.clock, game: table.controller, reports: { report }, computerApi: { loadAiWinRate } })
  return { settlement, report, answers, loadAiWinRate }
}

it('keeps two quick games apart, each with its record', async () => {
  const table = new AiTable()
  const { settlement, report, answers } = settled(table)
  await table.start()
  await table.play('h2e2', 'h9g7')
  table.controller.resign()
  // Not awaited: the report is put together before the first wait, so the restart below can't
  // alter it.
  const first = settlement.reportGame(2)
  table.controller.restart()
  settlement.reset()
  await table.play('b2e2')
  table.controller.resign()
  const second = settlement.reportGame(2)
  await table.clock.advance(0)
  answers[0]?.(1)
  await first
  // The first record arrives when the second game is over, and must not be shown as that game's.
  expect(settlement.view.aiChessid).toBe(0)
  // Without a record of its own the second game is reviewed from its moves.
  expect(settlement.reviewHandoff('我')).toMatchObject({ kind: 'local', moves: ['b2e2'], redName: '我', blackName: 'Orvalo', result: 2 })
  answers[1]?.(2)
  await second
  expect(settlement.reviewHandoff('我')).toEqual({ kind: 'chessid', chessid: 2, mySide: 'red', result: 2, title: '人机·入门' })
  expect(report.mock.calls[0]?.[0]).toMatchObject({
    body: {
      moves: ' 7747 1 0 0 7062 2 1 1', source: 'man_machine', fen: expect.stringMatching(/RNBAKABNR w$/), newnotes: '[]', chessid: '',
      computer: 'black', level: 2, result: 2, reason: '我方认输',
    },
  })
})

it('counts what began from the standard start, and shows the old figures while the service can’t be reached', async () => {
  const table = new AiTable()
  const { settlement, report, answers, loadAiWinRate } = settled(table)
  await table.start({ userSide: 'black', start: parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 w') })
  table.controller.resign(true)
  void settlement.reportGame(2)
  // No move was made, so there is no record, and the special start keeps the game out of the
  // ranking.
  expect(report).toHaveBeenLastCalledWith({ body: null, rank: null, gid: '' }, '')
  await table.start({ userSide: 'black' })
  table.controller.resign(true)
  void settlement.reportGame(2)
  // The ranking takes the user's view: red has won, which is result 1 of the game, but for the
  // user it is a loss, 2.
  expect(report).toHaveBeenLastCalledWith({ body: null, rank: { levelId: 2, result: 2 }, gid: '' }, '')
  answers[0]?.(0)
  await table.clock.advance(4999)
  // This one call belongs to the first report, just answered. The second has waited 4999 ms, one
  // short of the limit.
  expect(loadAiWinRate).toHaveBeenCalledTimes(1)
  await table.clock.advance(1)
  expect(loadAiWinRate).toHaveBeenCalledTimes(2)
  answers[1]?.(0)
  await table.clock.advance(0)
  // The late answer loads the figures once more.
  expect([loadAiWinRate.mock.calls.length, settlement.view.aiWinRate]).toMatchObject([3, { pass: 40 }])
})
