import { describe, expect, it } from 'vitest'
import type { Side } from '../board'
import { parsePosition } from '../position'
import { appendFoulTrace } from './foul-trace'
import { RepetitionJudge, type JudgeMode, type JudgeVerdict } from './repetition-judge'

const checking = { fen: '4k4/9/9/9/3R5/9/9/9/9/5K3 w', cycle: ['d5e5', 'e9d9', 'e5d5', 'd9e9'] }
const idle = { fen: '2b1k4/9/9/9/9/9/9/9/9/2BK5 w', cycle: ['c0a2', 'c9a7', 'a2c0', 'a7c9'] }

function repeated(cycle: string[], length: number): string[] {
  return Array.from({ length }, (_, index) => cycle[index % cycle.length])
}

function judgeOf(fen: string, mode?: JudgeMode) {
  const trace: string[] = []
  const judge = new RepetitionJudge(mode, (text) => trace.push(text))
  judge.reset(parsePosition(fen))
  const ask = (moves: string[], userSide: Side = 'red') => judge.judge(moves, moves.length % 2 ? 'red' : 'black', userSide)
  return { judge, trace, ask }
}

function follow({ fen, cycle }: typeof checking, plies: number, userSide?: Side, mode?: JudgeMode) {
  const judged = judgeOf(fen, mode)
  const verdicts = Array.from({ length: plies }, (_, ply) => judged.ask(repeated(cycle, ply + 1), userSide))
  return { ...judged, verdicts }
}

const none: JudgeVerdict = { kind: 'none' }

describe('RepetitionJudge', () => {
  it('warns the user who gives perpetual check, then ends the game', () => {
    const warning = (count: number, changeMove: string): JudgeVerdict =>
      ({ kind: 'warn', reason: '长将', result: 2, message: `您已长将${count}次，第7次将被判负`, changeMove })
    const { verdicts, judge, trace } = follow(checking, 13)
    expect(verdicts).toEqual([
      ...Array<JudgeVerdict>(8).fill(none), warning(5, '4434|1'), none, warning(6, '3444|1'), none,
      { kind: 'over', result: 2, reason: '长将判负' },
    ])
    expect(judge.shadowState()).toEqual({
      mode: 'shadow', ply: 13, last: 'AGREE', kernelEnd: { ply: 13, reason: '长将判负', result: 2 }, mismatches: 0, timing: 1, active: true,
    })
    expect(trace).toContain('judge none(fouler-other) len=8 begin=0 space=8 vr=2 reason=长将')
    expect(trace.slice(-3)).toEqual([
      'judge len=13 begin=0 space=13 count=7 vr=2 reason=长将 justMoved=red userFouled=true',
      'judge → OVER 判负 result=2', 'shadow ply=13 AGREE over:长将判负/2',
    ])
    expect(follow(checking, 9, 'black').verdicts[8]).toEqual({ kind: 'warn', reason: '长将', result: 2, changeMove: '4434|1' })
  })

  it('draws a repetition without offence', () => {
    const { verdicts } = follow(idle, 14)
    expect(verdicts.slice(6, 9)).toEqual([
      none, { kind: 'warn', reason: '循环局面', result: 3, changeMove: '2002' },
      { kind: 'warn', reason: '循环局面', result: 3, message: '您已循环局面5次，第7次将被判和', changeMove: '0729' },
    ])
    expect(verdicts.slice(12)).toEqual([
      expect.objectContaining({ kind: 'warn' }), { kind: 'over', result: 3, reason: '循环局面判和' },
    ])
  })

  it('gives the word to the kernel in mode "judge"', () => {
    expect(follow(checking, 7, 'red', 'judge').verdicts[6]).toMatchObject({ kind: 'warn', message: '您已长将4次，第7次将被判负' })
  })

  it('judges only the new line after moves were taken back', () => {
    const fen = '9/9/5k3/9/9/9/9/4K4/8R/9 w'
    const threatening = ['i1a1', 'f7f8', 'a1i1', 'f8f7']
    const { judge, ask } = follow({ fen, cycle: ['e2e1', 'f7f8', 'e1e2', 'f8f7'] }, 12)
    judge.invalidateFrom(0)
    const verdicts = Array.from({ length: 13 }, (_, ply) => ask(repeated(threatening, ply + 1)))
    expect(verdicts).toEqual(follow({ fen, cycle: threatening }, 13).verdicts)
    expect(verdicts[12]).toEqual({ kind: 'over', result: 2, reason: '长杀判负' })
    expect(judge.shadowState()).toMatchObject({ ply: 13, last: 'AGREE', mismatches: 0 })
  })

  it('goes on without the kernel when that fails, until the next game', () => {
    const digits = ['4434', '4030', '3444', '3040']
    const { judge, trace, ask } = judgeOf(idle.fen)
    const moves = repeated(['2907', '2002', '0729', '0220'], 8)
    expect(ask(moves)).toMatchObject({ kind: 'warn', reason: '循环局面' })
    expect(trace.at(-1)).toBe('shadow disabled: bad move 2907')
    judge.reset(parsePosition('4x4/9/9/9/9/9/9/9/9/4K4'))
    expect(trace.at(-1)).toBe('shadow disabled: reset no piece: x')
    expect([ask(digits), judge.shadowState().active]).toEqual([none, false])
    judge.reset()
    expect([ask(['h2e2']), judge.shadowState().active]).toEqual([none, true])
  })
})

it('keeps the last 400 lines of the trace', () => {
  const lines = appendFoulTrace(Array.from({ length: 400 }, (_, index) => `line ${index}`), 'text', Date.UTC(2026, 0, 1, 3, 4, 5, 6))
  expect([lines.length, lines[0], lines.at(-1)]).toEqual([400, 'line 1', '03:04:05.006 text'])
})
