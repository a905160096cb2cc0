/*
 * Checks how a press in scene units becomes a square, a tray letter or nothing, for plain, turned
 * and editing boards.
 */
import { describe, expect, it } from 'vitest'
import { tapAt, trayLetters, traySpot } from './geometry'

describe('a press on the board', () => {
  it.each([
    [48, 59, { x: 0, y: 0 }],
    [86, 400, { x: 0, y: 4 }],
    [87, 400, { x: 1, y: 4 }],
    [715, 829, { x: 8, y: 9 }],
    [5, 400, null],
    [300, 10, null],
    [730, 400, null],
  ])('at %i, %i', (x, y, expected) => {
    // Columns 0 and 1 meet at 9 + 78 = 87: 86 gives 0.49 and rounds to 0, 87 gives 0.5 and rounds
    // to 1.
    expect(tapAt({ x, y }, {})).toEqual(expected)
  })

  it('names the same square when the board is turned', () => {
    expect(tapAt({ x: 48, y: 59 }, { turned: true })).toEqual({ x: 8, y: 9 })
  })

  it.each([
    [48, 59, { x: 0, y: 0 }],
    [5, 405, null],
    [5, 755, 'R'],
    [130, 5, 'n'],
    [200, 900, 'N'],
    [700, 905, 'P'],
    [-10, 900, null],
  ])('in the editor at %i, %i', (x, y, expected) => {
    expect(tapAt({ x, y }, { editing: true })).toEqual(expected)
  })

  it.each([false, true])('finds every kind beside the board where it lies, turned: %s', (turned) => {
    for (const letter of trayLetters) {
      const spot = traySpot(letter, turned)
      // Half a cell of 78 leads from the corner to the centre.
      expect(spot && tapAt({ x: spot.x + 39, y: spot.y + 39 }, { editing: true, turned })).toEqual(letter)
    }
    expect(traySpot('K', turned)).toBeNull()
  })
})
