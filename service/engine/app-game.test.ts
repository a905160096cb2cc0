/*
 * Plays games between the app's controller and a started service, while a fake engine answers with
 * moves from a script. Service, client and sign-in are shared by all tests, and each test gets a
 * new controller that starts its own game as red. A test sets the script with `computerPlays`
 * before the first move, then `user` makes a move and waits for the reply.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { systemClock } from '@/core/clock'
import type { BestMovePush } from '@/core/protocol/engine'
import type { ResultRecord } from '@/core/protocol/result'
import { parseMoveCoords } from '@/rules/move-text'
import { AiGameController } from '@/services/ai/ai-game-controller'
import type { Client } from '../testing/client'
import { FakeEngine } from '../testing/fake-engine'
import { startService, type TestService } from '../testing/start'
import { levelRows } from './levels'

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
  // `hear` is looked up on each push, so the controller of the current test gets it although the
  // handler was added earlier. A new connection needs the handler again.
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
    subscribeResumed(listener) {
      // Kept so that a test can decide itself when the controller learns that the connection is
      // back.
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
  // Two rows are skipped, so this is the row at the `index` of 2 given below.
  const [, , { name, level, caltime, kaiju }] = levelRows as [unknown, unknown, (typeof levelRows)[number]]
  game.start({ levelRow: { index: 2, name, level, caltime, kaiju, vip: false }, userSide: 'red' })
})

const computerPlays = (...moves: string[]) => {
  // Each call takes the next move of the script, and an empty one when none is left.
  engine.lines = () => [{ depth: 3, score: 0, moves: [moves.shift() ?? ''] }]
}

async function user(move: string): Promise<void> {
  const { from, to } = parseMoveCoords(move)!
  expect(game.userMove(from, to)).toBe(true)
  // The end of the game counts as well, because a mating move gets no reply.
  await expect.poll(() => game.getState().gameOver !== null || !game.getState().thinking, { interval: 5 }).toBe(true)
}

it('ends with the service’s word when the user mates', async () => {
  // Three replies are enough for four moves, since the fourth one mates.
  computerPlays('a9a8', 'a8a9', 'a9a8')
  for (const move of ['h2e2', 'e2e6', 'b2b4', 'b4e4']) await user(move)
  expect(game.getState().gameOver).toMatchObject({ result: 1, reason: '绝杀', userWin: true, byServer: true, chessid: expect.any(Number) })
})

it('goes on where it was after a lost connection and a take-back', async () => {
  computerPlays('a9a8', 'i9i8', 'b9c7')
  await user('h2e2')
  const { from, to } = parseMoveCoords('b2b4')!
  await client.fetch('/dev/drop', { uid: 1002 })
  // Not through `user`, which would wait for a reply that can't come before the connection is
  // back.
  game.userMove(from, to)
  await connect()
  resume()
  await expect.poll(() => game.getState().moves).toEqual(['h2e2', 'a9a8', 'b2b4', 'i9i8'])
  expect(game.undo()).toBe(true)
  await user('b2b3')
  // The take-back removed b2b4 together with its reply i9i8, so the script goes on with its third
  // move.
  expect(game.getState().moves).toEqual(['h2e2', 'a9a8', 'b2b3', 'b9c7'])
  expect([game.resign(false), notices]).toEqual([true, []])
  await expect.poll(() => game.getState().gameOver).toMatchObject({ result: 2, reason: '我方认输', byServer: true })
})

it('draws a game that goes round in circles', async () => {
  computerPlays(...Array.from({ length: 20 }, (_, index) => (index % 2 ? 'a8a9' : 'a9a8')))
  // Both rooks step out and back, so the position returns every two rounds. The limit of 20 lets
  // the test fail instead of running on when no draw comes.
  for (let round = 0; !game.getState().gameOver && round < 20; round++) await user(round % 2 ? 'a1a0' : 'a0a1')
  expect(game.getState().gameOver).toMatchObject({ result: 3, reason: '循环局面判和', byServer: true })
})
