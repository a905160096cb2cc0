/*
 * Checks what meaningOfTap answers for taps on two small positions. A tapper fixes the board, the
 * side and the turn; each tap adds a point and what was picked before. A pick counts only when its
 * result is handed to the next tap, and a move is merely reported, so later taps still find the
 * pieces where they stood.
 */
import { expect, it } from 'vitest'
import type { Side } from '@/rules/board'
import { turnPoint, type BoardPoint } from '@/rules/point'
import { BoardMirror } from './board-mirror'
import { meaningOfTap, type PickedPiece } from './board-tap'

/** The red rook on d1 covers its general; that on a5 can give check. */
const covered = '3rk4/9/9/9/9/R8/9/9/3R5/3K5'
const checked = '3rk4/9/9/9/9/R8/9/9/9/3K5'

function tapper(position: string, side: Side, isMyTurn = true) {
  const board = new BoardMirror()
  board.setBoard(position)
  board.setBoardViewFlip(side === 'black')
  return (point: BoardPoint, { selection, hints }: PickedPiece = { selection: null, hints: [] }) =>
    meaningOfTap(board, { selection, hints, side, isMyTurn }, point)
}

it('picks a piece, moves it, and says why it may not leave its general', () => {
  const tap = tapper(covered, 'red')
  const rook = tap({ x: 3, y: 8 })
  // Narrows the union so that the hints can be read, and ends the test with the kind that came
  // instead.
  if (rook.kind !== 'pick') throw new Error(rook.kind)
  // Along the file only, up to the rook that it can take.
  expect(rook.hints).toHaveLength(8)
  expect(tap({ x: 3, y: 0 }, rook)).toEqual({ kind: 'move', from: { x: 3, y: 8 }, to: { x: 3, y: 0 } })
  // The rook could slide along its rank to here, but that would open the file between black's rook
  // and red's general.
  expect(tap({ x: 0, y: 8 }, rook)).toEqual({ kind: 'refuse', text: '不能送将，请变招' })
  expect(tap({ x: 1, y: 3 }, rook)).toEqual({ kind: 'drop' })
  expect(tap({ x: 3, y: 8 }, rook)).toEqual({ kind: 'drop' })
  expect(tap({ x: 0, y: 5 }, rook)).toMatchObject({ kind: 'pick', selection: { x: 0, y: 5 } })
  expect(tap({ x: 3, y: 0 })).toEqual({ kind: 'drop' })
  // The same tap was a move above; only isMyTurn differs.
  expect(tapper(covered, 'red', false)({ x: 3, y: 0 }, rook)).toEqual({ kind: 'drop' })

  const answer = tapper(checked, 'red')
  const other = answer({ x: 0, y: 5 })
  // Only x 3, y 5 lies between the rook at y 0 and the general at y 9, so one hint is left.
  expect(other).toMatchObject({ kind: 'pick', hints: [{ x: 3, y: 5 }] })
  if (other.kind === 'pick') expect(answer({ x: 0, y: 4 }, other)).toEqual({ kind: 'refuse', text: '将军！请应将' })
})

it('takes the points as a turned board shows them', () => {
  const tap = tapper(checked, 'black')
  const rook = tap(turnPoint({ x: 3, y: 0 }))
  if (rook.kind !== 'pick') throw new Error(rook.kind)
  expect(rook.hints).toContainEqual(turnPoint({ x: 0, y: 0 }))
  expect(tap(turnPoint({ x: 3, y: 9 }), rook)).toMatchObject({ kind: 'move', to: turnPoint({ x: 3, y: 9 }) })
  expect(tap(turnPoint({ x: 0, y: 5 }))).toEqual({ kind: 'drop' })
})
