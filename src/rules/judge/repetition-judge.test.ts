/*
 * Plays short repeating lines against a `RepetitionJudge` and compares its answers with expected
 * verdicts. `judgeOf` sets a judge on a position and collects its trace; `follow` then asks about
 * ever longer beginnings of a line, as a game in progress would, so index i of `verdicts` belongs
 * to ply i + 1. Later tests lead one judge through a changed line, a kernel failure and fresh
 * resets. The last test covers the bounded foul trace on its own.
 */
import { describe, expect, it } from 'vitest'
import type { Side } from '../board'
import { parsePosition } from '../position'
import { appendFoulTrace } from './foul-trace'
import { RepetitionJudge, type JudgeVerdict } from './repetition-judge'

const checking = { fen: '4k4/9/9/9/3R5/9/9/9/9/5K3 w', cycle: ['d5e5', 'e9d9', 'e5d5', 'd9e9'] }
const idle = { fen: '2b1k4/9/9/9/9/9/9/9/9/2BK5 w', cycle: ['c0a2', 'c9a7', 'a2c0', 'a7c9'] }

/**
 * `length` counts plies, not rounds: 13 plies of a cycle of four are three rounds and the first
 * move of a fourth.
 */
function repeated(cycle: readonly string[], length: number): string[] {
  return Array.from({ length }, (_, index) => cycle[index % cycle.length])
}

function judgeOf(fen: string) {
  const trace: string[] = []
  const judge = new RepetitionJudge((text) => trace.push(text))
  judge.reset(parsePosition(fen))
  // An odd number of moves means that red moved last, which holds only for lines that red begins.
  const ask = (moves: readonly string[], userSide: Side = 'red') => judge.judge(moves, moves.length % 2 ? 'red' : 'black', userSide)
  return { judge, trace, ask }
}

/** What is said to each ply of a line. */
function follow({ fen, moves }: { fen: string; moves: readonly string[] }, userSide?: Side) {
  const judged = judgeOf(fen)
  return { ...judged, verdicts: moves.map((_, ply) => judged.ask(moves.slice(0, ply + 1), userSide)) }
}

const none: JudgeVerdict = { kind: 'none' }

describe('RepetitionJudge', () => {
  it('warns the user who gives perpetual check, then ends the game', () => {
    const warning = (count: number, changeMove: string): JudgeVerdict =>
      ({ kind: 'warn', reason: '长将', result: 2, message: `您已长将${count}次，第7次将被判负`, changeMove })
    const game = { fen: checking.fen, moves: repeated(checking.cycle, 13) }
    const { verdicts } = follow(game)
    // At ply 7 the positions repeat from ply 0 with period 4, so the count is ceil(7 / 2) = 4 and
    // the move to change is `moves[7 + 1 - 4]`, d5e5, written 3444. Black's plies in between get
    // `none`, because only red offends.
    expect(verdicts).toEqual([
      ...Array<JudgeVerdict>(6).fill(none), warning(4, '3444|1'), none, warning(5, '4434|1'), none, warning(6, '3444|1'), none,
      { kind: 'over', result: 2, reason: '长将判负' },
    ])
    // Index 8 is a move of red's, so with black as the user the warning stays but its message is
    // left out.
    expect(follow(game, 'black').verdicts[8]).toEqual({ kind: 'warn', reason: '长将', result: 2, changeMove: '4434|1' })
  })

  // The loss comes after three whole rounds, whatever their length, and never without the last warning.
  it.each([
    { name: 'a rook that checks over three files', fen: '3k5/9/9/9/4R4/9/9/5p3/9/5K3 w',
      round: ['e5d5', 'd9e9', 'd5e5', 'e9f9', 'e5f5', 'f9e9', 'f5e5', 'e9d9'], over: 25, loser: 2 },
    { name: 'a round that passes each position twice', fen: '6b2/5k3/9/9/4N4/9/9/9/4K4/9 w',
      round: ['e5g6', 'f8f7', 'g6e5', 'f7f8', 'e5g6', 'f8f7', 'g6e5', 'f7f8', 'e5d7', 'f8f7', 'd7e5', 'f7f8', 'e5d7', 'f8f7', 'd7e5', 'f7f8'],
      over: 49, loser: 2 },
    { name: 'one round, then another for ever', fen: '6b2/5k3/9/9/4N4/9/9/9/4K4/9 w',
      before: ['e5g6', 'f8f7', 'g6e5', 'f7f8', 'e5d7', 'f8f7', 'd7e5', 'f7f8'], round: ['e5g6', 'f8f7', 'g6e5', 'f7f8'], over: 21, loser: 2 },
  ])('judges $name', ({ fen, before = [], round, over, loser }) => {
    const { verdicts } = follow({ fen, moves: [...before, ...repeated(round, 60)] })
    const end = verdicts.findIndex(({ kind }) => kind === 'over')
    expect([end + 1, verdicts[end]]).toEqual([over, { kind: 'over', result: loser, reason: expect.stringMatching(/判负$/) }])
    // Two entries back is the loser's own previous move.
    expect(verdicts[end - 2]).toMatchObject({ kind: 'warn', message: expect.stringContaining('6次，第7次将被判负') })
  })

  it('judges whoever checks for ever in rounds of which no three are alike', () => {
    const rounds = [['e5g6', 'f8f7', 'g6e5', 'f7f8'], ['e5d7', 'f8f7', 'd7e5', 'f7f8']]
    const moves = [...'0110100110010110'].flatMap((round) => rounds[Number(round)])
    const { verdicts } = follow({ fen: '6b2/5k3/9/9/4N4/9/9/9/4K4/9 w', moves })
    const end = verdicts.findIndex(({ kind }) => kind === 'over')
    // Both rounds bring the horse back to e5 with their third ply, so that position stands at
    // plies 3, 7, … 51, which is 13 times, and ceil(13 / 2) = 7. At ply 47, four entries earlier,
    // it had stood 12 times, which gives six.
    expect([end + 1, verdicts[end]]).toEqual([51, { kind: 'over', result: 2, reason: '长将判负' }])
    expect(verdicts[end - 4]).toMatchObject({ kind: 'warn', message: '您已长将6次，第7次将被判负' })
  })

  it('draws a repetition without offence, also where a check is answered', () => {
    const { verdicts } = follow({ fen: idle.fen, moves: repeated(idle.cycle, 14) })
    expect(verdicts.slice(6, 9)).toEqual([
      expect.objectContaining({ kind: 'warn', message: '您已循环局面4次，第7次将被判和' }),
      { kind: 'warn', reason: '循环局面', result: 3, changeMove: '2002' },
      { kind: 'warn', reason: '循环局面', result: 3, message: '您已循环局面5次，第7次将被判和', changeMove: '0729' },
    ])
    // At ply 13 the count is seven already, but a draw also needs a normalised length of 14.
    expect(verdicts.slice(12)).toEqual([expect.objectContaining({ kind: 'warn' }), { kind: 'over', result: 3, reason: '循环局面判和' }])

    // Red's i5i7 checks over the cannon on h7, and h7h5 answers it. The chariot on d6 attacked the
    // horse on d5 before that reply too, so the reply begins no chase.
    const answered = judgeOf('7N1/9/4k4/3r5/3N3cC/8c/9/4B4/3KA4/3A5 b')
    const round = repeated(['h5h7', 'i5i7', 'h7h5', 'i7i5'], 14)
    // Black begins here, so even indexes are black's and `ask` would name the wrong side.
    const last = round.map((_, ply) => answered.judge.judge(round.slice(0, ply + 1), ply % 2 ? 'red' : 'black', 'red')).at(-1)
    expect(last).toMatchObject({ kind: 'over', result: 3 })
  })

  it('judges the line that it is given, also after moves were taken back or asked about twice', () => {
    const fen = '9/9/5k3/9/9/9/9/4K4/8R/9 w'
    const threatening = repeated(['i1a1', 'f7f8', 'a1i1', 'f8f7'], 13)
    const { ask } = follow({ fen, moves: repeated(['e2e1', 'f7f8', 'e1e2', 'f8f7'], 12) })
    // The first question holds one move while the kernel has played twelve others, so it must undo
    // them all before it plays on.
    const verdicts = threatening.map((_, ply) => ask(threatening.slice(0, ply + 1)))
    expect(verdicts).toEqual(follow({ fen, moves: threatening }).verdicts)
    // Asking again undoes and replays the last move, so the same verdict comes back.
    expect([verdicts[12], ask(threatening)]).toEqual(Array(2).fill({ kind: 'over', result: 2, reason: '长杀判负' }))
  })

  it('goes on by the texts of moves when the kernel fails, until the next game', () => {
    const digits = ['4434', '4030', '3444', '3040']
    const { judge, trace, ask } = judgeOf(idle.fen)
    // These are the idle cycle's moves as digits, which the kernel can't read. Eight plies are the
    // fewest in which the legacy judge finds a repetition.
    const moves = repeated(['2907', '2002', '0729', '0220'], 8)
    expect(ask(moves)).toMatchObject({ kind: 'warn', reason: '循环局面' })
    expect(trace[0]).toBe('kernel disabled: bad move 2907')
    judge.reset(parsePosition('4x4/9/9/9/9/9/9/9/9/4K4'))
    expect([trace.at(-1), ask(digits)]).toEqual(['kernel disabled: reset no piece: x', none])
    judge.reset()
    // Emptied in place, because the judge's callback goes on pushing to this same array.
    trace.length = 0
    expect([ask(['h2e2']), trace]).toEqual([none, []])
  })
})

it('keeps the last 400 lines of the trace', () => {
  const lines = appendFoulTrace(Array.from({ length: 400 }, (_, index) => `line ${index}`), 'text', Date.UTC(2026, 0, 1, 3, 4, 5, 6))
  expect([lines.length, lines[0], lines.at(-1)]).toEqual([400, 'line 1', '03:04:05.006 text'])
})
