import { expect, it, vi } from 'vitest'
import type { ResultRecord } from '@/core/protocol/result'
import type { SavedChess } from '@/core/protocol/rows'
import type { RecordService } from '@/network/record-service'
import { AiGameSettlement } from './ai-game-settlement'
import { AiTable, success } from './testing/ai-table'

function settled(table: AiTable) {
  const answers: ((reply: ResultRecord<SavedChess>) => void)[] = []
  const saveChess = vi.fn<RecordService['saveChess']>(() => new Promise((resolve) => answers.push(resolve)))
  const submitAiRank = vi.fn(async () => null)
  const settlement = new AiGameSettlement({
    clock: table.clock,
    game: table.controller,
    records: { saveChess },
    computerApi: { submitAiRank, loadAiWinRate: async () => ({ win: 1, lose: 0, draw: 0, pass: 40 }) },
    ensureConnected: async () => {},
  })
  return { settlement, saveChess, submitAiRank, answers }
}

it('keeps two quick games apart, each with its record', async () => {
  const table = new AiTable()
  const { settlement, saveChess, answers } = settled(table)
  await table.start()
  await table.play('h2e2', 'h9g7')
  table.controller.resign()
  const first = settlement.persistAiChess()
  table.controller.restart()
  settlement.reset()
  await table.play('b2e2')
  table.controller.resign()
  const second = settlement.persistAiChess()
  await table.clock.advance(0)
  answers[0]?.(success({ chessid: 1 }))
  await first
  expect(settlement.view.aiChessid).toBe(0)
  expect(settlement.reviewHandoff('我')).toMatchObject({ kind: 'local', moves: ['b2e2'], redName: '我', blackName: 'Orvalo', result: 2 })
  answers[1]?.(success({ chessid: 2 }))
  await second
  expect(settlement.reviewHandoff('我')).toEqual({ kind: 'chessid', chessid: 2, mySide: 'red', result: 2, title: '人机·入门' })
  expect(saveChess).toHaveBeenNthCalledWith(1, {
    moves: ' 7747 1 0 0 7062 2 1 1', source: 'man_machine', fen: expect.stringMatching(/RNBAKABNR w$/), newnotes: '[]', chessid: '',
    computer: 'black', level: 2, result: 2, reason: '我方认输',
  })
})

it('saves a game that the service has judged when the connection is back, and only then reports it', async () => {
  const table = new AiTable({
    serverReferee: {
      enabled: () => true,
      saved: () => ({ gid: 'a-1' }),
      mmStart: async () => success(null),
      mmEnd: () => new Promise(() => {}),
    },
  })
  const { settlement, saveChess, submitAiRank } = settled(table)
  saveChess.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce(success({ chessid: 7 }))
  table.controller.resume({ levelRow: null, userSide: 'red' }, ['h2e2', 'h9g7'])
  table.controller.resign()
  await table.clock.advance(3000)
  expect(table.state.gameOver).toMatchObject({ reason: '我方认输' })
  void settlement.persistAiChess()
  const reported = settlement.reportAiRank(0)
  await table.clock.advance(9000)
  expect(submitAiRank).not.toHaveBeenCalled()
  await table.clock.advance(1000)
  await reported
  expect(saveChess).toHaveBeenLastCalledWith(expect.objectContaining({ gid: 'a-1' }))
  expect([settlement.view.aiChessid, submitAiRank.mock.calls]).toEqual([7, [[2, 0, 'a-1']]])
})

it('reports to the ranking what began from the standard start', async () => {
  const table = new AiTable()
  const { settlement, submitAiRank } = settled(table)
  await table.start({ userSide: 'black', initialFen: '4k4/9/9/9/9/9/9/9/9/R2K5 w' })
  table.controller.resign(true)
  await settlement.reportAiRank(2)
  expect(submitAiRank).not.toHaveBeenCalled()
  await table.start({ userSide: 'black' })
  table.controller.resign(true)
  await settlement.reportAiRank(2)
  expect(submitAiRank).toHaveBeenCalledWith(2, 2, '')
  expect(settlement.view.aiWinRate).toMatchObject({ pass: 40 })
})
