/*
 * Walks an OpeningTreeSession through positions while a fake service holds each request for moves
 * open until the test settles it. openTree wires the session to that service, a manual clock and a
 * table of scores, and hands back what they record. Requests land in `asked` in the order they
 * were made, so an index there names one request. They go out only after an awaited connection, so
 * a test awaits arrived() between a step on the walk and a look at `asked`.
 */
import { expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { errnoBusy, errnoFailed, errnoOk } from '@/core/protocol/errno'
import type { TreeGame, TreeMove } from '@/core/protocol/trees'
import { parsePosition, startFen, startPosition, type Position } from '@/rules/position'
import { OpeningTreeSession, type TreeSource } from './opening-tree-session'

const cannon = '7747'
/**
 * Starts at x 1, y 0, on black's side, though red is to move: nodeTotalFen needs just a piece on
 * the starting point and doesn't check whose turn it is.
 */
const horse = '1022'
const afterCannon = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b'

const moveRow = (move: string, w: number, h = 0, l = 0): TreeMove => ({ move, result: { w, h, l }, kj: '', nums: 0 })
/**
 * The service writes h2e2 where the session uses 7747: file h is x 7, and rank 2 is y 7 because y
 * counts down from black's side. The row with move x can't be parsed, so readLayer drops it and
 * two moves remain.
 */
const rootRows = [moveRow('h2e2', 60, 30, 10), moveRow('c3c4', 1), { ...moveRow('', 5), move: 'x' }]
const masters: TreeSource = { cateType: 'players', infoUid: 0, role: 'r' }

const game: TreeGame = {
  chessid: 1, title: '', chesstime: 0, addtime: 0, movesLength: 30, result: 1, redname: '甲', blackname: '乙', roomType: '', onlinesource: 9,
}
const ok = <T>(data: T) => ({ errno: errnoOk, message: '', data })
/** Whatever was asked and answered has arrived. */
const arrived = () => new Promise((resolve) => setTimeout(resolve))

/** A service whose moves come when the test wants them. */
function openTree(source = masters, root?: Position) {
  const asked: { fen: string; answer(rows: TreeMove[]): Promise<unknown>; refuse(message: string, errno?: number): Promise<unknown>; lose(): Promise<unknown> }[] = []
  const scores: Record<string, number> = {}
  // A failed reply still carries a score of 0, so the test of the kept score would see 0 instead
  // of 30 if the session took it for a real one.
  const getScore = vi.fn(async ({ board }: { board: string; movesIndex?: number } = { board: '' }) =>
    board in scores ? ok({ score: scores[board] }) : { errno: errnoFailed, message: '', data: { score: 0 } })
  const getChessesByFen = vi.fn(async ({ page }: { page: number }) => (page === 1 ? { rows: [game], finished: false } : { rows: [], finished: true }))
  const clock = new ManualClock()
  const session = new OpeningTreeSession({
    clock,
    trees: {
      getUserTree: ({ fen } = { type: 'players', infoUid: 0, role: 'r', fen: '' }) =>
        new Promise((resolve, reject) => {
          // Recorded as soon as the session asks, and left open until the test settles it. The
          // three functions then wait a timer turn, so the session has dealt with the outcome when
          // the test goes on.
          asked.push({
            fen,
            answer: (data) => (resolve(ok(data)), arrived()),
            refuse: (message, errno = errnoFailed) => (resolve({ errno, message, data: [] }), arrived()),
            lose: () => (reject(new Error('timeout')), arrived()),
          })
        }),
      getQpzj: async () => ok([]),
      getChessesByFen,
    },
    engine: { getScore },
    ensureConnected: async () => {},
  })
  const notices: string[] = []
  session.onNotice(({ message }) => notices.push(message))
  session.init(source, root)
  const moves = () => session.getState().items.map(({ moveCn }) => moveCn)
  return { session, clock, asked, notices, scores, getScore, getChessesByFen, moves }
}

it('asks for each position once, on a walk back and forward', async () => {
  const { session, asked, moves } = openTree()
  await arrived()
  expect(asked.map(({ fen }) => fen)).toEqual([`${startFen} - - 0 0`])
  await asked[0].answer(rootRows)
  expect(moves()).toEqual(['炮二平五', '兵七进一'])
  session.selectNode(1)
  // The request for the new position is still under way. Its place is marked as loading, so coming
  // back with goNext doesn't ask a second time.
  session.goPrev()
  expect(session.getState()).toMatchObject({ activeIndex: 1, canPrev: false })
  session.goNext()
  await arrived()
  // An empty list is an answer too: the layer is [] and no longer null, so later visits ask
  // nothing.
  await asked[1].answer([])
  session.goPrev()
  session.goNext()
  expect([asked.length, moves(), session.getState().loading]).toEqual([2, [], false])

  // A move other than the one ahead replaces the old continuation with a new place, hence a third
  // request.
  session.goPrev()
  session.tryUserMove({ from: { x: 7, y: 7 }, to: { x: 4, y: 7 } })
  await arrived()
  expect([asked.length, asked[2].fen]).toEqual([3, `${afterCannon} - - 1 1`])
})

it('shows the moves of a position that was left before they came', async () => {
  const { session, asked, moves } = openTree()
  await arrived()
  session.tryUserMove({ from: { x: 7, y: 7 }, to: { x: 4, y: 7 } })
  await arrived()
  await asked[0].answer(rootRows)
  expect(moves()).toEqual([])
  session.goPrev()
  expect(moves()).toEqual(['炮二平五', '兵七进一'])
})

it('leaves no position without its moves when the service has failed', async () => {
  const { session, asked, notices, moves } = openTree()
  await arrived()
  await asked[0].lose()
  expect([session.getState().loadError, notices]).toEqual([true, ['网络异常，请稍后重试']])
  session.reload()
  await arrived()
  await asked[1].answer(rootRows)
  session.goNext()
  await arrived()
  session.goPrev()
  await asked[2].refuse('开通VIP可查看')
  // Nobody is told about a position that he has left.
  expect([session.getState().loadError, notices.length]).toEqual([false, 1])
  // The refused place has neither moves nor a request under way, so stepping onto it again asks
  // anew. This refusal has no message, which brings in the fixed text.
  session.goNext()
  await arrived()
  await asked[3].refuse('')
  expect([session.getState().loadError, notices.at(-1)]).toEqual([true, '开局树查询失败'])
  session.reload()
  await arrived()
  await asked[4].answer([moveRow('h9g7', 3)])
  expect(moves()).toEqual(['马８进７'])
})

it('asks a busy service again for as long as somebody waits', async () => {
  const { session, clock, asked, notices, moves } = openTree()
  await arrived()
  await asked[0].refuse('请稍候', errnoBusy)
  expect(session.getState()).toMatchObject({ loading: true, loadError: false })
  await clock.advance(2000)
  await asked[1].answer(rootRows)
  expect([moves(), notices]).toEqual([['炮二平五', '兵七进一'], []])
  session.goNext()
  await arrived()
  await asked[2].refuse('请稍候', errnoBusy)
  // The session notices this only after its pause, so the clock must run on before a count of 3
  // proves that the repetition has stopped.
  session.destroy()
  await clock.advance(2000)
  expect(asked).toHaveLength(3)
})

it('refuses what can’t be played', async () => {
  const { session } = openTree()
  const played = [
    { from: { x: 7, y: 2 }, to: { x: 4, y: 2 } },
    { from: { x: 4, y: 9 }, to: { x: 4, y: 7 } },
    { from: { x: 5, y: 5 }, to: { x: 5, y: 4 } },
  ].map((move) => session.tryUserMove(move))
  expect([played, session.hasMoves()]).toEqual([[false, false, false], false])
})

it('begins where another page has sent it, with the clocks of the walk', async () => {
  const capture = '9/3k5/9/9/4p4/4P4/9/9/9/5K3'
  const { session, getScore } = openTree(masters, parsePosition(`${capture} b`))
  expect(session.nodeTotalFen('4445')).toBe('9/3k5/9/9/9/4p4/9/9/9/5K3 w - - 0 1')
  session.tryUserMove({ from: { x: 4, y: 4 }, to: { x: 4, y: 5 } })
  session.tryUserMove({ from: { x: 5, y: 9 }, to: { x: 5, y: 8 } })
  expect(session.currentTotalFen()).toMatch(/ b - - 1 1$/)
  await arrived()
  // With black to move at the root the index starts at 1 instead of 0. It is fixed before the
  // connection is awaited, so three quick steps still send 1, 2 and 3.
  expect(getScore.mock.calls.map(([body]) => body)).toMatchObject([{ movesIndex: 1 }, { movesIndex: 2 }, { movesIndex: 3 }])
})

it('keeps the score of the position before until there is another', async () => {
  const { session, scores } = openTree()
  scores[startFen] = 30
  session.startFrom(startPosition)
  await arrived()
  expect(session.getState().score).toBe(30)
  // This position has no entry in `scores` yet, so getState falls back to the last known score
  // along the walk. The later reload asks again because the place's own score is still null.
  session.tryUserMove({ from: { x: 7, y: 7 }, to: { x: 4, y: 7 } })
  await arrived()
  expect(session.getState().score).toBe(30)
  scores[afterCannon] = -12
  session.reload()
  await arrived()
  expect(session.getState().score).toBe(-12)
})

it('lists games after a move until a page is empty', async () => {
  const { session, getChessesByFen } = openTree({ cateType: 'player', infoUid: 7, role: 'b' })
  expect(await session.fetchRelatedChesses(cannon, 1)).toEqual({ rows: [game], finished: false })
  expect(await session.fetchRelatedChesses(horse, 2)).toEqual({ rows: [], finished: true })
  expect(getChessesByFen).toHaveBeenCalledWith({ fen: `${afterCannon} - - 1 1`, type: 'player', infoUid: 7, role: 'b', page: 1 })
})
