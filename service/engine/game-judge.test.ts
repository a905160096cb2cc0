import { expect, it } from 'vitest'
import { parsePosition } from '@/rules/position'
import { GameJudge } from './game-judge'

const judge = (fen: string, moves: string[]) => new GameJudge(parsePosition(fen)).judge(moves)

it('tells mate from stalemate; both lose', () => {
  expect(judge('4k4/R8/9/9/9/9/9/9/9/1R1K5 w', ['b0b9'])).toEqual({ end: { result: 1, reason: '绝杀' } })
  expect(judge('5k3/9/9/9/9/9/9/9/4R4/3K5 w', ['e1e8'])).toEqual({ end: { result: 1, reason: '困毙' } })
})

it('draws after 60 rounds without a capture', () => {
  const fen = '3k4r/9/9/9/9/9/9/9/9/R3K4 w'
  // Both rooks walk up and down their files, one farther than the other: no position comes again soon.
  const walk = (file: string, ranks: number[]): string[] =>
    Array.from({ length: 60 }, (_, index) => file + ranks[index % ranks.length] + file + ranks[(index + 1) % ranks.length])
  const [red, black] = [walk('a', [0, 1, 2, 3, 4, 5, 6, 7, 8, 7, 6, 5, 4, 3, 2, 1]), walk('i', [9, 8, 7, 6, 5, 4, 3, 2, 3, 4, 5, 6, 7, 8])]
  const moves = red.flatMap((move, index) => [move, black[index]!])
  expect(judge(fen, moves.slice(0, 119))).toEqual({})
  expect(judge(fen, moves)).toEqual({ end: { result: 3, reason: '60回合自然限招判和' } })
})

it('keeps the computer from a repetition that loses, unless it has nothing else', () => {
  // A rook checks a general that walks over three squares: no move of four plies ago would go on with it.
  const round = ['e5d5', 'd9e9', 'd5e5', 'e9f9', 'e5f5', 'f9e9', 'f5e5', 'e9d9']
  const moves = [...round, ...round]
  const game = new GameJudge(parsePosition('3k5/9/9/9/4R4/9/9/5p3/9/5K3 w'))
  expect(game.judge(moves)).toEqual({})
  expect(game.withoutLoss(moves)).toEqual(expect.not.arrayContaining(['e5d5']))
  expect(game.withoutLoss(moves, ['e5d5', 'e5e4'])).toEqual(['e5e4'])
  expect(game.withoutLoss(moves, ['e5d5'])).toEqual(['e5d5'])
  expect(game.judge([...moves, 'e5d5']).warning?.message).toBe('您已长将5次，第7次将被判负')
})
