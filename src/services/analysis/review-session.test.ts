/*
 * Runs whole review sessions against a pretended service and a clock that moves only when a test
 * advances it. The helper builds tree, session and service together; the session's questions land
 * in a list, and answers come back through the push handler it registered. Tests load a game, run
 * it, and compare which node ids were asked, in which order, with the state afterwards. Reading
 * that list through nodes() also empties it, so each check covers only what was asked since the
 * one before.
 */
import { beforeEach, expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { AnalysisRequest } from '@/core/protocol/engine'
import type { ResultRecord } from '@/core/protocol/result'
import { itemKeys, removeItem } from '@/kit/storage'
import { startBoardFen } from '@/rules/fen'
import { startFen } from '@/rules/position'
import { MoveTreeController } from '@/rules/tree/move-tree-controller'
import type { ReportHandoff } from '@/utils/handoff'
import { ReviewSession } from './review-session'

/** Black's second move gives a chariot away; red takes it. */
const lostChariot = ['i0i1', 'i9i8', 'i1d1', 'i8d8', 'd1d8']
const local = (moves: string[], more: object = {}): ReportHandoff => ({ kind: 'local', moves, mySide: 'black', ...more })
const stored: ReportHandoff = { kind: 'chessid', chessid: 7, mySide: 'black' }
/** 炮二平五 马８进７ 马二进三, or 马２进３ for black. */
const withVariation = { fen: startFen, moves: '7747 1 0 0 7062 2 1 1 7967 3 2 2 1022 4 1 1', reduid: 5, redenginesimilar: 81 }

beforeEach(() => {
  // Sessions of stored records leave a review on the device; one left over for chessid 7 would
  // give the next test nothing to ask.
  for (const key of itemKeys()) removeItem(key)
})

/** A session with a service that answers at once, unless the test says otherwise; `leads` are red's after so many plies. */
function reviewed(leads: Record<number, number> = {}, clock = new ManualClock()) {
  const tree = new MoveTreeController()
  const asked: AnalysisRequest[] = []
  const notices: string[] = []
  // `silent` is how many coming questions are acknowledged but never answered. `dies` is the
  // length of the asked list at which getData throws and the connection is gone; since nodes()
  // empties that list, it counts from the last such call.
  const service = { connects: true, silent: 0, dies: Infinity, record: { errno: 0, message: '', data: { chessdata: withVariation } } as ResultRecord }
  let push: (push: never) => void = () => {}
  const answer = ({ reqId, currentId, movesIndex, fen, offSign }: AnalysisRequest) => {
    // Turns red's lead into the sign the request asks for: a lead of 500 goes out as -500 when
    // offSign is set. The session has to turn it back.
    const score = (leads[movesIndex] ?? 0) * (offSign ? -1 : 1)
    // Pushed before getData has returned, so a session that began to listen only after the
    // acknowledgement would miss it. The move makes the tips non-empty, without which the position
    // would still count as missing.
    push({ type: 1, score, result: [[9, score, fen.endsWith('b') ? ['b9c7'] : ['b0c2']]], movesIndex, params: { reqId, currentId } } as never)
  }
  const session = new ReviewSession({
    tree,
    clock,
    game: {
      getData: async (body) => {
        if (!body) throw new Error('nothing was asked')
        asked.push(body)
        if (asked.length >= service.dies) {
          service.connects = false
          throw new Error('closed')
        }
        if (service.silent > 0) service.silent -= 1
        else answer(body)
        return { errno: 0, message: '', data: null }
      },
      stopHighData: async () => undefined,
      onAnalyseAnalyseData: (handler) => {
        push = handler
        return () => void (push = () => {})
      },
    },
    records: { getAnalyse: async () => service.record as never },
    ensureConnected: async () => {
      if (!service.connects) throw new Error('连接失败')
    },
  })
  session.onNotice(({ message }) => notices.push(message))
  return {
    session, tree, clock, service, answer, notices,
    /** What was asked since the last call. */
    nodes: () => asked.splice(0).map(({ currentId }) => currentId).join(' '),
    last: () => asked.at(-1),
  }
}

it('finds the move that lost a chariot, and judges others in its place', async () => {
  // Red's lead jumps from 0 after three plies to 500 after four, so the fault is black's second
  // move, played from node 3.
  const { session, tree, nodes, last } = reviewed({ 4: 500, 5: 500 })
  const seen: number[] = []
  tree.onStateChange(({ stepIndex }) => seen.push(stepIndex))
  expect(await session.load(local(lostChariot))).toBe(true)
  await session.run()
  expect([nodes(), seen.join(' '), session.getState()]).toEqual([
    '0 1 2 3 4 5', '0 1 2 3 4 5', { analysing: false, done: true, progressDone: 6, progressTotal: 6, failedCount: 0 },
  ])
  const { red, black: [mistake, ...others] } = session.getRetryLists()
  expect([red, others, session.getReport()?.black.shiwu]).toEqual([[], [], 1])
  expect(mistake).toMatchObject({ id: 3, move: '车９平４', grade: { grade: '错' }, correctStep: 'b9c7' })
  // The engine's own move is worth what the position was before the fault.
  expect(await session.retryProbe(mistake, 'b9c7')).toMatchObject({ score: 0, grade: { grade: '', isCorrect: true } })
  expect(await session.retryProbe(mistake, 'a9a8')).toMatchObject({ score: 500, grade: { grade: '错', isCorrect: false } })
  expect(last()).toMatchObject({ movesIndex: 4, moves: ['i0i1', 'i9i8', 'i1d1', 'a9a8'], type: 'analyse' })
  nodes()
  // A move that can't be played is turned down before anything is asked.
  expect([await session.retryProbe(mistake, 'e5e5'), nodes()]).toEqual([null, ''])
})

it('counts for red, whoever began', async () => {
  const { session, tree } = reviewed({ 0: 20, 1: -500 })
  await session.load(local(['i9i8'], { initialFen: `${startBoardFen} b` }))
  await session.run()
  expect(tree.getNodes().map(({ score }) => score)).toEqual([20, -500])
})

it('asks twice for a missing answer, then goes on without it, and next time only for that', async () => {
  const { session, service, clock, nodes, answer, last } = reviewed()
  await session.load(stored)
  // Two silences use up both tries for node 0, 24 seconds in all; the third meets the first try
  // for node 1, which is still waiting when resume() is called.
  service.silent = 3
  const run = session.run()
  await clock.advance(11_999)
  // Taken before nodes() empties the list.
  const late = last()
  expect(nodes()).toBe('0')
  await clock.advance(1)
  await clock.advance(12_000)
  expect([nodes(), session.getState().failedCount]).toEqual(['0 1', 1])
  // The late answer carries another reqId, and must not give node 0 a score.
  if (late) answer({ ...late, reqId: 'an-1.3' })
  expect(session.tree.getNodes()[0].score).toBeNull()
  // Ends the wait for node 1 as failed without the clock moving; its second try is answered, so
  // node 0 stays the only failure.
  session.resume()
  await run
  expect([nodes(), session.getState()]).toEqual(['1 2 3 4', { analysing: false, done: true, progressDone: 5, progressTotal: 5, failedCount: 1 }])
  await session.run()
  expect([nodes(), session.getState().failedCount, clock.pending]).toEqual(['0', 0, 0])
})

it('ends where nobody can be reached, and says how much is missing', async () => {
  const { session, service, nodes } = reviewed()
  await session.load(local(lostChariot))
  // The third question, for node 2, breaks the connection and its second try can't connect. Nodes
  // 2 to 5 then count as failed without being asked: 6 - 2 = 4.
  service.dies = 3
  await session.run()
  expect([nodes(), session.getState()]).toMatchObject(['0 1 2', { done: true, failedCount: 4, progressDone: 2 }])
  Object.assign(service, { connects: true, dies: Infinity })
  await session.run()
  expect([nodes(), session.getState().failedCount]).toEqual(['2 3 4 5', 0])
})

it('goes on where it was stopped, also when it is opened again', async () => {
  const first = reviewed()
  await first.session.load(stored)
  first.service.silent = 1
  // With a score and a tip node 0 counts as known, although the score is 0, so the run begins at
  // node 1.
  first.tree.getNodes()[0].score = 0
  first.tree.getNodes()[0].tipsStep = ['7747']
  const run = first.session.run()
  await first.clock.advance(0)
  first.session.abort()
  await run
  expect([first.nodes(), first.session.getState().done, first.session.getReport()]).toEqual(['1', false, null])
  await first.session.run()
  expect([first.nodes(), first.clock.pending]).toEqual(['1 2 3 4', 0])
  first.session.destroy()

  const second = reviewed({}, first.clock)
  await second.session.load(stored)
  await second.session.run()
  // Everything came from the device, so nothing is asked, yet the run still finishes with a
  // report.
  expect([second.nodes(), second.session.getState()]).toMatchObject(['', { done: true, progressTotal: 0 }])
  expect(second.tree.getNodes()[1].computerDetail).toMatchObject([{ depth: 9, steps: ['b9c7'] }])

  // The order matters: the first pass is one millisecond past the 30 days, asks for all five
  // positions and saves them at the new time. The second then finds a fresh review, which only the
  // changed moves can rule out.
  for (const change of ['time', 'moves']) {
    if (change === 'time') await first.clock.advance(30 * 86_400_000 + 1)
    const other = reviewed({}, first.clock)
    if (change === 'moves') other.service.record.data = { chessdata: { ...withVariation, moves: '7747 1 0 0' } }
    await other.session.load(stored)
    await other.session.run()
    expect(other.nodes()).toBe(change === 'time' ? '0 1 2 3 4' : '0 1')
  }
})

it('grades the main line, whatever is on screen', async () => {
  const { session, tree, nodes, last } = reviewed({ 2: 900, 3: 900 })
  await session.load(stored)
  await session.run()
  expect(last()?.chessid).toBe(7)
  expect([nodes(), tree.getState().currentBranchIndex, session.getGame()]).toMatchObject([
    '0 1 2 3 4', 0, { players: { red: { name: '红方', uid: '5', similar: 81 }, black: { uid: '', similar: null } } },
  ])
  // Node 4 is the variation's second ply. The next run has nothing left to ask, but finishing it
  // still goes back to the main line before grading.
  tree.jumpTo(2, 4)
  expect(session.compareAt(2)?.actual.moveCn).toBe('马２进３')
  await session.run()
  expect([tree.getState().currentBranchIndex, session.getRetryLists().black]).toMatchObject([0, [{ id: 1, move: '马８进７' }]])
  expect(session.compareAt(2)?.actual.moveCn).toBe('马８进７')
})

it('leaves out the variations of a large game, and refuses one without moves', async () => {
  const { session, service, notices, nodes } = reviewed()
  const shuffle = ['7969', '7060', '6979', '6070']
  const moves = Array.from({ length: 300 }, (_, ply) => `${shuffle[ply % 4]} ${ply + 1} ${ply} ${ply}`).join(' ')
  // 300 plies in a row plus one variation from the start make 302 positions, above the limit of
  // 300. The notice counts 301 moves, and the main line has 301 positions with the start.
  service.record.data = { chessdata: { moves: `${moves} 7747 301 0 0` } }
  await session.load(stored)
  await session.run()
  expect([notices.splice(0), nodes().split(' ').length]).toEqual([['棋谱分支较多（共 301 手），AI 复盘仅分析主线'], 301])

  const load = async (handoff: ReportHandoff) => [await session.load(handoff), notices.splice(0).join()]
  expect(await load(local([]))).toEqual([false, '下棋回合数为0，不支持复盘！'])
  // With an empty message from the service, the session's own text is shown.
  service.record = { errno: 3, message: '', data: null }
  expect(await load(stored)).toEqual([false, '棋谱加载失败'])
  service.record = { errno: 0, message: '', data: { chessdata: 'x' } }
  expect(await load(stored)).toEqual([false, '棋谱数据缺失'])
})

it('loads a record as soon as it gets through', async () => {
  const { session, service, clock, notices } = reviewed()
  service.connects = false
  const loading = session.load(stored)
  // The load stays pending while there is no connection, tells the user once, and ends by itself
  // when the line is back.
  await clock.advance(2000)
  expect(notices).toEqual(['网络不太好，恢复后自动载入棋谱'])
  service.connects = true
  await clock.advance(4000)
  expect(await loading).toBe(true)
})
