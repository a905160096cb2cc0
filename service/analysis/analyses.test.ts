/*
 * Drives a running service through a test client, with a fake engine that returns whatever lines a
 * test gives it. A test sets `engine.lines`, sends a question with `ask`, then polls the client's
 * pushes, because the reply to a request is only an acknowledgement. Service, client and engine
 * are shared. Pushes and recorded searches are emptied before each test, but the service goes on
 * with what it has already evaluated, so a test that counts searches or depths depends on which
 * positions were asked before it.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { AnalysisPush, AnalysisRequest } from '@/core/protocol/engine'
import { startBoardFen } from '@/rules/fen'
import { startFen } from '@/rules/position'
import type { Client } from '../testing/client'
import { FakeEngine } from '../testing/fake-engine'
import { startService, type TestService } from '../testing/start'

/**
 * The right cannon stands on the middle file, as after h2e2, so black is to move.
 */
const blacksTurn = startBoardFen.replace('1C5C1', '1C2C4') + ' b'
const engine = new FakeEngine()

let service: TestService
let client: Client
beforeAll(async () => {
  service = await startService({}, { engine: () => engine })
  client = await signedIn(1002)
})
afterAll(() => service.close())
beforeEach(() => {
  client.pushes.length = 0
  engine.searches.length = 0
})

async function signedIn(uid: number): Promise<Client> {
  const other = service.client()
  await other.enterAs(uid)
  return other
}

/**
 * The defaults ask for a plain analysis of the start position, without library or deeper search.
 * `who` is read at call time, after `beforeAll` has set `client`.
 */
function ask(reqId: string, facts: Partial<AnalysisRequest> = {}, who = client) {
  const request: AnalysisRequest = {
    reqId, currentId: 7, isDepth: '17', engineIndex: 1, isStartLibrary: 1, isAiPlay: false, type: 'analyse', movesIndex: 0, offSign: 0,
    rootFen: startFen, fen: startFen, moves: [], caltime: '0', ...facts,
  }
  return who.request('analyse.analyseHandler.getData', request)
}

const pushesOf = (who = client) => who.pushes.map(([, push]) => (push as { data: AnalysisPush }).data)
/**
 * Waits for exactly `count` pushes: one too many fails as well, but one that arrives after the
 * poll goes unnoticed.
 */
const results = async (count: number) => {
  await expect.poll(() => pushesOf().length).toBe(count)
  return pushesOf()
}

it('scores a position for the side that began its line', async () => {
  engine.lines = () => [{ depth: 10, score: 30, moves: ['h7e7', 'h0g2'] }]
  // Both requests are one question of instance `an-1`, so the second is answered from memory.
  // Black is to move with 30: red began the line with `offSign` 0 and reads -30, black with 1
  // reads 30.
  for (const [index, offSign] of ([0, 1] as const).entries()) await ask(`an-1.${index}`, { fen: blacksTurn, movesIndex: 1, offSign })
  const params = { reqId: 'an-1.0', currentId: 7, isDepth: '17', engineIndex: 1, isAiPlay: false, isStartLibrary: 1 }
  const [first, second] = await results(2)
  expect(first).toEqual({ type: 1, movesIndex: 1, params, isKjk: true, score: -30, depth: 10, result: [[10, -30, ['h7e7', 'h0g2']]] })
  expect(second).toMatchObject({ score: 30, result: [[10, 30, expect.anything()]] })
  expect(await client.request('analyse.analyseHandler.getScore', { board: blacksTurn })).toMatchObject({ data: { score: -30 } })
  expect(engine.searches).toHaveLength(1)
})

it('answers the library too where it is asked, and goes deeper where somebody looks on', async () => {
  engine.lines = ({ depth }) => [{ depth: depth ?? 12, score: 5, moves: ['h2e2'] }]
  await ask('an-2.1', { type: 'all', caltime: '0.5' })
  // The library push has no depth and shows as false. The first look gives 12, the fake's answer
  // to a search without a set depth, and the study gives 17.
  expect((await results(3)).map((push) => [push.type, 'depth' in push && push.depth])).toEqual([[0, false], [1, 12], [1, 17]])
  await ask('an-2.1', { type: 'all', caltime: '0.5' })
  // A repeat brings the library's answer and only the newest of the engine's, so 3 pushes become
  // 5.
  expect((await results(5)).slice(3)).toMatchObject([{ type: 0 }, { type: 1, depth: 17 }])
  await ask('air3.1', { type: 'all' })
  await results(7)
  expect(engine.searches).toHaveLength(2)
})

it('tells the end of a game without an engine', async () => {
  // The rook on d8 gives check and is covered from d7, and on e9 the black king would face the red
  // one.
  await ask('an-3.1', { type: 'all', fen: '3k5/3R5/3R5/9/9/9/9/9/9/4K4 b', offSign: 1 })
  expect(await results(2)).toMatchObject([{ type: 0, result: [] }, { type: 1, result: 'checkmate', score: -30_000 }])
  expect(engine.searches).toEqual([])
})

it('plays a side once, though it is asked again under a new number', async () => {
  engine.lines = () => [{ depth: 9, score: 1, moves: ['b2e2'] }]
  const playing = { isAiPlay: true, type: 'all', aiRed: true, movetime: 2 } as const
  await ask('an-4.1', playing)
  // The plain analysis has the same number as the move to play, yet doesn't end it: the two are
  // kept under separate keys.
  await ask('an-4.1', { type: 'all' })
  await results(3)
  await ask('an-4.2', playing)
  const moves = (await results(4)).filter(({ params }) => params.isAiPlay)
  expect(moves.map(({ params, result }) => [params.reqId, result])).toEqual([['an-4.1', [[9, 1, ['b2e2']]]], ['an-4.2', [[9, 1, ['b2e2']]]]])
  expect(engine.searches.filter(({ movetime }) => movetime === 2000)).toHaveLength(1)
})

it('brings another move when the computer has to change the one it made, whatever the number of the question', async () => {
  engine.lines = ({ only }) => [{ depth: 9, score: 1, moves: [only?.[0] ?? 'b2e2'] }]
  const playing = { isAiPlay: true, type: 'all', aiRed: true } as const
  await ask('an-6.1', playing)
  await results(1)
  // The permitted moves are part of the question, so the same number starts a second search. Their
  // order comes from the legal moves, which is why c3c4 is expected though h2e2 was named first.
  await ask('an-6.1', { ...playing, searchMoves: ['h2e2', 'c3c4'] })
  await ask('an-6.2', { ...playing, searchMoves: ['h2e2', 'c3c4'] })
  expect((await results(3)).map(({ result }) => result)).toEqual([[[9, 1, ['b2e2']]], [[9, 1, ['c3c4']]], [[9, 1, ['c3c4']]]])
  expect(engine.searches).toHaveLength(2)
})

it('shows the first lines that are worth it while the engine goes on', async () => {
  engine.lines = ({ hear, movetime = 0 }) => {
    for (const depth of movetime < 1000 ? [7, 8, 9] : []) hear?.({ depth, score: depth, moves: ['h9g7'] })
    return [{ depth: movetime < 1000 ? 11 : 17, score: 0, moves: ['h9g7'] }]
  }
  await ask('an-8.1', { type: 'all', caltime: '0.5', fen: `${startBoardFen.replace('1C5C1', '2C4C1')} b` })
  // Depth 7 is too shallow to show, 8 is shown at once, and 9 is passed over because only one
  // early push is made. 11 and 17 are the finished searches.
  expect((await results(4)).map((push) => 'depth' in push && push.depth)).toEqual([false, 8, 11, 17])
})

it('doesn’t let the computer check for ever', async () => {
  const rootFen = '3k5/9/9/9/9/9/9/9/4K4/R8 w'
  const [toLeft, toRight] = ['a9a8', 'a8a9']
  // Twelve moves in which each of the rook's six gives check. They have to lead exactly to `fen`,
  // or the game is dropped and no repetition can be seen.
  const moves = ['a0a9', 'd9d8', toLeft, 'd8d9', ...Array.from({ length: 2 }, () => [toRight, 'd9d8', toLeft, 'd8d9']).flat()]
  engine.lines = ({ only }) => [{ depth: 9, score: 1, moves: [only?.includes(toRight) === false ? 'another' : toRight] }]
  await ask('an-7.1', { isAiPlay: true, type: 'all', rootFen, moves, fen: '3k5/R8/9/9/9/9/9/9/4K4/9 w', movesIndex: moves.length })
  expect(await results(1)).toMatchObject([{ result: [[9, 1, ['another']]] }])
})

it('keeps the high engines for members, and refuses what it can’t read', async () => {
  expect(await ask('an-5.1', { isDepth: '-1' })).toMatchObject({ errno: 40000, message: expect.stringContaining('VIP') })
  const member = await signedIn(1001)
  engine.lines = ({ hear, movetime = 0 }) => {
    const isStudy = movetime > 1000
    for (const depth of isStudy ? [11, 12, 18, 20] : []) hear?.({ depth, score: 0, moves: ['h9g7'] })
    return [{ depth: isStudy ? 21 : 12, score: 0, moves: ['h9g7'] }]
  }
  const question = { isDepth: '-1', type: 'all', caltime: '0.5', fen: `${startBoardFen.replace('1C5C1', '1C4C2')} b` } as const
  expect(await ask('an-5.1', question, member)).toMatchObject({ errno: 0 })
  // The first answer has depth 12, so the 11 and 12 heard from the study are dropped and only
  // deeper lines follow.
  await expect.poll(() => pushesOf(member).map((push) => 'depth' in push && push.depth)).toEqual([false, 12, 18, 20, 21])
  expect(await member.request('analyse.analyseHandler.stopHighData')).toMatchObject({ errno: 0 })
  for (const reqId of ['', 'no number', 'an.1\nquit']) expect(await ask(reqId)).toMatchObject({ errno: 40001 })
  expect(await ask('an-5.2', { fen: `${startBoardFen} x` })).toMatchObject({ errno: 40001 })
})
