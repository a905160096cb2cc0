/*
 * Talks to the service as the app does, over the socket and the API, and checks how it referees
 * games against the computer: moves, ends, lines that don't fit, and which games count for a rank.
 * A test starts a game for a gid, asks for the computer's moves with the whole line so far, and
 * reads the answer in two parts, the reply and a later push. The engine is fake and notes its
 * searches, so a test can tell what reached it. Service, client and engine are shared by all
 * tests; the pushes and the engine's lines are set back before each one.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { BestMovePush, BestMoveReply, RefereeEnded, RefereeGame } from '@/core/protocol/engine'
import type { LevelRecord } from '@/core/protocol/ranks'
import type { SavedRecord } from '@/core/protocol/records'
import { startBoardFen } from '@/rules/fen'
import { toStep4List } from '@/rules/game-line'
import { startFen } from '@/rules/position'
import { levelRows } from '../engine/levels'
import type { Client } from '../testing/client'
import { FakeEngine } from '../testing/fake-engine'
import { startService, type TestService } from '../testing/start'

const handler = 'analyse.analyseHandler'
/**
 * Matches by the number alone; `refused(0)` therefore stands for a request that was accepted.
 */
const refused = (errno: number) => expect.objectContaining({ errno })
const engine = new FakeEngine()
/**
 * Kept because tests put their own function in its place, which would otherwise last into the next
 * test.
 */
const defaultLines = engine.lines

let service: TestService
let client: Client
beforeAll(async () => {
  service = await startService({}, { engine: () => engine })
  client = await signedIn(1002)
})
afterAll(() => service.close())
beforeEach(() => {
  engine.lines = defaultLines
  // `nextMove` counts pushes from the start of a test, so those of the test before have to go.
  client.pushes.length = 0
})

async function signedIn(uid: number): Promise<Client> {
  const other = service.client()
  await other.enterAs(uid)
  return other
}

const setting = (level: number) => {
  // Levels count from 1 here and rows from 0: level 3 is row 2.
  const { caltime, kaiju, level: name } = levelRows[level - 1]!
  return { level: name, caltime, kaiju }
}

async function startGame(level = 3, fen = startFen, computer = 'black', who = client): Promise<string> {
  // The service is told the row, so the default level 3 is sent as 2. That is why the tests below
  // ask for the rank of level "2".
  const { data } = await who.request<RefereeGame>(`${handler}.mmStart`, { level: level - 1, computer, fen, client: 'velk' })
  expect(data).toMatchObject({ gid: expect.stringMatching(/^[0-9a-z-]{1,64}$/), enforce: true, rules: { draw_min_plies: 60 } })
  return data.gid
}

/** Asks for the computer's move as the app does after these moves. */
function ask(moves: readonly string[], gid: string, facts: object = {}, who = client) {
  // With an empty gid nothing is spread into the request, and it asks for a move outside any
  // refereed game. The board sent is the start's whatever the moves are, so a refereed game is
  // told by `mmMoves`.
  const referee = gid && { referee: 1, gid, mmMoves: toStep4List(moves) }
  return who.request<BestMoveReply>(`${handler}.getBestMove`, {
    type: 'analyse', movesIndex: moves.length, board: `${startBoardFen} b`, robot_setting: setting(3),
    params: { isAiPlay: true, currentId: moves.length, sessionToken: 1, requestGeneration: moves.length }, ...referee, ...facts,
  })
}

const played = () => client.pushes.filter(([name]) => name === 'onMsg_bestMoveData').map(([, push]) => (push as { data: BestMovePush }).data)
const nextMove = async (count = 1) => {
  // The count is that of all pushes in this test, not of new ones, so callers pass a running
  // number. One push too many fails as well.
  await expect.poll(() => played().length).toBe(count)
  return played().at(-1)!
}
const playsNext = (...moves: string[]) => {
  // Each search uses up one move, so a second search for the same turn would shift all later
  // answers.
  engine.lines = () => [{ depth: 3, score: 25, moves: [moves.shift() ?? ''] }]
}

it('plays a game to its mate, keeps it, and counts it once', async () => {
  const gid = await startGame()
  const moves: string[] = []
  const users = ['h2e2', 'e2e6', 'b2b4']
  playsNext('a9a8', 'a8a9', 'a9a8')
  for (const [index, move] of users.entries()) {
    moves.push(move)
    // The reply only confirms the line; the computer's move comes with the push. `idx` counts the
    // plies that were sent: 1, 3 and 5.
    expect(await ask(moves, gid)).toEqual({ errno: 0, message: '', data: { referee: { state: 'play', idx: moves.length } } })
    const push = await nextMove(index + 1)
    // The engine's 25 for black, whose turn it is, arrives as -25.
    expect(push).toMatchObject({ movesIndex: moves.length, score: -25, params: { sessionToken: 1 }, referee: { state: 'play', idx: moves.length } })
    moves.push(push.move)
  }
  // Names level "11" on purpose: the win must be counted for level "2", which was played, and not
  // for what the request claims.
  const rank = (who: Client, id = gid) => who.api('do=chess&op=ai_rank_set', { gid: id, level_id: '11' })
  const wins = async () => (await client.api<LevelRecord>('do=chess&op=ai_win_rate', { level_id: '2' })).data.win
  // Compared with the count afterwards, since the service may hold wins from elsewhere.
  const before = await wins()
  // The game isn't over yet, so there is nothing to count.
  expect(await rank(client)).toEqual(refused(40000))

  moves.push('b4e4')
  const over = { state: 'over', idx: 7, over: { result: 1, reason: '绝杀', chessid: expect.any(Number), flags: [] } }
  const { data } = await ask(moves, gid)
  expect(data).toEqual({ referee: over })
  // Asking again gives the same end with the same chessid: the game isn't kept twice.
  expect(await ask(moves, gid)).toMatchObject({ data })
  // Leaving after the mate, even with an empty line, answers the win and doesn't turn it into a
  // loss.
  expect(await client.request(`${handler}.mmEnd`, { gid, action: 'leave', mmMoves: [] })).toMatchObject({ data: { accepted: true, over: over.over } })
  // The mating move was the user's, so no fourth push follows it.
  expect(played()).toHaveLength(3)

  // The gid alone isn't enough: for another user the finished game is refused.
  expect(await rank(await signedIn(1003))).toEqual(refused(40000))
  // The order matters: the first request counts the game, and the second finds it counted already.
  expect([await rank(client), await rank(client)]).toEqual([refused(0), refused(40000)])
  expect(await client.api('do=chess&op=ai_rank_set', { result: '1', level_id: '2' })).toEqual(refused(40000))
  expect(await wins()).toBe(before + 1)
})

it('takes over an end that the app found alone, as far as it is proved', async () => {
  const save = async (gid: string, moves: string[], result: number) => {
    // Behind each step stand its number from 1 and twice its number from 0, so the first one ends
    // in "1 0 0".
    const steps = toStep4List(moves).map((step, ply) => ` ${step} ${ply + 1} ${ply} ${ply}`)
    const game = { source: 'man_machine', newnotes: '[]', chessid: '', fen: startFen, computer: 'black', level: 2, reason: '我方认输' }
    return (await client.request<SavedRecord>('ws.wsHandler.saveChess', { ...game, gid, moves: steps.join(''), result })).data.chessid
  }
  const rank = (gid: string) => client.api('do=chess&op=ai_rank_set', { gid, level_id: '2' })
  const [lost, claimed, foreign] = [await startGame(), await startGame(), await startGame(3, startFen, 'black', await signedIn(1003))]
  // A loss that the user reports against himself needs no proof, so it ends the refereed game and
  // counts.
  const first = await save(lost, ['h2e2'], 2)
  expect([await save(lost, ['h2e2'], 2), await rank(lost)]).toEqual([first, refused(0)])
  // One move proves no win, and the other game belongs to somebody else. Both are kept as records
  // of their own, but neither counts.
  for (const gid of [claimed, foreign]) {
    expect(await save(gid, ['h2e2'], 1)).toBeGreaterThan(first)
    expect(await rank(gid)).toEqual(refused(40000))
  }
  // Saving the same game again answers the record that is there.
  expect(await save(claimed, ['h2e2'], 1)).toBe(await save(claimed, ['h2e2'], 1))

  // The mate was played, but the service never heard of it.
  const won = await startGame()
  playsNext('a9a8', 'a8a9', 'a9a8')
  const moves: string[] = []
  for (const [index, move] of ['h2e2', 'e2e6', 'b2b4'].entries()) {
    moves.push(move)
    await ask(moves, won)
    moves.push((await nextMove(index + 1)).move)
  }
  // The last move reaches the service only here. It is played on the known line first, so the
  // action "leave" ends in the win that the mate proves.
  const mate = { gid: won, action: 'leave', mmMoves: toStep4List([...moves, 'b4e4']) }
  expect(await client.request(`${handler}.mmEnd`, mate)).toMatchObject({ data: { accepted: true, over: { result: 1, reason: '绝杀' } } })
  expect(await rank(won)).toEqual(refused(0))
})

it('answers a move once, however often it is asked for', async () => {
  const gid = await startGame()
  await ask(['h2e2'], gid)
  const first = await nextMove()
  // Emptied after the first answer, so that the 0 below shows that the second came without a
  // search.
  engine.searches.length = 0
  await ask(['h2e2'], gid, { params: { sessionToken: 1, requestGeneration: 9 } })
  const again = await nextMove(2)
  // The move is the old one, while the params are those of the new request, by which the app can
  // match the answer.
  expect([again.move, again.params.requestGeneration, engine.searches.length]).toEqual([first.move, 9, 0])

  // Taken back, another move takes its place.
  await ask(['b2e2'], gid)
  // `idx` is 1 again: the new first move has replaced the old one and its answer, and a search of
  // its own was needed.
  expect((await nextMove(3)).referee).toEqual({ state: 'play', idx: 1 })
  expect(engine.searches).toHaveLength(1)
})

it('sends the game as it is to an app whose line can’t be', async () => {
  const gid = await startGame()
  await ask(['h2e2'], gid)
  const { move } = await nextMove()
  const known = { fen: startFen, mmMoves: toStep4List(['h2e2', move]), sideToMove: 'red', why: 'resync' }
  // The first line moves a piece from an empty point, the second sends a chariot through its own
  // pawn, and the third ends with the computer's move, so it is the user's turn.
  for (const line of [['h2e2', 'h2e2', 'b2b3'], ['a0a5'], ['h2e2', move]]) {
    expect(await ask(line, gid)).toMatchObject({ data: { referee: { state: 'resync', ...known } } })
  }
  // An end with a line that can't be read is not accepted; the game goes on from what the service
  // knows.
  expect(await client.request(`${handler}.mmEnd`, { gid, action: 'resign', mmMoves: ['x'] })).toMatchObject({ data: { accepted: false, ...known } })
  expect(await ask(['h2e2'], 'unknown')).toMatchObject({ errno: 0, data: { referee: { state: 'off' } } })
  // Somebody else's gid gets the same answer as an unknown one.
  expect(await ask(['h2e2'], gid, {}, await signedIn(1003))).toMatchObject({ data: { referee: { state: 'off' } } })
  // The request with the unknown gid still got its move, only without a referee's block. The push
  // for user 1003 went to another client and isn't counted here.
  expect((await nextMove(2)).referee).toBeUndefined()
})

it('counts no game whose computer was led by the hand, or weaker than its level', async () => {
  const end = async (gid: string, moves: string[]) => {
    await client.request(`${handler}.mmEnd`, { gid, action: 'resign', mmMoves: toStep4List(moves) })
    return client.api('do=chess&op=ai_rank_set', { gid, level_id: '2' })
  }
  const foreign = await startGame()
  // "i9i8" stands in the line as the computer's move, though the service never played it. The game
  // goes on, but can't count.
  await ask(['h2e2', 'i9i8', 'b2b3'], foreign)
  await nextMove(1)
  expect(await end(foreign, ['h2e2', 'i9i8', 'b2b3'])).toEqual(refused(40000))
  // Started at level 5, while `ask` sends the setting of level 3.
  const weak = await startGame(5)
  await ask(['h2e2'], weak)
  await nextMove(2)
  expect(await end(weak, ['h2e2'])).toEqual(refused(40000))
  // The same resignation in a game without such a flaw counts, which shows that the refusals above
  // weren't due to the loss.
  const fair = await startGame()
  await ask(['h2e2'], fair)
  await nextMove(3)
  expect(await end(fair, ['h2e2'])).toEqual(refused(0))
})

it('warns of a repetition and ends it as a draw', async () => {
  const gid = await startGame()
  const moves: string[] = []
  // The computer's chariot goes out and back, as the user's does below, so the same positions
  // return.
  playsNext(...Array.from({ length: 20 }, (_, index) => (index % 2 ? 'a8a9' : 'a9a8')))
  const blocks: unknown[] = []
  for (let round = 0; round < 20; round++) {
    moves.push(round % 2 ? 'a1a0' : 'a0a1')
    const { referee } = (await ask(moves, gid)).data!
    blocks.push(referee)
    if (referee.state === 'over') break
    moves.push((await nextMove(round + 1)).move)
    // The repetition may be completed by the computer's move too; then the end comes with the push
    // and not with the reply.
    const end = played().at(-1)?.referee
    if (end?.state === 'over') {
      blocks.push(end)
      break
    }
  }
  // Red is named as the one who repeats, although the end is a draw and no loss.
  expect(blocks).toContainEqual(expect.objectContaining({ warn: { fouler: 'red', reason: '循环局面', message: expect.stringMatching(/^您已循环局面\d次，第7次将被判和$/) } }))
  expect(blocks.at(-1)).toMatchObject({ state: 'over', over: { result: 3, reason: '循环局面判和' } })
})

it('takes draws and resignations in their time, and lets everybody leave', async () => {
  const end = (gid: string, action: string, moves: string[] = []) =>
    client.request<RefereeEnded>(`${handler}.mmEnd`, { gid, action, mmMoves: toStep4List(moves) })
  // The computer has red here, so the user who leaves is black and the result is 1, a win for red.
  const gid = await startGame(3, startFen, 'red')
  expect(await end(gid, 'resign')).toMatchObject({ data: { accepted: false, message: '初始步数太少，拒绝认输' } })
  // Thirty rounds are the 60 plies of `draw_min_plies`; one ply is far from that.
  expect(await end(gid, 'draw', ['h2e2'])).toMatchObject({ data: { accepted: false, message: '30回合内不能提和' } })
  expect(await end(gid, 'leave')).toMatchObject({ data: { accepted: true, over: { result: 1, reason: '我方强退', chessid: 0 } } })
  expect(await end('unknown', 'leave')).toEqual(refused(40400))

  // Too long a way round to be a repetition.
  const walks = [['a0a1', 'a1a2', 'a2a0'], ['a9a8', 'a8a7', 'a7a8', 'a8a9']]
  // Red's way round takes 3 moves and black's 4, so a position returns only after 12 rounds, or 24
  // plies. Ply 7, for example, is black's move 3, "a8a9". Sixty plies are just enough to offer a
  // draw.
  const long = Array.from({ length: 60 }, (_, ply) => walks[ply % 2]!.at((ply >> 1) % walks[ply % 2]!.length)!)
  const offers = await startGame()
  engine.lines = () => [{ depth: 12, score: 50, moves: ['h2e2'] }]
  expect(await end(offers, 'draw', long)).toMatchObject({ data: { accepted: false, message: '对方拒绝议和' } })
  engine.lines = () => [{ depth: 13, score: 51, moves: ['h2e2'] }]
  const ahead = await startGame()
  // After 60 plies the chariots stand on a0 and a7, so the two added moves carry both walks on.
  // Red, the user, is to move, and with 51 at depth 13 the computer agrees, where 50 at depth 12
  // was refused.
  expect(await end(ahead, 'draw', [...long, 'a0a1', 'a7a8'])).toMatchObject({ data: { accepted: true, over: { result: 3, reason: '我方求和' } } })
})

it('leaves out the move that a warning names, unless it is the only one', async () => {
  const only = async (changeMove: string, board = `${startBoardFen} b`) => {
    engine.searches.length = 0
    // Played without a gid, so the move to avoid is looked for on the board that is sent.
    await ask(['h2e2'], '', { changeMove, board })
    await expect.poll(() => engine.searches.length).toBe(1)
    return engine.searches[0]!.only
  }
  // The digits are column and row, with rows counted from black's side: "0001" goes from a9 to a8.
  // Black has 44 moves at the start, so 43 are left.
  const left = await only('0001|1')
  expect([left?.length, left?.includes('a9a8')]).toEqual([43, false])
  // "0005" would jump over black's own pawn and is no legal move, and "quit" names none; neither
  // limits the engine.
  expect([await only('0005|2'), await only('quit')]).toEqual([undefined, undefined])
  // "3040" is the king's step from d9 to e9. The chariot on a8 bars d8, so it is his only move and
  // has to stay allowed.
  expect(await only('3040', '3k5/R8/9/9/9/9/9/9/9/5K3 b')).toBeUndefined()
})

it('hands an engine nothing that it hasn’t read', async () => {
  engine.searches.length = 0
  const hostile = [
    { board: `${startBoardFen} b\nquit` }, { board: `${startBoardFen} b moves x` }, { board: '9/9/9/9/9/9/9/9/9/9 w' }, { board: '4k4/9/9/9/9/9/9/9/4R4/4K4 w' },
    { robot_setting: { level: '3\nquit' } }, { robot_setting: { ...setting(3), kaiju: 'go infinite' } }, { robot_setting: null }, { movesIndex: -1 },
  ]
  const answers = await Promise.all(hostile.map((facts) => ask(['h2e2'], '', facts)))
  // Only the second passes, because its board can be read and the words behind it are dropped. The
  // others fail on a line break, a missing king, a king that could be taken, a bad setting or a
  // negative index.
  expect(answers.map(({ errno }) => errno)).toEqual([40001, 0, ...Array(6).fill(40001)])
  await expect.poll(() => engine.searches.length).toBeGreaterThan(0)
  // A single distinct board shows that nothing from the refused requests was searched.
  expect(new Set(engine.searches.map(({ position }) => JSON.stringify(position.board))).size).toBe(1)
})

it('lets only members play the levels of members', async () => {
  const nodes = async (who: Client) => {
    engine.searches.length = 0
    // Twenty moves only set `movesIndex` here; without a gid the line itself isn't sent.
    await ask(Array(20).fill('h2e2'), '', { robot_setting: setting(10) }, who)
    await expect.poll(() => engine.searches.length).toBe(1)
    return engine.searches[0]!.nodes
  }
  // For the same level, user 1001 gets ten times the nodes of user 1002. The request isn't
  // refused, only searched less.
  expect([await nodes(client), await nodes(await signedIn(1001))]).toEqual([2500, 25_000])
})
