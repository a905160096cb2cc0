import { expect, it } from 'vitest'
import { parsePosition } from '@/rules/position'
import { judgeLastMove } from './game-judge'

const judge = (fen: string, moves: string[]) => judgeLastMove({ start: parsePosition(fen), moves, userSide: 'red' })

it('tells mate from stalemate; both lose', () => {
  expect(judge('4k4/R8/9/9/9/9/9/9/9/1R1K5 w', ['b0b9'])).toEqual({ end: { result: 1, reason: '绝杀' } })
  expect(judge('5k3/9/9/9/9/9/9/9/4R4/3K5 w', ['e1e8'])).toEqual({ end: { result: 1, reason: '困毙' } })
})

it('draws after 60 rounds without a capture', () => {
  const fen = '3k4r/9/9/9/9/9/9/9/9/R3K4 w'
  // Both rooks walk up and down their files, too far to repeat a position soon.
  const walk = (file: string, from: number, step: number): string[] => {
    const ranks = [0, 1, 2, 3, 4, 5, 6, 7, 8, 7, 6, 5, 4, 3, 2, 1].map((rank) => from + step * rank)
    return Array.from({ length: 60 }, (_, index) => `${file}${ranks[index % 16]}${file}${ranks[(index + 1) % 16]}`)
  }
  const [red, black] = [walk('a', 0, 1), walk('i', 9, -1)]
  const moves = red.flatMap((move, index) => [move, black[index]!])
  expect(judge(fen, moves.slice(0, 119))).toEqual({})
  expect(judge(fen, moves)).toEqual({ end: { result: 3, reason: '60回合自然限招判和' } })
})
