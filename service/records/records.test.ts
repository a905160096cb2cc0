import { expect, it, onTestFinished } from 'vitest'
import type { SavedChess } from '@/core/protocol/rows'
import { startBoardFen } from '@/rules/fen'
import { startService } from '../testing/start'

it('keeps a game that can have been played, and no other', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const client = service.client()
  await client.enterAs(1002)
  const game = {
    moves: ' 7747 1 0 0 7062 2 1 1', source: 'man_machine', fen: `${startBoardFen} w`, newnotes: '[]', chessid: '', computer: 'black', level: 2,
    result: 2, reason: '我方认输',
  }
  const save = (facts: object = {}) => client.request<SavedChess>('ws.wsHandler.saveChess', { ...game, ...facts })
  const [first, second] = [await save(), await save()]
  expect([first.errno, second.data.chessid - first.data.chessid]).toEqual([0, 1])
  const broken = [{ moves: ' 7747 1 0 0 7747 2 1 1' }, { moves: ' 7747 1 0 0 7062 3 1 1' }, { moves: '' }, { result: 5 }, { fen: 'x' }, { computer: 'x' }]
  for (const facts of broken) expect(await save(facts)).toMatchObject({ errno: 40001 })
  expect(await save({ source: 'create' })).toMatchObject({ errno: 50100 })
})
