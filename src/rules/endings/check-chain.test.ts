import { expect, it } from 'vitest'
import { parseFenBoard } from '../fen'
import { isSideInCheck } from '../legality'
import { applyMoveToFen } from '../play-move'
import { nextCheck } from './check-chain'

it('goes by checks where a quiet move would be faster, as long as there is time', () => {
  const position = '9/9/5k3/6R1R/9/5n3/9/9/5K3/9 w'
  const check = nextCheck(position, 3)
  expect(isSideInCheck(parseFenBoard(applyMoveToFen(position, check)), 'black')).toBe(true)
  expect(nextCheck(position, 2)).toBe('')
})
