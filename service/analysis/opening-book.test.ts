import { expect, it, onTestFinished } from 'vitest'
import { libraryKinds, type AnalysisPush, type AnalysisRequest } from '@/core/protocol/engine'
import { pushAnalyseAnalyseData } from '@/core/protocol/routes'
import { startBoardFen } from '@/rules/fen'
import { toDigitMove } from '@/rules/move-text'
import { startFen } from '@/rules/position'
import { efforts } from '../engine/evaluations'
import { readPosition } from '../engine/position'
import { readBase } from '../library/base-files'
import { FakeEngine } from '../testing/fake-engine'
import { openInside } from '../testing/inside'
import type { Pool } from '../trees/game-trees'
import { OpeningBook } from './opening-book'
import { analysisOperations } from './ops'

const afterCannon = `${startBoardFen.replace('1C5C1', '1C2C4')} b`

it('tells what was played and thought in a position, and whether an opening leads there', async () => {
  const engine = new FakeEngine()
  const { service, registry, enter, close } = openInside(analysisOperations, { engine: () => engine })
  onTestFinished(close)
  const played = (pool: Pool, move: string, results: readonly number[]) =>
    service.gameTrees.add(results.map((result) => ({ chess: nextGame++, pool, fen: startFen, line: toDigitMove(move), result, isScored: false })))
  let nextGame = 1_000_000
  service.gameBase.open()
  service.store.write('delete from tree_move')
  played('masters', 'h2e2', [1, 1, 3, 2])
  played('masters', 'a3a4', [1, 1, 1, 3, 2])
  played('amateurs', 'b2e2', [1, 2])
  engine.lines = ({ depth }) => [{ depth: depth ?? 12, score: 40, moves: ['h9g7'] }]
  await service.evaluations.find(readPosition(afterCannon), efforts.study, { owner: 1 })

  const ask = async (uid: number, isStartLibrary: AnalysisRequest['isStartLibrary']) => {
    const { connection, pushes } = enter(uid)
    await registry.answer('analyse.analyseHandler.getData', { uid, login: connection.login, address: '', connection }, {
      reqId: 'an1.1', currentId: 0, isDepth: '17', isStartLibrary, type: 'all', movesIndex: 0, offSign: 0, fen: startFen, caltime: '0',
    })
    const results = () => pushes.filter(([name]) => name === pushAnalyseAnalyseData).map(([, push]) => push as AnalysisPush)
    await expect.poll(() => results().length).toBe(2)
    const [library, found] = results()
    expect(found).toMatchObject({ type: 1, isKjk: true })
    return library?.result
  }
  const [member, guest] = [1001, 1002]
  expect(await ask(guest, 1)).toEqual([['a3a4', 3, 1, 1], ['h2e2', 2, 1, 1]])
  expect(await ask(guest, 2)).toEqual([['b2e2', 1, 0, 1]])
  expect([await ask(guest, 3), await ask(guest, 4)]).toEqual([[], []])
  // Black likes what came of it.
  expect(await ask(member, 3)).toEqual([['h2e2', 0, 0, 0, -40, -40]])
  expect(await ask(member, 4)).toEqual([['h2e2', 2, 1, 1, -40, -40]])
})

it('leaves out what loses', () => {
  const { service, close } = openInside(analysisOperations)
  onTestFinished(close)
  service.gameBase.open()
  const { position, losses } = readBase('losses').find((known) => Object.values(known.losses).some((loss) => loss > 100))!
  const blunder = Object.keys(losses).find((move) => losses[move]! > 100)!
  const { evaluations, gameBase: base, gameTrees: trees } = service
  const found = new OpeningBook({ base, evaluations, trees }).find(libraryKinds.masters, readPosition(position))
  const played = service.gameTrees.moves({ pool: 'masters' }, readPosition(position)).map(({ move }) => move)
  expect(played).toContain(blunder)
  expect(found.map(([move]) => move)).toEqual(played.filter((move) => (losses[move] ?? 0) <= 50))
})
