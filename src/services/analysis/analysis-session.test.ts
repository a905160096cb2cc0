/*
 * Runs an AnalysisSession on a real move tree, with a manual clock and a stubbed service. A
 * request is merely accepted at first; lines and library moves come when a test pushes them, built
 * from a recorded request so that they name it properly. Tests mostly step through the tree or
 * change a setting, then compare which nodes were asked about and what the current node holds.
 * `asked` empties the record of requests while `request` leaves it, so the order of these two
 * calls matters.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { AnalysisRequest } from '@/core/protocol/engine'
import type { ResultRecord } from '@/core/protocol/result'
import { startBoardFen } from '@/rules/fen'
import { parseMoveCoords } from '@/rules/move-text'
import { parsePosition } from '@/rules/position'
import { MoveTreeController } from '@/rules/tree/move-tree-controller'
import { AnalysisSession } from './analysis-session'

/**
 * This says only that the question was taken; the analysis itself comes as a push.
 */
const accepted = { errno: 0, message: '', data: null }

/** A session with a clock that stands still and a service that answers when the test says so. */
function analysed(fen: string | null = startBoardFen) {
  const clock = new ManualClock()
  const tree = new MoveTreeController()
  const requests: AnalysisRequest[] = []
  const notices: string[] = []
  const tracked: string[] = []
  const ends: string[] = []
  // The stubs read these fields at each call, so a test can break or mend the connection half-way.
  const service = { reply: accepted as ResultRecord<null> | Error, isConnected: false, isOffline: false, stops: 0 }
  let push: (push: never) => void = () => {}
  const session = new AnalysisSession({
    tree,
    clock,
    game: {
      getData: async (body) => {
        // Thrown before the request is recorded, so questions lost to a broken connection don't
        // appear in `requests`.
        if (service.reply instanceof Error) throw service.reply
        if (body) requests.push(body)
        return service.reply
      },
      stopHighData: async () => {
        service.stops += 1
        // Rejects on purpose: a session that left this unhandled would make the test run fail.
        throw new Error('nobody minds')
      },
      onAnalyseAnalyseData: (handler) => {
        push = handler
        // After unsubscribing, a push goes to an empty function, so tests may still answer a
        // destroyed session.
        return () => void (push = () => {})
      },
    },
    isConnected: () => service.isConnected,
    ensureConnected: async () => {},
    isOffline: () => service.isOffline,
    track: (event, { outcome, code }) => tracked.push(`${event} ${outcome ?? code}`),
  })
  session.onNotice(({ message }) => notices.push(message))
  session.onGameEnd(({ kind }) => ends.push(kind))

  const table = {
    clock, tree, session, service, requests, notices, tracked, ends,
    /** Node and kind of all that was asked since the last call. */
    async asked() {
      // Gives promises their turn before reading, as a question may go out a few steps after the
      // change that caused it.
      await clock.advance(0)
      return requests.splice(0).map(({ currentId, isAiPlay }) => `${currentId}${isAiPlay ? ' move' : ''}`).join(', ')
    },
    async request(isAiPlay = false) {
      await clock.advance(0)
      // The newest request of the kind wins. Older ones stay in the list, so `asked` has to empty
      // it first where a test must be sure of getting a fresh one.
      const found = requests.filter((each) => each.isAiPlay === isAiPlay).at(-1)
      if (!found) throw new Error('nothing was asked')
      return found
    },
    send: (payload: unknown) => push(payload as never),
    // `fields` replaces parts of the data but not the echoed `params`; to falsify those, a test
    // passes an altered copy of the request.
    answer({ reqId, currentId, isDepth, engineIndex, isAiPlay, isStartLibrary, movesIndex }: AnalysisRequest, fields: object = {}) {
      const params = { reqId, currentId, isDepth, engineIndex, isAiPlay, isStartLibrary }
      push({ errno: 0, data: { type: 1, score: 30, result: [[17, 30, ['b2e2', 'h9g7']]], movesIndex, params, ...fields } } as never)
    },
    /** Library and engine, as the service answers a whole question. */
    async answerAll() {
      const request = await table.request()
      table.answer(request, { type: 0, result: [] })
      table.answer(request)
    },
    // Stops at the first move that is refused and then returns false.
    play: (...moves: string[]) => moves.every((move) => {
      const points = parseMoveCoords(move)
      return points && tree.tryUserMove(points)
    }),
    depth: () => session.currentNode()?.computerDetail[0]?.depth ?? 0,
    /** The moves of the line on screen. */
    line: () => tree.currentBranchIds().slice(1).map((id) => tree.getNodes()[id].step).join(' '),
  }
  // The session is listening by now, so starting the tree already makes it ask. With null the test
  // starts the tree itself.
  if (fen) tree.start(parsePosition(fen))
  return table
}

it('asks before the page around it is drawn, where nothing has to be dialled', () => {
  const { tree, service, requests } = analysed(null)
  service.isConnected = true
  tree.start()
  // Checked without awaiting anything: with a connection in place, the question must go out within
  // the same call.
  expect(requests).toHaveLength(1)
})

it('asks once for a position, and again only for what it doesn’t have', async () => {
  const { session, tree, clock, asked, answer, answerAll, request } = analysed(`${startBoardFen} b`)
  const first = await request()
  expect(first).toMatchObject({ currentId: 0, isDepth: '17', type: 'all', offSign: 1, fen: `${startBoardFen} b`, moves: [] })
  expect(session.getState().loading).toBe(true)
  await answerAll()
  // Black is to move, so the engine's 30 is shown as -30, the score as red sees it.
  expect([session.getState().loading, session.currentNode()?.score, session.currentNode()?.tipsStep]).toEqual([false, -30, ['b2e2', 'h9g7']])
  await asked()

  tree.applyStep('h9g7')
  expect(await asked()).toBe('1')
  // Node 0 has both library and engine lines by now, so returning to it asks nothing.
  tree.prev()
  await clock.advance(1000)
  expect([await asked(), session.getState().loading]).toEqual(['', false])

  session.setLibrary(2)
  // Another library means a new question, but the engine's line stays; another engine, below,
  // empties the lines as well.
  expect([await asked(), session.currentNode()?.computerDetail.length]).toEqual(['0', 1])
  session.setEngine('-1', 1)
  expect([session.currentNode()?.computerDetail.length, (await request()).isDepth]).toEqual([0, '-1'])
  // Node 0 gets one engine line of depth 16 and no library answer, which isn't enough to spare it
  // a new question on return.
  answer(await request(), { result: [[16, 5, 'b2e2']] })
  tree.next()
  tree.prev()
  await asked()
  await clock.advance(1000)
  expect(await asked()).toBe('0')
})

it('lets only the last of fast steps ask, and shows each at once', async () => {
  const { tree, clock, asked, play } = analysed()
  play('h2e2', 'h9g7', 'h0g2', 'i9h9')
  await asked()
  // Each step starts the wait afresh. Three steps 140 ms apart bring no question in 420 ms; 10 ms
  // later the last step is 150 ms old, and node 1 alone is asked about.
  for (const expected of [3, 2, 1]) {
    tree.prev()
    expect(tree.getState().stepIndex).toBe(expected)
    await clock.advance(140)
  }
  expect(await asked()).toBe('')
  await clock.advance(10)
  expect(await asked()).toBe('1')
})

it('puts late answers where they belong and drops what is outdated, doubled or foreign', async () => {
  const { session, tree, request, answer, play, depth, asked } = analysed()
  const old = await request()
  play('h2e2')
  const current = await request()
  answer(old)
  // The answer for node 0 is stored there although node 1 is on screen, and node 1 goes on
  // loading.
  expect([depth(), tree.getNodes()[0].computerDetail.length, session.getState().loading]).toEqual([0, 1, true])

  // Each of these answers has one thing wrong: the request id, depth, engine, node, error number
  // or library. None may change the node or end the loading.
  answer({ ...current, reqId: 'an1.9' })
  answer({ ...current, isDepth: '-1' })
  answer({ ...current, engineIndex: 2 })
  answer({ ...current, currentId: 7 })
  answer(current, { errno: 3 })
  answer({ ...current, isStartLibrary: 3 }, { type: 0, result: [['h9g7', 1, 1, 1, 0, 0]] })
  expect([depth(), session.currentNode()?.openbookDetail, session.getState().loading]).toEqual([0, [], true])

  answer(current)
  // A second answer of depth 8 must not replace the line of depth 17, nor its score.
  answer(current, { result: [[8, 900, 'a9a8']], score: 900 })
  expect([depth(), session.currentNode()?.score]).toEqual([17, 30])

  await asked()
  session.recompute()
  await request()
  // This answers the question from before `recompute`, so the emptied node stays empty.
  answer(current)
  expect([depth(), session.getState().loading]).toEqual([0, true])

  // The new tree has a node 0 too; the node number alone can't tell that `old` belongs to the tree
  // before it.
  tree.start()
  answer(current)
  answer(old)
  expect(depth()).toBe(0)
  session.destroy()
  answer(await request())
  expect(depth()).toBe(0)
})

it('takes a library that names no request only where its moves can be played', async () => {
  const { session, send, play } = analysed()
  play('h2e2')
  // After h2e2 it is black's turn, so red's h0g2 can't be played and the whole library is left
  // aside. Black's h9g7 fits. Neither push has `params`, which leaves the moves as the one thing
  // to judge by.
  send([{ move: 'h0g2', result: { w: 3, h: 2, l: 1 } }])
  expect(session.currentNode()?.libKind).toBeUndefined()
  send([{ move: 'h9g7', result: { w: 3, h: 2, l: 1 } }])
  expect(session.currentNode()?.openbookDetail).toMatchObject([{ moveCn: '马８进７', win: 3 }])
})

it('asks again for a missing answer, and gives up after a minute', async () => {
  const { session, clock, asked, notices, tracked, answer, request } = analysed()
  expect(await asked()).toBe('0')
  // Questions go out at 0, 20 and 40 s. At 59,999 ms the session is still loading; one more
  // millisecond ends it with a notice instead of a fourth question.
  await clock.advance(20_000)
  expect([await asked(), session.getState().slow]).toEqual(['0', true])
  await clock.advance(39_999)
  expect([await asked(), session.getState().loading]).toEqual(['0', true])
  await clock.advance(1)
  expect([session.getState().loading, session.getState().slow, notices, tracked]).toEqual([
    false, false, ['引擎繁忙，请稍后再试'], ['engine_slow give_up'],
  ])
  session.recompute()
  await clock.advance(8000)
  answer(await request())
  // The answer after 8 s also stops the timers, so nothing is left pending.
  expect([tracked.pop(), clock.pending]).toEqual(['engine_slow ok', 0])
})

it('asks a new connection for the deeper lines that the lost one owes, but leaves what was stopped alone', async () => {
  const { session, answer, answerAll, asked, request } = analysed()
  // Depth 12 is less than the 17 that was asked for, so a new connection has to ask again. After a
  // full answer, the next `resume` finds nothing owing.
  answer(await request(), { result: [[12, 30, 'b2e2']] })
  await asked()
  session.resume()
  await answerAll()
  expect(await asked()).toBe('0')
  session.resume()
  expect(await asked()).toBe('')

  session.stopAnalyse()
  // While stopped, new settings are kept without a question, and `resume` doesn't start one
  // either. `analyzeCurrent` does, with those settings.
  session.setEngineAndLibrary('-1', 1, 4)
  session.resume()
  expect(await asked()).toBe('')
  session.analyzeCurrent()
  expect(await request()).toMatchObject({ isDepth: '-1', isStartLibrary: 4 })
})

it('says at once what can’t work, and goes back to the free engine only once', async () => {
  const { session, service, clock, notices, tracked, asked } = analysed(null)
  const tell = async (change: () => void) => {
    change()
    await clock.advance(0)
    // Emptying both lists makes each result show just what its own change brought about.
    return [notices.splice(0).join(), tracked.splice(0).join(), session.getState().loading]
  }
  service.isOffline = true
  expect(await tell(() => session.tree.start())).toEqual(['当前无网络，联网后自动继续', 'engine_slow offline', false])
  service.isOffline = false
  service.reply = new Error('closed')
  // The first failed request passes in silence and loading goes on; the next failure gives the
  // notice and ends it.
  expect(await tell(() => session.recompute())).toEqual(['', '', true])
  expect(await tell(() => session.setEngine('-1', 2))).toEqual(['连接服务器失败，恢复后自动继续', 'engine_slow net', false])

  service.reply = { errno: 1, message: '请开通vip', data: null }
  expect(await tell(() => session.recompute())).toEqual(['该引擎为会员功能，已切回Orvalo,请开通vip', 'engine_fail 1', false])
  // The two requests are the one for engine 2 and the one after the switch back. Both are refused,
  // and the second refusal brings the service's message instead of another switch.
  expect([session.getState().engineLevel, session.getState().engineIndex, await asked()]).toEqual(['17', 1, '0, 0'])
})

it('has the computer play its side, once for each turn', async () => {
  const { session, request, answer, play, asked, line, tree, clock } = analysed()
  session.setAiSide('black')
  await asked()
  play('h2e2')
  const move = await request(true)
  const shown = await request()
  // The question for a move and the one for the lines on screen share a `reqId`, so `isAiPlay` is
  // what keeps their answers apart.
  expect([move.reqId, await asked()]).toEqual([shown.reqId, '1 move, 1'])
  // h2e2 isn't a move that black can make here, so it is ignored and the turn stays open for h9g7.
  // After that the turn is used up, and b9c7 comes to nothing.
  answer(move, { result: [[9, 0, 'h2e2']] })
  expect(line()).toBe('h2e2')
  answer(move, { result: [[9, 0, 'h9g7']] })
  answer(move, { result: [[9, 0, 'b9c7']] })
  answer(shown)
  expect([line(), tree.getNodes()[1].computerDetail[0].depth, await asked()]).toEqual(['h2e2 h9g7', 17, '2'])

  play('h0g2')
  const abandoned = await request(true)
  // Stepping back gives up the computer's turn, and stepping forward again doesn't restore it: the
  // answer is refused both times.
  tree.prev()
  answer(abandoned, { result: [[9, 0, 'i9h9']] })
  tree.next()
  answer(abandoned, { result: [[9, 0, 'i9h9']] })
  expect(line()).toBe('h2e2 h9g7 h0g2')

  await asked()
  // Passing true gives the computer its turn back at this node.
  session.analyzeCurrent(true)
  // A library answer (type 0) isn't played, while the type 2 answer with the same move is.
  answer(await request(true), { type: 0, result: [['i9h9', 1, 1, 1, 0, 0]], movesIndex: 11 })
  expect(line()).toBe('h2e2 h9g7 h0g2')
  answer(await request(true), { type: 2, result: [['i9h9', '', '负', '-8']], movesIndex: 11 })
  expect(line()).toBe('h2e2 h9g7 h0g2 i9h9')

  play('i0h0')
  session.stopAnalyse()
  answer(await request(true), { result: [[9, 0, 'b9c7']] })
  // Long enough for reminders to come if stopping had left their timer running.
  await clock.advance(100_000)
  expect(line()).toBe('h2e2 h9g7 h0g2 i9h9 i0h0')
})

it('reminds the computer of its move, unless it has none', async () => {
  const { session, clock, play, asked, notices, answer, request } = analysed()
  session.setAiSide('black')
  play('h2e2')
  // The lines on screen are answered, so whatever is asked after this concerns the missing move.
  answer(await request())
  await asked()
  await clock.advance(20_000)
  expect(await asked()).toBe('1 move')
  // Reminders go on every 20 s: two more by the 60 s mark, where the notice appears as well.
  await clock.advance(40_000)
  expect([await asked(), notices]).toEqual(['1 move, 1 move', ['电脑思考超时，正在重试']])

  const mating = analysed('3k5/9/9/9/9/9/9/9/4R4/R3K4 w')
  mating.session.setAiSide('black')
  mating.play('a0a9')
  expect(mating.ends).toEqual([])
  mating.play('d9d8')
  // The rook on a9 holds the top rank and the one on d1 the d file. Once the e file is empty, e8
  // would face red's king, so black is mated and no move can be awaited.
  mating.play('e1d1')
  mating.answer(await mating.request(), { result: 'checkmate', score: 30_000 })
  await mating.clock.advance(100_000)
  expect([mating.notices, mating.session.currentNode()?.score]).toEqual([[], 30_000])
})

it('tells mate from stalemate as soon as the position is there', () => {
  // The rook on a9 gives check along the top rank, the one on a8 covers d8, and e9 would also face
  // red's king.
  expect(analysed('R2k5/R8/9/9/9/9/9/9/9/4K4 b').ends).toEqual(['checkmate'])
  // The pawn on e7 blocks the e file and doesn't attack d8, so the king can still move.
  expect(analysed('3k5/9/4P4/9/9/9/9/9/9/4K4 b').ends).toEqual([])
  // No check this time, but d8 is covered by the rook and e9 faces the other king, so no move is
  // left.
  expect(analysed('3k5/R8/9/9/9/9/9/9/9/4K4 b').ends).toEqual(['stalemate'])
})

it('looks for another move than the last ones, until all were tried', async () => {
  // The general has two moves.
  const { session, answer, request } = analysed('4k4/9/9/9/9/9/9/9/9/3K5 b')
  // These are the moves that the engine may choose from, which shows what was excluded.
  const searched = async () => (await request()).searchMoves?.join(' ')
  answer(await request(), { result: [[17, 0, 'e9f9']] })
  session.forceChange()
  // e9f9 was the last best move, so e9e8 remains. Once that has been found too, both are used up
  // and the search starts over without the latest one, which gives e9f9 again.
  expect([await searched(), session.currentNode()?.tipsStep]).toEqual(['e9e8', []])
  answer(await request(), { result: [[17, 0, 'e9e8']] })
  session.forceChange()
  expect(await searched()).toBe('e9f9')
  const mated = analysed('R2k5/R8/9/9/9/9/9/9/9/4K4 b')
  mated.session.forceChange()
  expect(mated.notices).toEqual(['当前局面无可变着法'])
})

it('has the computer take its move back for another, also over a new connection', async () => {
  const { session, answer, answerAll, asked, request, line, play } = analysed()
  session.setAiSide('black')
  play('h2e2')
  answer(await request(true), { result: [[9, 0, 'h9g7']] })
  // Back at node 1 it is black's turn again, and h9g7 is the move to be replaced.
  session.tree.prev()
  session.forceChange()
  await answerAll()
  await asked()
  session.resume()
  // The exclusion has to outlast `resume`: h9g7 is turned down and the game stays at step 1 until
  // b9c7 comes.
  answer(await request(true), { result: [[9, 0, 'h9g7']] })
  expect(session.tree.getState().stepIndex).toBe(1)
  answer(await request(true), { result: [[9, 0, 'b9c7']] })
  expect(line()).toBe('h2e2 b9c7')
})
