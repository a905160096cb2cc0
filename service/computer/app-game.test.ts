/*
 * Plays whole games with the app's controller on one side and a running service on the other,
 * joined by a real client; only the engine is fake, so each test decides what the computer plays.
 * One service and one signed-in client last for all tests, while each test gets a new controller
 * and an empty list of notices. A move goes from the controller through the client to the service,
 * and the computer's answer comes back as a push through `hear`. The tests then compare the
 * controller's state with what the service must have ruled.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { systemClock } from '@/core/clock'
import type { BestMovePush } from '@/core/protocol/engine'
import type { ResultRecord } from '@/core/protocol/result'
import { parseMoveCoords } from '@/rules/move-text'
import { parsePosition } from '@/rules/position'
import { AiGameController } from '@/services/ai/ai-game-controller'
import { levelRows } from '../engine/levels'
import type { Client } from '../testing/client'
import { FakeEngine } from '../testing/fake-engine'
import { startService, type TestService } from '../testing/start'

// The app's own controller against the service: they have to agree on every game.

const handler = 'analyse.analyseHandler'
const engine = new FakeEngine()

let service: TestService
let client: Client
let hear: (push: ResultRecord<BestMovePush>) => void
let resume: () => void
let game: AiGameController
let notices: string[]

async function connect(): Promise<void> {
  await client.connect()
  await client.enter()
  // Looks `hear` up at each push, so the controller of the running test gets it although the
  // socket is older. A new connection has a new socket, which is why this is done after each
  // connect.
  client.socket!.on('onMsg_bestMoveData', (push: ResultRecord<BestMovePush>) => hear(push))
}

beforeAll(async () => {
  service = await startService({}, { engine: () => engine })
  client = service.client()
  await client.signInAs(1002)
  await connect()
})
afterAll(() => service.close())

beforeEach(() => {
  notices = []
  game = new AiGameController({
    clock: systemClock,
    game: {
      getBestMove: (body = {} as never) => client.request(`${handler}.getBestMove`, body),
      getScore: (body = {} as never) => client.request(`${handler}.getScore`, body),
      onBestMoveData(listener) {
        hear = listener
        return () => {}
      },
    },
    ensureConnected: async () => {},
    random: () => 0,
    hasLogin: () => true,
    aiMoveMinDelayMs: 0,
    track: () => {},
    trace: () => {},
    // Kept so that a test can tell the controller itself that the app is back, after it has
    // connected again.
    subscribeResumed(listener) {
      resume = listener
      return () => {}
    },
    serverReferee: {
      enabled: () => true,
      saved: () => null,
      mmStart: (body) => client.request(`${handler}.mmStart`, body),
      mmEnd: (body) => client.request(`${handler}.mmEnd`, body),
    },
  })
  game.onNotice(({ message }) => notices.push(message))
  game.bind()
  // The third row has index 2; the cast spares a check for a missing row.
  const [, , { name, level, caltime, kaiju }] = levelRows as [unknown, unknown, (typeof levelRows)[number]]
  game.start({ levelRow: { index: 2, name, level, caltime, kaiju, vip: false }, userSide: 'red' })
})

const computerPlays = (...moves: string[]) => {
  // Each search takes the next move off the list, so the order is that of the computer's turns. A
  // list that has run out gives an empty move.
  engine.lines = () => [{ depth: 3, score: 0, moves: [moves.shift() ?? ''] }]
}

async function user(move: string): Promise<void> {
  expect(game.userMove(parseMoveCoords(move)!)).toBe(true)
  // The user's own move may end the game, with no answer to wait for, so either the end or the end
  // of the thinking will do.
  await expect.poll(() => game.getState().gameOver !== null || !game.getState().thinking, { interval: 5 }).toBe(true)
}

/**
 * Repeats the moves in turn until there are 20: two moves give ten of each, more than a game here
 * needs to reach its end.
 */
const round = (moves: string[]) => Array.from({ length: 20 }, (_, turn) => moves[turn % moves.length]!)
/**
 * The chariot on d5 goes to e5 and back while the king steps between e9 and d9, so each red move
 * gives check.
 */
const redChecks = '4k4/9/9/9/3R5/9/9/9/9/5K3 w'
/**
 * The same with sides changed: red's king flees between e0 and f0, and the computer's chariot
 * follows it on e3 and f3.
 */
const blackChecks = '3k5/9/9/9/9/9/4r4/9/9/4K4 w'

it.each([
  { end: 'mate', users: ['h2e2', 'e2e6', 'b2b4', 'b4e4'], computers: ['a9a8', 'a8a9', 'a9a8'], over: { result: 1, reason: '绝杀', userWin: true } },
  { end: 'mate by the computer', start: parsePosition('1r1k5/9/9/9/9/9/9/9/r8/4K4 w'), users: ['e0f0'], computers: ['b9b0'], over: { result: 2, reason: '绝杀' } },
  { end: 'stalemate', start: parsePosition('3k5/9/R8/9/9/9/9/9/9/4K4 w'), users: ['a7a8'], computers: [], over: { result: 1, reason: '困毙' } },
  {
    end: 'perpetual check', start: parsePosition(redChecks), users: round(['d5e5', 'e5d5']), computers: round(['e9d9', 'd9e9']),
    over: { result: 2, reason: '长将判负' }, warning: '您已长将6次，第7次将被判负',
  },
  {
    end: 'perpetual check by the computer', start: parsePosition(blackChecks), users: round(['e0f0', 'f0e0']), computers: round(['e3f3', 'f3e3']),
    over: { result: 1, reason: '长将判负' },
  },
])('agrees on $end', async ({ start, users, computers, over, warning }) => {
  // Replaces the game that `beforeEach` has started; the first case plays on in that one.
  if (start) game.start({ levelRow: null, userSide: 'red', start })
  // The gid comes with the service's answer to "mmStart", so the first move waits until the
  // controller has it.
  await expect.poll(() => game.getRefereeGid()).not.toBe('')
  computerPlays(...computers)
  // The repeated lists are longer than the game, so what is left after its end isn't played.
  for (const move of users) if (!game.getState().gameOver) await user(move)
  expect(game.getState().gameOver).toMatchObject({ ...over, byServer: true, chessid: expect.any(Number) })
  // Cases without a warning expect undefined, which here means that there was no notice at all.
  expect(notices.at(-1)).toBe(warning)
})

it('goes on where it was after a lost connection and a take-back', async () => {
  computerPlays('a9a8', 'i9i8', 'b9c7')
  await user('h2e2')
  await client.fetch('/dev/drop', { uid: 1002 })
  // Played while the connection is gone: it must stay in the game and be answered once `resume`
  // has run.
  game.userMove(parseMoveCoords('b2b4')!)
  await connect()
  resume()
  await expect.poll(() => game.getState().moves).toEqual(['h2e2', 'a9a8', 'b2b4', 'i9i8'])
  expect(game.undo()).toBe(true)
  // The take-back removed both "b2b4" and the answer "i9i8", so the new move stands third and gets
  // the next answer on the list.
  await user('b2b3')
  expect(game.getState().moves).toEqual(['h2e2', 'a9a8', 'b2b3', 'b9c7'])
  expect([game.resign(false), notices]).toEqual([true, []])
  await expect.poll(() => game.getState().gameOver).toMatchObject({ result: 2, reason: '我方认输', byServer: true })
})

it('draws a game that goes round in circles', async () => {
  // Both chariots step out and back, without check or capture, so neither side is to blame and the
  // game is drawn.
  computerPlays(...Array.from({ length: 20 }, (_, index) => (index % 2 ? 'a8a9' : 'a9a8')))
  for (let round = 0; !game.getState().gameOver && round < 20; round++) await user(round % 2 ? 'a1a0' : 'a0a1')
  expect(game.getState().gameOver).toMatchObject({ result: 3, reason: '循环局面判和', byServer: true })
})
