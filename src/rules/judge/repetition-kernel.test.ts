/*
 * Drives `RepetitionKernel` directly with packed moves, without the text handling of the judge
 * above it. `repeat` pushes a cycle on one kernel and keeps each `PushResult`, so `pushed[i]` is
 * ply i + 1, and `story` shortens a result to one line for comparison. The tests cover warnings
 * and endings by cycle, the names of fouls, the limits, both policies and threefold repetition. A
 * second group asks `findChasedPieces` about single positions.
 */
import { describe, expect, it } from 'vitest'
import { formatPosition, parsePosition } from '../position'
import { findChasedPieces } from './chased-pieces'
import { JudgeBoard } from './judge-board'
import { packMove } from './packed-move'
import { RepetitionKernel, type KernelOptions, type PushResult } from './repetition-kernel'
import { letterOfPiece, squareName } from './squares'

function moveOf(text: string): number {
  // Squares count from a0 = 0 along the ranks, so d5 is 9 × 5 + 3 = 48 and e5 is 49.
  const square = (name: string): number => 9 * Number(name[1]) + 'abcdefghi'.indexOf(name[0])
  return packMove(square(text.slice(0, 2)), square(text.slice(2)))
}

/** Plays a cycle of moves over and over. */
function repeat(fen: string, cycle: string, plies: number, options: KernelOptions = {}) {
  const kernel = new RepetitionKernel(options)
  kernel.reset(parsePosition(fen))
  const moves = cycle.split(' ').map(moveOf)
  // The kernel goes on accepting moves after it has announced an end, so results beyond the end
  // can be compared too.
  const pushed = Array.from({ length: plies }, (_, ply) => kernel.push(moves[ply % moves.length]))
  return { kernel, pushed, moves }
}

function story({ ply, verdict, end }: PushResult): string {
  // A verdict that ends the game has no message, so the end is looked at first.
  return `${ply} ${end ? `${end.by} ${end.result} ${end.reason}` : (verdict?.message ?? '-')}`
}

const checking = ['4k4/9/9/9/3R5/9/9/9/9/5K3 w', 'd5e5 e9d9 e5d5 d9e9'] as const
const idle = ['2b1k4/9/9/9/9/9/9/9/9/2BK5 w', 'c0a2 c9a7 a2c0 a7c9'] as const

describe('RepetitionKernel', () => {
  it('warns the side that gives perpetual check, then ends the game', () => {
    const { kernel, pushed, moves } = repeat(...checking, 13)
    // Ply 4 brings back the start position: one round, a normalised length of 4 and a count of 2,
    // still below the 7 from which moves are judged.
    expect(pushed[3].cycle).toEqual({ period: 4, start: 0, space: 4, norm: 4, count: 2, occurrences: 2 })
    expect(pushed.slice(5).map(story)).toEqual([
      '6 -', '7 您已长将4次，第7次将被判负', '8 -', '9 您已长将5次，第7次将被判负', '10 -',
      '11 您已长将6次，第7次将被判负', '12 -', '13 cycle black 长将判负',
    ])
    // Plies 13 and 12 are taken back and played again. Equal results show that `undo` restores the
    // history and the occurrences, on which counts depend.
    kernel.undo()
    kernel.undo()
    expect([kernel.push(moves[3]), kernel.push(moves[0])]).toEqual(pushed.slice(11))
  })

  it('draws a repetition without offence one ply later', () => {
    const { pushed } = repeat(...idle, 14)
    // Both sides are warned here, as neither offends more than the other. Ply 13 reaches count
    // seven with a normalised length of 13, one short of the 14 that a draw needs.
    expect(pushed.slice(5).map(story)).toEqual([
      '6 -', ...[7, 8, 9, 10, 11, 12, 13].map((ply) => `${ply} 您已循环局面${Math.ceil(ply / 2)}次，第7次将被判和`),
      '14 cycle draw 循环局面判和',
    ])
  })

  it.each([
    ['一将一捉', 'black', '5k3/9/9/9/9/9/9/9/9/n2RK4 w', 'd0d9 f9f8 d9d0 f8f9'],
    ['一将一杀', 'red', '9/9/4k4/9/9/9/9/9/9/5Kn2 w', 'f0f1 g0h2 f1f0 h2g0'],
    ['一杀一捉', 'black', '9/4ck3/9/9/9/9/9/9/3K5/R8 w', 'a0c0 e8a8 c0a0 a8e8'],
    ['长杀', 'black', '9/9/5k3/9/9/9/9/4K4/8R/9 w', 'i1a1 f7f8 a1i1 f8f7'],
    ['长捉', 'red', '3k5/9/9/9/9/9/9/8r/4K4/8N w', 'i0g1 i2g2 g1i0 g2i2'],
    ['长将VS长将', 'draw', '3k5/c5c2/4r2R1/4c4/9/9/9/4R4/3C5/4K4 w', 'e2d2 e6d6 d2e2 d6e6'],
    ['长捉VS长捉', 'draw', '9/3k5/9/6R2/7n1/9/8R/9/9/5K3 w', 'i3h3 h5i7 h3i3 i7h5'],
  ])('names %s', (reason, result, fen, cycle) => {
    // A verdict is given only on a ply of a side at fault. With eight plies that is ply 7 for red
    // or ply 8 for black, so the expected pair needs to be just one of those collected.
    const verdicts = repeat(fen, cycle, 8).pushed.flatMap(({ verdict }) => verdict ?? [])
    expect(verdicts.map((verdict) => [verdict.reason, verdict.result])).toContainEqual([reason, result])
  })

  it('ends games by the limits on checks and on moves without a capture', () => {
    // With the usual count of seven the cycle would end the game first, since it is asked before
    // the limits.
    const endOf = (game: readonly [string, string], options: KernelOptions) =>
      repeat(...game, 40, { executeCount: 99, ...options }).pushed.map(story).find((text) => / (checkLimit|naturalLimit) /.test(text))
    // Red checks on odd plies, so the 16th check in a row falls on ply 2 × 16 - 1 = 31.
    expect(endOf(checking, {})).toBe('31 checkLimit black 长将判负')
    // Checks are passed over, so only black's plies count, and the twelfth of them is ply 24.
    expect(endOf(checking, { perpetualCheckLimit: 0, naturalLimitPlies: 12 })).toBe('24 naturalLimit draw 60回合自然限着')
    // At most ten of red's checks count: by ply 28 that makes 10 + 14 of black's plies = 24.
    expect(endOf(checking, { policy: 'computer', naturalLimitPlies: 24 })).toBe('28 naturalLimit draw 60回合自然限着')
    expect(endOf(idle, { naturalLimitPlies: 0 })).toBeUndefined()
  })

  it('judges by the computer policy and by threefold repetition', () => {
    const chasing = ['3k5/9/9/9/9/9/8c/9/R8/5K3 w', 'a1a3 i3i1 a3a1 i1i3'] as const
    const reasonOf = (game: readonly [string, string]) => repeat(...game, 9, { policy: 'computer' }).pushed[8].verdict?.reason
    expect([checking, chasing, idle].map(reasonOf)).toEqual(['长将', '长捉', '循环局面'])

    const threefold = (game: readonly [string, string]) => {
      const { pushed } = repeat(...game, 8, { trigger: 'threefold' })
      // The start position stands at plies 0, 4 and 8, while that of ply 7 has stood only twice.
      expect(pushed[6].end).toBeNull()
      return pushed[7].threefold
    }
    expect(threefold(checking)).toMatchObject({ kind: 'check', violator: 'red', result: 'black', span: 8, folds: 3 })
    // The chased piece is black's cannon. Its identity stays 2 as it moves between i3 and i1,
    // which lets every red move count against the same piece.
    expect(threefold(chasing)).toMatchObject({ kind: 'chase', violator: 'red', result: 'black', chase: { red: [2], black: [] } })
    expect(threefold(idle)).toMatchObject({ kind: 'repetition', violator: 'none', result: 'draw', checkInside: false })
  })

  it('refuses a move from an empty square and stays as it was', () => {
    // The piece is looked up before anything changes, so the refused move leaves both the ply and
    // the board alone.
    const { kernel } = repeat(...idle, 2)
    expect(() => kernel.push(moveOf('e5e6'))).toThrow('no piece at e5')
    expect([kernel.ply, formatPosition(kernel.board.position())]).toEqual([2, '4k4/9/b8/9/9/9/9/B8/9/3K5 w'])
  })
})

describe('findChasedPieces', () => {
  // The pinned horse on d8 can't retake on e6 without opening the d-file to the chariot on d1, so
  // it protects nothing. A pawn counts as prey only once it has crossed the river, hence the one
  // on h3 but not the one on h6.
  it.each([
    ['an unprotected horse', '3k5/9/9/R6n1/9/9/9/9/9/5K3 w', 'na6'],
    ['a horse that a pawn protects', '3k5/9/7p1/R6n1/9/9/9/9/9/5K3 w', ''],
    ['a horse whose protector is pinned', '3k5/3n5/9/R3n4/9/9/9/9/3R5/5K3 w', 'na6'],
    ['a protected chariot, by a horse', '3k5/9/7p1/7r1/9/6N2/9/9/9/5K3 w', 'rg4'],
    ['a chariot, by a chariot', '3k5/9/9/R6r1/9/9/9/9/9/5K3 w', ''],
    ['pawns on both sides of the river', '3k5/9/9/R6p1/9/9/R6p1/9/9/5K3 w', 'pa3'],
    ['a horse, by a pinned chariot', '5k3/9/5r3/9/5R1n1/9/9/9/9/5K3 w', ''],
  ])('%s', (_, fen, chased) => {
    const pieces = [...findChasedPieces(new JudgeBoard(parsePosition(fen)), 0).values()]
    // The letter is the chased piece, but the square is its attacker's: `na6` is a horse chased
    // from a6.
    expect(pieces.map(({ piece, attacker }) => letterOfPiece(piece) + squareName(attacker)).join(' ')).toBe(chased)
  })
})
