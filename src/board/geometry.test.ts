import { describe, expect, it } from 'vitest'
import { tapAt, trayLetters, traySpot } from './geometry'

const press = (x: number, y: number, view: { editMode?: boolean; flipped?: boolean } = {}) =>
  tapAt({ x, y }, { editMode: false, flipped: false, ...view })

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
    expect(press(x, y)).toEqual(expected)
  })

  it.each([
    [48, 59, { x: 0, y: 0 }],
    [5, 405, null],
    [5, 755, { spareChar: 'R' }],
    [130, 5, { spareChar: 'n' }],
    [200, 900, { spareChar: 'N' }],
    [700, 905, { spareChar: 'P' }],
    [-10, 900, null],
  ])('in the editor at %i, %i', (x, y, expected) => {
    expect(press(x, y, { editMode: true })).toEqual(expected)
  })

  it.each([false, true])('finds every kind beside the board where it lies, flipped: %s', (flipped) => {
    for (const letter of trayLetters) {
      const spot = traySpot(letter, flipped)
      expect(spot && press(spot.x + 39, spot.y + 39, { editMode: true, flipped })).toEqual({ spareChar: letter })
    }
    expect(traySpot('K', flipped)).toBeNull()
  })
})
