/*
 * Plays whole games on a test table whose referee service is stubbed, and checks who decides: the
 * service while it answers, the app's own rules when it is silent, refuses or is switched off.
 * `start` and `end` set the answers to registration and to the user's wishes, `table.reply` the
 * one to an engine request. Time moves only through the table's clock, so the limits of 3 s and
 * 1.5 s are tested to the millisecond.
 */
import { describe, expect, it } from 'vitest'
import type { RefereeEnd, RefereeStart } from '@/core/protocol/engine'
import type { ResultRecord } from '@/core/protocol/result'
import { parsePosition, type Position } from '@/rules/position'
import { AiTable, level, success } from '../testing/ai-table'

const rules = { draw_step: 1, draw_min_plies: 60, draw_ai_score: -50, natural_limit_plies: 120 }
const registered = success({ gid: 'a-1', enforce: true, rules })
/**
 * The rook on a8 holds the rank below the black king on e9, so b7b9 gives check along the top rank
 * and mates.
 */
const mateInOne = parsePosition('4k4/R8/1R7/9/9/9/9/9/9/3K5 w')
const checking = { start: parsePosition('4k4/9/9/9/3R5/9/9/9/9/5K3 w'), moves: ['d5e5', 'e9d9', 'e5d5', 'd9e9'] }
/**
 * The four plies lead back to the start, so index 12 (12 % 4 = 0) is d5e5 again: red's seventh
 * check in a row, and the same position for the fourth time.
 */
const repeatedCheck = Array.from({ length: 13 }, (_, ply) => checking.moves[ply % 4])
/**
 * Black wins here, while the app would give red the mate (result 1). That shows whose verdict was
 * taken.
 */
const over = { result: 2, reason: '判负', chessid: 77, flags: [] }

interface ServiceAnswers {
  start?: ResultRecord | Promise<ResultRecord>
  end?: ResultRecord | Error
}

class RefereedTable extends AiTable {
  readonly started: RefereeStart[] = []
  readonly ended: RefereeEnd[] = []

  constructor({ start = registered, end = new Error('offline') }: ServiceAnswers = {}) {
    super({
      serverReferee: {
        enabled: () => true,
        saved: () => ({ gid: 'saved-1', rules }),
        mmStart: async (body) => {
          this.started.push(body)
          return start
        },
        mmEnd: async (body) => {
          this.ended.push(body)
          // An `Error` stands for a lost connection and is thrown; a record is an answer, even
          // when it refuses.
          if (end instanceof Error) throw end
          return end
        },
      },
    })
  }
}

describe('registration', () => {
  it('comes with every request', async () => {
    const table = new RefereedTable()
    await table.start()
    await table.user('h2e2')
    expect(table.started).toMatchObject([{ level: level.index, computer: 'black', client: 'velk', uniacid: 23 }])
    // The service's notation has column and row of both squares, with rows counted from the top:
    // h2 is column 7, row 9 - 2 = 7, and e2 is column 4, row 7, so h2e2 becomes "7747".
    expect(table.requests).toMatchObject([{ referee: 1, gid: 'a-1', mmMoves: ['7747'] }])
    expect(table.controller.getRefereeRules()).toEqual(rules)
  })

  it.each([
    ['refused', { errno: 1, message: '', data: null }],
    ['not enforced', success({ gid: 'a-1', rules })],
    ['without a proper id', success({ gid: 'A-1', enforce: true, rules })],
  ])('leaves the game to the app when it is %s', async (_, start) => {
    const table = new RefereedTable({ start })
    await table.start()
    await table.user('h2e2')
    expect([table.controller.getRefereeGid(), table.requests[0].referee]).toEqual(['', undefined])
  })

  it('holds the first request up for 3 s at most', async () => {
    let register: (reply: ResultRecord) => void = () => {}
    const table = new RefereedTable({ start: new Promise((resolve) => (register = resolve)) })
    // The user has black, so the engine is to move at once and its request has to wait for the
    // registration.
    await table.start({ userSide: 'black' })
    await table.clock.advance(2999)
    expect(table.requests).toHaveLength(0)
    await table.clock.advance(1)
    // Too late: the request has gone out without an id, and the game stays with the app although
    // the service now agrees.
    register(registered)
    await table.clock.advance(0)
    expect([table.requests.length, table.controller.getRefereeGid()]).toEqual([1, ''])
  })

  it('is that of the saved game when one is resumed', async () => {
    const table = new RefereedTable()
    table.controller.resume({ levelRow: null, userSide: 'red' }, ['h2e2'])
    await table.clock.advance(0)
    // The resumed game asks for no new registration; its first request already has the saved id.
    expect([table.started, table.requests[0].gid]).toEqual([[], 'saved-1'])
  })
})

describe('an end that the app finds', () => {
  const play = async (start: Position, moves: string[], userSide: 'red' | 'black' = 'red') => {
    const table = new RefereedTable()
    await table.start({ start, userSide })
    // Everything but the last ply is played here. The test makes that one itself, since it is the
    // ply that ends the game.
    await table.play(...moves.slice(0, -1))
    return { table, last: moves[moves.length - 1] }
  }

  it('stands after 1.5 s without a word', async () => {
    const { table, last } = await play(mateInOne, ['b7b9'])
    await table.user(last)
    await table.clock.advance(1499)
    // The end is already found but held, so the game still shows as waiting for an answer.
    expect(table.state).toMatchObject({ phase: 'playing', thinking: true })
    await table.clock.advance(1)
    expect(table.state).toMatchObject({ phase: 'over', thinking: false, gameOver: { result: 1, reason: '绝杀' } })
    expect(table.tracked).toEqual(['ai_referee_timeout'])
  })

  it.each([
    { says: 'over', reply: success({ referee: { state: 'over', idx: 1, over } }), end: { ...over, flags: undefined, userWin: false, byServer: true } },
    { says: 'off', reply: success({ referee: { state: 'off' } }), end: { result: 1, reason: '绝杀', userWin: true } },
    { says: 'nothing', reply: { errno: 1, message: '忙', data: null }, end: { result: 1, reason: '绝杀', userWin: true } },
  ])('is decided at once when the service says $says', async ({ reply, end }) => {
    const { table, last } = await play(mateInOne, ['b7b9'])
    table.reply = reply
    await table.user(last)
    // No notice even for the refusal with a message: with an end held, the refusal only lets that
    // end stand.
    expect([table.state.gameOver, table.notices]).toEqual([end, []])
  })

  it('ends the game once, whoever says so first', async () => {
    const { table, last } = await play(mateInOne, ['b7b9'])
    await table.user(last)
    await table.engine('checkmate')
    const { gameOver } = table.state
    expect(gameOver).toMatchObject({ reason: '绝杀' })
    await table.clock.advance(60_000)
    // `toBe` compares the object itself, so a second end with equal contents would fail too.
    expect(table.state.gameOver).toBe(gameOver)
  })

  it('is withdrawn when the service lets the game go on', async () => {
    const { table, last } = await play(checking.start, repeatedCheck)
    table.reply = success({ referee: { state: 'play', idx: 13, warn: { message: '请变招' } } })
    await table.user(last)
    // The index is the number of plies when the engine was asked: 13 after the user's thirteenth
    // ply.
    await table.engine({ move: 'e9d9', referee: { state: 'play', idx: 13 } })
    // Far beyond the 1.5 s, so a held end that was not dropped would show up here.
    await table.clock.advance(60_000)
    expect(table.state).toMatchObject({ phase: 'playing', movesIndex: 14 })
    expect(table.notices).toEqual(['请变招'])
  })

  it('may be near though the engine’s move comes before the warning', async () => {
    const table = new RefereedTable()
    await table.start()
    let answer: (reply: ResultRecord) => void = () => {}
    table.reply = new Promise((resolve) => (answer = resolve))
    await table.user('h2e2')
    // Longer than the engine's minimum delay at this table, so the move is played as soon as it is
    // pushed.
    await table.clock.advance(2500)
    await table.engine({ move: 'h9g7', referee: { state: 'play', idx: 1 } })
    expect(table.state).toMatchObject({ movesIndex: 2, thinking: false })
    answer(success({ referee: { state: 'play', idx: 1, warn: { message: '请变招' } } }))
    await table.clock.advance(0)
    expect(table.notices).toEqual(['请变招'])
  })

  it('may come with the engine’s move', async () => {
    const { table, last } = await play(checking.start, repeatedCheck, 'black')
    // The engine was asked after 12 plies, hence index 12, though its move is the thirteenth. It
    // has red here, so result 2 is a win for the user.
    await table.engine({ move: last, referee: { state: 'over', idx: 12, over } })
    await table.clock.advance(2000)
    expect(table.state.gameOver).toMatchObject({ reason: '判负', userWin: true, chessid: 77 })
  })
})

describe('what the user asks for', () => {
  const accepted = success({ accepted: true, message: '', why: '' })
  const refused = success({ accepted: false, message: '', why: 'refused' })
  const loss = { result: 2, reason: '我方认输', userWin: false }

  // Without an answer a draw offer comes to nothing, because it needs consent, but a resignation
  // or a leave ends the game locally, without `byServer`. Results are by side: 2 is a loss for the
  // user with red, 3 a draw.
  it.each([
    { action: 'draw', end: new Error('offline'), notice: '网络异常，求和未送达，请稍后再试' },
    { action: 'draw', end: refused, notice: '对方拒绝议和' },
    { action: 'draw', end: accepted, gameOver: { result: 3, reason: '我方求和', userWin: null, byServer: true, chessid: 0 } },
    { action: 'resign', end: new Error('offline'), gameOver: loss },
    { action: 'resign', end: refused, notice: '初始步数太少，拒绝认输' },
    { action: 'resign', end: accepted, gameOver: { ...loss, byServer: true, chessid: 0 } },
    { action: 'leave', end: { errno: 1, message: '', data: null }, gameOver: { ...loss, reason: '我方强退' } },
  ])('$action: $notice$gameOver.reason', async ({ action, end, notice, gameOver = null }) => {
    const table = new RefereedTable({ end })
    await table.start()
    const { controller } = table
    const waiting: boolean[] = []
    controller.onStateChange(({ thinking }) => waiting.push(thinking))
    expect(action === 'draw' ? controller.requestDraw() : controller.resign(action === 'leave')).toBe(true)
    // No move is taken while the service's answer is awaited; at the end of the test one is,
    // unless the game is over.
    expect(await table.user('h2e2')).toBe(false)
    expect(waiting.slice(0, 2)).toEqual([true, false])
    expect([table.ended, table.state.gameOver, table.notices]).toEqual([[{ gid: 'a-1', action, mmMoves: [] }], gameOver, notice ? [notice] : []])
    expect(await table.user('h2e2')).toBe(!gameOver)
  })

  it('goes on from the service’s moves when they differ', async () => {
    const table = new RefereedTable({ end: success({ accepted: false, message: '不同步', why: 'resync', mmMoves: ['7747', '7062', '7967', '0000'] }) })
    await table.start()
    await table.play('h2e2', 'h9i7')
    table.controller.resign()
    await table.clock.advance(0)
    // The service has h9g7 where the app had h9i7, and its line replaces the local one. "0000"
    // would go from a square to itself and isn't taken over. Three plies remain, so black, the
    // engine's side, is to move and is asked at index 3.
    expect(table.state).toMatchObject({ moves: ['h2e2', 'h9g7', 'h0g2'], thinking: true })
    expect([table.events.at(-1), table.requests.at(-1)?.movesIndex]).toEqual(['resync', 3])
    expect(table.notices).toEqual(['不同步', '棋局已与服务器同步'])
  })
})
