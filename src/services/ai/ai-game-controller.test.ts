/*
 * Drives the controller through whole games on an AiTable, whose clock moves when a test advances
 * it. Each test makes its own table, so no game leaves anything behind for the next. The games
 * grow from short positions, cycles of moves and one long quiet walk, and the checks are on the
 * controller's state, the questions it sent and the notices and events that came of them. Moves
 * name a start and a goal square, with red's home rank as 0.
 */
import { describe, expect, it } from 'vitest'
import { parseMoveCoords } from '@/rules/move-text'
import { parsePosition } from '@/rules/position'
import { AiTable, success } from './testing/ai-table'

/**
 * The rook on a8 already bars rank 8, so b7b9 gives check along rank 9 and leaves the general no
 * square.
 */
const mateInOne = '4k4/R8/1R7/9/9/9/9/9/9/3K5 w'
/**
 * After a7a8 the general on d9 isn't in check, but d8 is covered by the rook and on e9 it would
 * face the red general down the open file. Having no move loses here, as mate does.
 */
const stalemateInOne = '3k5/9/R8/9/9/9/9/9/9/4K4 w'
/**
 * Four plies lead back to the start, and both rook moves of the cycle give check.
 */
const checking = { start: parsePosition('4k4/9/9/9/3R5/9/9/9/9/5K3 w'), moves: ['d5e5', 'e9d9', 'e5d5', 'd9e9'] }
/**
 * The same kind of four-ply cycle without any check, so neither side is to blame for the
 * repetition.
 */
const idle = { start: parsePosition('2b1k4/9/9/9/9/9/9/9/9/2BK5 w'), moves: ['c0a2', 'c9a7', 'a2c0', 'a7c9'] }

function repeated(cycle: readonly string[], length: number): string[] {
  return Array.from({ length }, (_, ply) => cycle[ply % cycle.length])
}

/** A rook walks about and a general steps aside: no capture, no check, no repetition. */
function quietGame(length: number) {
  // The files run abc on even ranks and cba on odd ones, so each square is one rook step from the
  // next: a0 b0 c0 c1 b1 a1 a2 and so on to c6.
  const squares = [0, 1, 2, 3, 4, 5, 6].flatMap((rank) => [...(rank % 2 ? 'cba' : 'abc')].map((file) => file + rank))
  // The way back leaves out both ends, which makes a closed loop of 21 + 19 = 40 squares; the
  // modulo below then never joins two squares that aren't neighbours.
  const path = [...squares, ...squares.slice(1, -1).reverse()]
  const moves = Array.from({ length }, (_, ply) => {
    const turn = ply >> 1
    return ply % 2 ? ['e9e8', 'e8e9'][turn % 2] : path[turn % path.length] + path[(turn + 1) % path.length]
  })
  return { start: parsePosition('4k4/9/9/9/9/9/9/9/9/R2K5 w'), moves }
}

describe('the engine’s move', () => {
  it('is asked for with the game as it stands and played 2 s later', async () => {
    const table = new AiTable()
    await table.start()
    // The second move is refused because it is the engine's turn by then.
    expect([await table.user('h2e2'), await table.user('b2d2')]).toEqual([true, false])
    const board = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR b'
    // The engine's notation counts files from 0 at a and rows from 0 at black's home rank, so h2e2
    // becomes 77 and 47.
    expect(table.requests).toEqual([{
      type: 'analyse',
      movesIndex: 1,
      board,
      robot_setting: { level: '3', caltime: '0', kaiju: '4|10,10|' },
      params: { isAiPlay: true, currentId: 1, sessionToken: expect.any(Number), requestGeneration: 1 },
      isCheck: 0,
      treeType: 'all_s',
      totalFenBoard: `${board} - - 1 1`,
      moves: ['7747'],
    }])
    // The two seconds run from the question, not from the answer: 300 + 1699 leaves one
    // millisecond to go, although the answer has long been there.
    await table.clock.advance(300)
    await table.engine('7062')
    await table.clock.advance(1699)
    expect(table.state).toMatchObject({ thinking: true, movesIndex: 1 })
    await table.clock.advance(1)
    expect(table.state).toMatchObject({ thinking: false, moves: ['h2e2', 'h9g7'], lastMove: parseMoveCoords('h9g7') })
    expect(table.events).toEqual(['start', 'ai h9g7'])
  })

  it('counts once, and only as the answer to the present question', async () => {
    const table = new AiTable()
    await table.start({ userSide: 'black' })
    const [{ params }] = table.requests
    // An answer must carry the parameters of the present question. A foreign session, a foreign
    // generation and no parameters at all are each passed over, and so is the wrong move index
    // after them.
    for (const wrong of [{ ...params, sessionToken: 0 }, { ...params, requestGeneration: 9 }, {}]) await table.engine({ move: 'h2e2', params: wrong })
    await table.engine({ move: 'h2e2', movesIndex: 2 })
    expect(table.clock.pending).toBe(2)
    await table.engine('h2e2')
    // The question is settled by the first fitting answer, so this second one changes nothing.
    await table.engine('b2e2')
    await table.clock.advance(2000)
    expect(table.state.moves).toEqual(['h2e2'])

    await table.user('h9g7')
    const [first, late] = table.requests
    // A restart raises the session, which makes the answers to both earlier questions obsolete,
    // even the one to a question that was still open.
    table.controller.restart()
    await table.engine('b0c2', late)
    await table.engine('b0c2', first)
    await table.clock.advance(60_000)
    expect(table.state.moves).toEqual([])
  })

  it('is replaced by a legal one when the engine fails', async () => {
    const table = new AiTable()
    await table.start()
    await table.user('h2e2')
    // This rook can't get through its own pieces, so the answer is as useless as none and a
    // substitute is played at once, without the two seconds.
    await table.engine('a0a9')
    expect(table.state.thinking).toBe(false)
    expect(table.events.at(-1)).toMatch(/^fallback/)
    table.reply = { errno: 5, message: '引擎繁忙', data: null }
    await table.user('h0g2')
    // An empty message from the service gives way to a general notice.
    table.reply = { errno: 5, message: '', data: null }
    await table.user('i0h0')
    expect(table.state).toMatchObject({ thinking: false, movesIndex: 6 })
    expect(table.notices).toEqual(['AI 着法异常，已快速应招', '引擎繁忙', 'AI 服务异常'])
    // Only the two refusals are tracked, not the impossible move.
    expect(table.tracked).toEqual(Array(2).fill('ai_move_fail reject random'))
  })

  // The engine may send a word instead of a move; case and surrounding blanks don't matter. It is
  // black here, so its loss is result 1, a win for red.
  it.each([[' CheckMate ', '绝杀'], ['none', '困毙']])('%j ends the game for the user', async (move, reason) => {
    const table = new AiTable()
    await table.start()
    await table.user('h2e2')
    await table.engine(move)
    expect(table.state).toMatchObject({ phase: 'over', thinking: false, gameOver: { result: 1, reason, userWin: true } })
  })

  // The engine plays black, and a negative score favours it. Standing at -101 it is told to vary,
  // at -100 it isn't. In the first case the service would say 0, so it is the scores that came
  // with the moves that decide.
  it.each([
    { name: 'better', scores: [-150, -150, -150, -150], changeMove: /^\d{4}\|2$/ },
    { name: 'no better', scores: [-100, -100, -100, -100], changeMove: undefined },
    { name: 'better, as the service says', found: success({ score: -101 }), changeMove: /^\d{4}\|2$/ },
    { name: 'nobody knows how', found: { errno: 1, message: '', data: { score: 0 } }, changeMove: /^\d{4}\|1$/ },
  ])('avoids a draw by repetition where it stands $name', async ({ scores, found = success({ score: 0 }), changeMove }) => {
    const table = new AiTable()
    const moves = repeated(idle.moves, 9)
    table.score = found
    if (scores) {
      await table.start({ start: idle.start })
      for (const [turn, score] of scores.entries()) {
        await table.user(moves[turn * 2])
        await table.engine({ move: moves[turn * 2 + 1], score })
        await table.clock.advance(2000)
      }
    } else {
      // A resumed line brings no scores along, so the service has to be asked for one.
      table.controller.resume({ levelRow: null, userSide: 'red', start: idle.start }, moves.slice(0, 8))
    }
    await table.user(moves[8])
    expect(table.requests.at(-1)?.changeMove).toEqual(changeMove && expect.stringMatching(changeMove))
  })
})

describe('the end of a game', () => {
  it.each([
    { name: 'mate', start: parsePosition(mateInOne), moves: ['b7b9'], end: { result: 1, reason: '绝杀', userWin: true } },
    { name: 'stalemate', start: parsePosition(stalemateInOne), moves: ['a7a8'], end: { result: 1, reason: '困毙', userWin: true } },
    { name: 'perpetual check', ...checking, moves: repeated(checking.moves, 13), end: { result: 2, reason: '长将判负', userWin: false } },
    { name: 'repetition', ...idle, moves: repeated(idle.moves, 14), end: { result: 3, reason: '循环局面判和', userWin: null } },
  ])('comes by $name', async ({ start, moves, end }) => {
    const table = new AiTable()
    await table.start({ start })
    await table.play(...moves.slice(0, -1))
    // Nothing may end the game before its last ply, or the case would pass for the wrong reason.
    expect(table.state.gameOver).toBeNull()
    await table.play(...moves.slice(-1))
    expect(table.state).toMatchObject({ phase: 'over', thinking: false, gameOver: end })
    // One question for each engine ply: 13 >> 1 is 6, as the user's last ply ends the game and no
    // question follows it.
    expect(table.requests).toHaveLength(moves.length >> 1)
  })

  it('warns the user who gives perpetual check', async () => {
    const table = new AiTable()
    await table.start({ start: checking.start })
    // Eleven plies hold six checks, and the warnings begin with the fourth.
    await table.play(...repeated(checking.moves, 11))
    expect(table.notices).toEqual([4, 5, 6].map((count) => `您已长将${count}次，第7次将被判负`))
  })

  it('comes by a draw offer that the engine can’t refuse, once it isn’t too early', async () => {
    let score: number | null = null
    const table = new AiTable({ evaluateDrawScore: () => score })
    const { start, moves } = quietGame(60)
    const config = { levelRow: null, userSide: 'red', start } as const
    // 58 and not 59 plies: after an odd number the engine would be thinking, and the offer would
    // be refused for that reason instead.
    table.controller.resume(config, moves.slice(0, 58))
    expect(table.controller.requestDraw()).toBe(false)
    table.controller.resume(config, moves)
    // The loop assigns the outer variable, which the controller reads through evaluateDrawScore.
    // For black, red's 50 is -50, just enough to decline; 51 is -51 and the offer is accepted. No
    // score counts as 0.
    for (score of [null, 50]) expect(table.controller.requestDraw()).toBe(true)
    expect([table.notices, table.state.phase]).toEqual([['对方拒绝议和', '对方拒绝议和'], 'playing'])
    score = 51
    expect(table.controller.requestDraw()).toBe(true)
    expect(table.state.gameOver).toEqual({ result: 3, reason: '我方求和', userWin: null })
  })

  it('comes by resignation: not before the first ply, but always on leaving', async () => {
    const table = new AiTable()
    await table.start()
    expect(table.controller.resign()).toBe(false)
    expect(table.controller.resign(true)).toBe(true)
    expect(table.state.gameOver).toEqual({ result: 2, reason: '我方认输', userWin: false })
    table.controller.restart()
    await table.user('h2e2')
    // The order matters: resigning ends the game, so it has to come after the two calls that are
    // refused because the engine is thinking.
    expect([table.controller.requestDraw(), table.controller.undo(), table.controller.resign()]).toEqual([false, false, true])
    await table.engine('h9g7')
    await table.clock.advance(60_000)
    expect(table.state).toMatchObject({ movesIndex: 1, gameOver: { reason: '我方认输' } })
  })
})

describe('going back and on', () => {
  it('takes back the user’s move with its answer', async () => {
    const table = new AiTable()
    await table.start()
    await table.play('h2e2', 'h9g7', 'h0g2', 'i9h9')
    expect(table.controller.undo()).toBe(true)
    expect(table.state).toMatchObject({
      moves: ['h2e2', 'h9g7'],
      position: parsePosition('rnbakab1r/9/1c4nc1/p1p1p1p1p/9/9/P1P1P1P1P/1C2C4/9/RNBAKABNR w'),
      lastMove: parseMoveCoords('h9g7'),
      undoLeft: 998,
    })
    // The second call empties the line and the third finds nothing to take back.
    expect([table.controller.undo(), table.controller.undo()]).toEqual([true, false])
  })

  it('asks the engine for another first move', async () => {
    const table = new AiTable()
    await table.start({ userSide: 'black' })
    await table.play('h2e2')
    expect(table.controller.undo()).toBe(true)
    await table.clock.advance(0)
    expect(table.state).toMatchObject({ moves: [], thinking: true })
    expect(table.requests).toHaveLength(2)
  })

  it('resumes a saved game up to its first impossible move', async () => {
    const table = new AiTable()
    // a0a9 can't be played, so the line ends before it, and i9h9 is dropped too although it
    // follows in the list.
    table.controller.resume({ levelRow: null, userSide: 'red' }, ['h2e2', 'h9g7', 'h0g2', 'a0a9', 'i9h9'])
    await table.clock.advance(0)
    expect(table.state).toMatchObject({ moves: ['h2e2', 'h9g7', 'h0g2'], thinking: true })
    expect(table.events).toEqual(['start', 'resume'])
    expect(table.requests).toMatchObject([{ movesIndex: 3, robot_setting: { level: '16' } }])
  })

  it('finds that a resumed game is over', async () => {
    const table = new AiTable()
    const { start, moves } = quietGame(120)
    // The engine has red and would be to move both on the empty line and after 120 plies. That no
    // question goes out shows that neither the start within resume() nor the finished game asks
    // it.
    table.controller.resume({ levelRow: null, userSide: 'black', start }, moves)
    expect(table.state).toMatchObject({ movesIndex: 120, gameOver: { result: 3, reason: '60回合自然限招判和' } })
    expect(table.requests).toEqual([])
  })
})
