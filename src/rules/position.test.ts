/*
 * Checks that positions survive being written and read again, and that moves yield new positions
 * without touching the old one. The shared `startPosition` serves as both input and expected
 * value, so a move that changed it in place would upset later checks too.
 */
import { expect, it } from 'vitest'
import { startBoardFen } from './fen'
import { formatPosition, isSamePosition, parsePosition, parseStart, positionAfter, positionsAlong, startPosition } from './position'

it('reads back what it has written, and what others write', () => {
  const texts = [`${startBoardFen} w`, `${startBoardFen} b`, '4k4/9/9/9/9/9/9/9/9/4K4 b']
  expect(texts.map((text) => formatPosition(parsePosition(text)))).toEqual(texts)
  const red = [startBoardFen, ` ${startBoardFen}  r - - 0 1`, `${startBoardFen} w`]
  // A line break before the letter counts as the space that `sideToMove` looks for, and a capital
  // will do.
  const black = [`${startBoardFen} b - - 3 7`, `${startBoardFen}\nB`]
  expect([...red, ...black].map((text) => isSamePosition(parsePosition(text), startPosition))).toEqual([true, true, true, false, false])
  expect(['', ' ', undefined].map(parseStart)).toEqual([startPosition, startPosition, startPosition])
})

it('leaves a position as it was when a move makes the next one', () => {
  const afterCannon = `${startBoardFen.replace('1C5C1', '1C2C4')} b`
  // One move in three forms: file h is x 7, and rank 2 is y 7 counted from black's side.
  const moves = ['h2e2', '7747', { from: { x: 7, y: 7 }, to: { x: 4, y: 7 } }]
  expect(moves.map((move) => formatPosition(positionAfter(startPosition, move)))).toEqual(moves.map(() => afterCannon))
  expect(formatPosition(startPosition)).toBe(`${startBoardFen} w`)
})

it('passes the turn where nothing can be moved', () => {
  // `e4e5` starts on an empty point. The board stays, yet the turn still alternates.
  const line = positionsAlong(startPosition, ['e4e5', 'nonsense', '919'])
  expect(line.map(formatPosition)).toEqual(['w', 'b', 'w', 'b'].map((side) => `${startBoardFen} ${side}`))
})
