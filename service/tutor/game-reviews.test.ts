/*
 * Plays a short won game into the records and asks for analysis of its positions through the
 * registry, with a fake engine that answers the same line each time. What is kept afterwards shows
 * which requests count as a review of the game.
 */
import { expect, it, onTestFinished } from 'vitest'
import { originComputer } from '@/core/protocol/records'
import { pushAnalyseAnalyseData } from '@/core/protocol/routes'
import { analysisOperations } from '../analysis/ops'
import { FakeEngine } from '../testing/fake-engine'
import { openInside } from '../testing/inside'

const start = '3k5/9/9/9/9/9/9/9/4R4/R3K4 w'
const afterCheck = 'R2k5/9/9/9/9/9/9/9/4R4/4K4 b'
const mated = 'R8/3k5/9/9/9/9/9/9/3R5/4K4 b'

it('keeps with a game what the reviews of its players find out about it', async () => {
  const engine = new FakeEngine()
  engine.lines = () => [{ depth: 12, score: 700, moves: ['d9d8', 'e1d1'] }]
  const { service, registry, enter, close } = openInside(analysisOperations, { engine: () => engine })
  onTestFinished(close)
  const { accounts, gameReviews, records } = service
  const [player, stranger] = [accounts.create().uid, accounts.create().uid]
  const game = { red_uid: player, origin: originComputer, result: 1, title: '', redname: '', blackname: '', reason: '', fen: start }
  const chessid = records.add({ ...game, moves: ['a0a9', 'd9d8', 'e1d1'] })

  const ask = async (uid: number, movesIndex: number, fen: string) => {
    const { connection, pushes } = enter(uid)
    await registry.answer('analyse.analyseHandler.getData', { uid, login: connection.login, address: '', connection }, {
      reqId: 'rp1.1', currentId: 0, isDepth: '17', isStartLibrary: 1, type: 'analyse', movesIndex, offSign: 0, fen, chessid,
    })
    // Without this wait the check for an empty list could pass while an answer was still under
    // way.
    await expect.poll(() => pushes.some(([name]) => name === pushAnalyseAnalyseData)).toBe(true)
  }
  // Each of these fails one condition: the asker is no player, the position belongs to ply 1 and
  // not 2, or it is the start and not the end.
  await ask(stranger, 1, afterCheck)
  await ask(player, 2, afterCheck)
  await ask(player, 3, start)
  expect(gameReviews.find(chessid)).toEqual([])
  await ask(player, 3, mated)
  await ask(player, 1, afterCheck)
  // Asked for as 3 and then 1, but found by ply. The engine's 700 is kept as -700 where black is
  // to move.
  expect(gameReviews.find(chessid)).toEqual([{ ply: 1, score: -700, best: 'd9d8' }, { ply: 3, score: 30_000, best: '' }])
})
