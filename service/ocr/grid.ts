import { boardLens, cellOf, type Corners, type Lens, type Spot } from './lens'
import { smoothed, type Shades } from './picture'

/** How clearly a thin dark line runs through each pixel, from 0 to `clearest`. */
interface Lines {
  width: number
  height: number
  upright: Uint8Array
  level: Uint8Array
}

const clearest = 24
/** Half the width of the thickest line, and some more. */
const reach = 3

function findLines(shades: Shades): Lines {
  const { width, height, data } = smoothed(shades, shades.width > 800 ? 1 : 0)
  const upright = new Uint8Array(width * height)
  const level = new Uint8Array(width * height)
  for (let y = reach; y < height - reach; y++) {
    for (let at = y * width + reach, end = (y + 1) * width - reach; at < end; at++) {
      const shade = data[at]!
      const across = Math.min(data[at - reach]!, data[at + reach]!) - shade
      const along = Math.min(data[at - reach * width]!, data[at + reach * width]!) - shade
      if (across > 4) upright[at] = Math.min(clearest, across)
      if (along > 4) level[at] = Math.min(clearest, along)
    }
  }
  return { width, height, upright, level }
}

/** How a photo may be turned, in degrees. */
const mostTurned = 5
const turnStep = 0.25

export interface Grid {
  corners: Corners
  /** From 0 to 1: how much of the board's lines is to be seen, and nothing where it has none. */
  clarity: number
}

/** Finds the board of a picture that was taken straight from above. */
export function findGrid(shades: Shades): Grid | null {
  const lines = findLines(shades)
  const turn = bestTurn(lines)
  const { columns, rows } = profiles(lines, turn, 1)
  const downs = combs(rows, 10)
  const guesses = combs(columns, 9).flatMap((across) =>
    downs
      .filter(({ pitch }) => pitch > across.pitch * 0.88 && pitch < across.pitch * 1.18)
      .map((down) => ({ across, down, worth: across.worth + down.worth })),
  )
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)]
  const back = (u: number, v: number): Spot => ({ x: u * cos - v * sin, y: u * sin + v * cos })
  let best: Grid | null = null
  for (const { across, down } of guesses.sort((a, b) => b.worth - a.worth).slice(0, 400)) {
    const [left, right, top, bottom] = [across.first, across.first + 8 * across.pitch, down.first, down.first + 9 * down.pitch]
    const corners: Corners = [back(left, top), back(right, top), back(right, bottom), back(left, bottom)]
    const clarity = clarityOf(lines, boardLens(corners))
    if (clarity > (best?.clarity ?? 0)) best = { corners, clarity }
  }
  if (!best) return null
  // A drawn board lies there already; a slanted one is found by a coarser look first.
  const [exact, coarse] = [refine(lines, best.corners), settle(lines, best.corners, [8])]
  return besides(lines, coarse.clarity > exact.clarity ? coarse : exact)
}

/** Pieces hide most lines of a full board: the right place may be one line further. */
function besides(lines: Lines, grid: Grid): Grid {
  const lens = boardLens(grid.corners)
  const spot = (file: number, row: number): Spot => ({ ...lens(file, row) })
  const others = ([[1, 0], [-1, 0], [0, 1], [0, -1]] as const).map(([file, row]) =>
    refine(lines, [spot(file, row), spot(8 + file, row), spot(8 + file, 9 + row), spot(file, 9 + row)]))
  return others.reduce((one, other) => (other.clarity > one.clarity ? other : one), grid)
}

/** The board between the four points that somebody showed, in any order and not quite exactly. */
export function gridAt(shades: Shades, spots: readonly Spot[]): Grid {
  const lines = findLines(shades)
  const middle = { x: spots.reduce((sum, { x }) => sum + x, 0) / 4, y: spots.reduce((sum, { y }) => sum + y, 0) / 4 }
  const [a, b, c, d] = [...spots].sort((one, other) => angleOf(one, middle) - angleOf(other, middle)) as [Spot, Spot, Spot, Spot]
  // Its players may sit left and right.
  const guesses = ([[a, b, c, d], [b, c, d, a]] as const).map((first) => settle(lines, first, [3, 8]))
  return guesses[1]!.clarity > guesses[0]!.clarity ? guesses[1]! : guesses[0]!
}

/** Clockwise from the left, so that the top left corner comes first. */
function angleOf({ x, y }: Spot, middle: Spot): number {
  return Math.atan2(y - middle.y, x - middle.x)
}

/** Finds the lines from corners that are some parts of a cell away from theirs: the coarsest look comes first. */
function settle(lines: Lines, first: Corners, parts: readonly number[]): Grid {
  const near = parts.map((part) => cellOf(first) / part).reduce((corners, width) => refine(blur(lines, width), corners, [width / 2, width / 4]).corners, first)
  return refine(lines, near)
}

/** Corners that move together: those of a side, or a single one. */
const together = [[0, 1], [1, 2], [2, 3], [3, 0], [0], [1], [2], [3]]

/** Moves the corners until the lines can't be seen better. */
function refine(lines: Lines, first: Corners, steps = [3, 1.5, 0.75, 0.4]): Grid {
  let best = { corners: first, clarity: clarityOf(lines, boardLens(first), true) }
  for (const step of steps) {
    for (let improved = true; improved; ) {
      improved = false
      for (const some of together) {
        for (const [x, y] of [[step, 0], [-step, 0], [0, step], [0, -step]] as const) {
          const moved = best.corners.map((spot, index) => (some.includes(index) ? { x: spot.x + x, y: spot.y + y } : spot)) as unknown as Corners
          const clearer = clarityOf(lines, boardLens(moved), true)
          // Corners on one line give no number.
          if (!(clearer > best.clarity + 1e-4)) continue
          best = { corners: moved, clarity: clearer }
          improved = true
        }
      }
    }
  }
  return { corners: best.corners, clarity: clarityOf(lines, boardLens(best.corners)) }
}

/** Lines that fade out sideways: whoever is near one sees where it is. */
function blur({ width, height, upright, level }: Lines, reachOut: number): Lines {
  const fade = clearest / reachOut
  const spread = (lines: Uint8Array, step: number): Uint8Array => {
    const wide = Float32Array.from(lines)
    for (let at = step; at < wide.length; at++) wide[at] = Math.max(wide[at]!, wide[at - step]! - fade)
    for (let at = wide.length - 1 - step; at >= 0; at--) wide[at] = Math.max(wide[at]!, wide[at + step]! - fade)
    return Uint8Array.from(wide)
  }
  return { width, height, upright: spread(upright, 1), level: spread(level, width) }
}

/** What runs in the directions of the board's lines adds up along them. */
function profiles({ width, height, upright, level }: Lines, turn: number, step: number): { columns: Profile; rows: Profile } {
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)]
  const margin = Math.ceil(Math.max(width, height) * Math.abs(sin)) + 2
  const columns = { margin, sums: new Float32Array(width + 2 * margin) }
  const rows = { margin, sums: new Float32Array(height + 2 * margin) }
  for (let y = 0; y < height; y += step) {
    for (let x = 0, at = y * width; x < width; x += 1, at += 1) {
      if (upright[at]) columns.sums[Math.round(x * cos + y * sin) + margin]! += upright[at]!
      if (level[at]) rows.sums[Math.round(y * cos - x * sin) + margin]! += level[at]!
    }
  }
  return { columns, rows }
}

interface Profile {
  sums: Float32Array
  /** Where pixel 0 stands. */
  margin: number
}

function bestTurn(lines: Lines): number {
  const sharpness = (turn: number): number => {
    const { columns, rows } = profiles(lines, turn, 2)
    return [columns, rows].reduce((sum, { sums }) => sums.reduce((all, one) => all + one * one, sum), 0)
  }
  let best = { turn: 0, sharpness: 0 }
  for (let degrees = -mostTurned; degrees <= mostTurned; degrees += turnStep) {
    const turn = (degrees * Math.PI) / 180
    const found = sharpness(turn)
    if (found > best.sharpness) best = { turn, sharpness: found }
  }
  return best.turn
}

interface Comb {
  first: number
  pitch: number
  worth: number
}

const smallestCell = 20

/** Places where so many lines follow each other at equal distances: the best few of each distance. */
function combs({ sums, margin }: Profile, count: number): Comb[] {
  const mean = sums.reduce((sum, one) => sum + one, 0) / sums.length
  const most = 12 * mean + 1
  const capped = sums.map((sum, at) => Math.min(most, Math.max(sum, sums[at - 1] ?? 0, sums[at + 1] ?? 0)))
  const found: Comb[] = []
  for (let pitch = smallestCell; pitch * (count - 1) < sums.length; pitch += Math.max(0.25, pitch / 200)) {
    const lines = Int32Array.from({ length: count }, (_, line) => Math.round(pitch * line))
    let best = { first: 0, worth: -1 }
    for (let first = 0; first + lines[count - 1]! < capped.length; first++) {
      let worth = 0
      for (let line = 0; line < count; line++) worth += capped[first + lines[line]!]!
      if (worth > best.worth) best = { first, worth }
    }
    if (best.worth >= 0) found.push({ first: best.first - margin, pitch, worth: best.worth })
  }
  return found.map((comb) => ({ ...comb, worth: comb.worth / most / count })).sort((a, b) => b.worth - a.worth).slice(0, 60)
}

interface Sight {
  file: number
  row: number
  isLevel: boolean
  /** A board has a line here; beside it and in the river it has none. */
  isThere: boolean
  isOutermost: boolean
}

/** Where pieces leave lines to be seen, between two points. */
const parts = [0.3, 0.38, 0.46, 0.54, 0.62, 0.7]

const sights: readonly Sight[] = parts.flatMap((part) => [
  ...range(0, 9).flatMap((row) => range(-1, 8).map((file) => ({
    file: file + part, row, isLevel: true, isThere: file >= 0 && file < 8, isOutermost: row % 9 === 0,
  }))),
  ...range(0, 8).flatMap((file) => range(-1, 9).map((row) => ({
    file, row: row + part, isLevel: false, isThere: row >= 0 && row < 9 && (row !== 4 || file % 8 === 0), isOutermost: file % 8 === 0,
  }))),
])
const innerSights = sights.filter(({ isThere, isOutermost }) => !isThere || !isOutermost)

function range(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index)
}

/**
 * How well the lines of a board are to be seen where the lens has them, less what is seen where a board has none.
 * `exactly`: a part of a pixel beside them counts, and the outermost lines don't, as the frame's own run close to them.
 */
function clarityOf({ width, height, upright, level }: Lines, lens: Lens, exactly = false): number {
  let there = 0
  let wrong = 0
  for (const { file, row, isLevel, isThere } of exactly ? innerSights : sights) {
    const { x, y } = lens(file, row)
    const left = exactly ? Math.floor(x) : Math.round(x)
    const top = exactly ? Math.floor(y) : Math.round(y)
    if (left < reach || top < reach || left >= width - reach || top >= height - reach) continue
    const at = top * width + left
    const map = isLevel ? level : upright
    const step = isLevel ? width : 1
    const part = isLevel ? y - top : x - left
    const clear = exactly ? map[at]! * (1 - part) + map[at + step]! * part : Math.max(map[at]!, map[at - step]!, map[at + step]!)
    if (isThere) there += clear
    else wrong += clear
  }
  const whole = clearest * parts.length
  return there / (whole * (80 + 74)) - wrong / (whole * (20 + 18 + 7)) / 2
}
