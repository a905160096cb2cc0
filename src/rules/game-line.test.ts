import { expect, it } from 'vitest'
import { startBoardFen } from './fen'
import { fenAtPly, fenWithClocks, keepLegalPrefix, pliesSinceCapture, type SideAfterPlies } from './game-line'

const redFirst: SideAfterPlies = (plies) => (plies % 2 ? 'black' : 'red')

it('gives the position after some plies', () => {
  const game = { initialFen: '', moves: ['h2e2', '7062'], sideAfterPlies: redFirst }
  expect([0, 1, 5].map((plies) => fenAtPly(game, plies))).toEqual([
    `${startBoardFen} w`,
    `${startBoardFen.replace('1C5C1', '1C2C4')} b`,
    `${startBoardFen.replace('1C5C1', '1C2C4').replace('nr/9/1c5c1', '1r/9/1c4nc1')} b`,
  ])
})

it('counts the plies since the last capture', () => {
  const moves = ['h2e2', 'h9g7', 'e2e6', '???', 'g7e6']
  expect([2, 3, 4, 5].map((count) => pliesSinceCapture(startBoardFen, moves.slice(0, count)))).toEqual([2, 0, 1, 0])
  expect(fenWithClocks('x w', [false, true, false, false, false])).toBe('x w - - 3 3')
  expect(fenWithClocks('x w', [])).toBe('x w - - 0 0')
})

it('keeps the moves of the server up to the first that is none', () => {
  const keep = (moves: (string | number)[], local: string[]) => keepLegalPrefix(startBoardFen, redFirst, moves, local)
  expect(keep(['7747', 'h9g7', 'a0a5'], ['h2e2', 'b9c7'])).toEqual({ keep: ['h2e2', 'h9g7'], common: 1 })
  expect(keep(['h2e2', 'b2b3', 'h9g7'], ['h2e2', 'x'])).toEqual({ keep: ['h2e2'], common: 1 })
  expect(keep(['', 'h2e2'], [])).toEqual({ keep: [], common: 0 })
})
