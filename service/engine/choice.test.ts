/*
 * Measures how often `chooseMove` plays each move, without real chance. `shares` calls it 400
 * times with a search that returns the given scores, and feeds it random numbers from an even grid
 * of 20 by 20, so that the percentages are the same in each run. It also returns the first search
 * that was asked for, which shows the settings of the level.
 */
import { expect, it } from 'vitest'
import { legalMoves } from '@/rules/legality'
import { startFen } from '@/rules/position'
import { chooseMove } from './choice'
import { strengthFor, strengthOfLevel, type Strength } from './levels'
import { readPosition } from './position'
import type { Search } from './search'

/** How often each move is played when the scores are these, over an even spread of random numbers. */
async function shares(strength: Strength, ply: number, scores: Record<string, number>, position = readPosition(startFen)) {
  const asked: Search[] = []
  const lines = Object.entries(scores).map(([move, score]) => ({ depth: 3, score, moves: [move] }))
  const counts = new Map<string, number>()
  const steps = 20
  for (let step = 0; step < steps * steps; step++) {
    // The first number changes with each step and the second after every 20: step 45 gives 5 and
    // 2. A choice needs two at most, one for overlooking and one for the draw.
    const fractions = [step % steps, Math.floor(step / steps)]
    const random = () => {
      const bytes = Buffer.alloc(4)
      // Takes the middle of each twentieth, so 5 becomes 5.5 / 20 = 0.275, and neither 0 nor 1
      // comes up.
      bytes.writeUInt32BE(Math.floor((((fractions.shift() ?? 0) + 0.5) / steps) * 2 ** 32))
      return bytes
    }
    const search = async (one: Search) => {
      asked.push(one)
      return [lines]
    }
    const move = (await chooseMove({ position, strength, ply, random, search }))?.moves[0] ?? ''
    counts.set(move, (counts.get(move) ?? 0) + 1)
  }
  const percent = Object.fromEntries([...counts].map(([move, count]) => [move, Math.round((100 * count) / steps ** 2)]))
  return { percent, search: asked[0] }
}

it('lets a weak level play without looking as often as it should', async () => {
  const scores = { good: 700, bad: 0 }
  const first = await shares(strengthOfLevel(1), 30, scores)
  // A precision of -1 allows a difference of less than 5 from 28.
  expect(first).toMatchObject({ percent: { bad: expect.closeTo(28, -1) }, search: { multiPv: 80, depth: 1 } })
  expect((await shares(strengthOfLevel(4), 30, scores)).percent.bad).toBeLessThan(4)
  expect((await shares(strengthOfLevel(5), 30, scores)).percent).toEqual({ good: 100 })
})

it('takes what hangs when it doesn’t look, leaves what is guarded, and sees no threat', async () => {
  const shareOf = async (fen: string, ...wanted: string[]) => {
    const position = readPosition(fen)
    const scores = Object.fromEntries(legalMoves(position).map((move) => [move, 0]))
    // With `oversights` at 1 each choice is made by a glance, and the equal scores have no say.
    const { percent } = await shares({ multiPv: 80, depth: 1, freedom: 40, oversights: 1 }, 30, scores, position)
    return wanted.reduce((sum, move) => sum + (percent[move] ?? 0), 0)
  }
  expect(await shareOf('3k5/9/9/4r4/9/9/4R4/9/9/5K3 w', 'e3e6')).toBeGreaterThan(60)
  // The rook on e7 guards the horse on e6 and would take back.
  expect(await shareOf('3k5/9/4r4/4n4/9/9/4R4/9/9/5K3 w', 'e3e6')).toBeLessThan(7)
  // The general moves as often as the horse that is about to be taken.
  expect(await shareOf('3k5/9/9/4r4/9/9/4N4/9/9/5K3 w', 'f0f1', 'f0e0')).toBeGreaterThan(10)
})

it('plays a mate in one unless it overlooks it, and finds all other wins alike', async () => {
  // `mates` is 1 ply from the end and worth 2000 + 1000 / 1 = 3000, `later` is 3 plies away and
  // worth about 2333. 5000 and 2100 both count as 2000, which is why they share evenly below.
  const scores = { mates: 29_999, later: 29_997, wins: 5000, leads: 2100, stands: 1000 }
  const mates = async (level: number, ply = 30) => (await shares(strengthOfLevel(level), ply, scores)).percent.mates ?? 0
  expect([await mates(1), await mates(2), await mates(3)]).toEqual([expect.closeTo(56, -1), expect.closeTo(74, -1), expect.closeTo(88, -1)])
  for (const level of [4, 5, 6, 7]) expect(await mates(level)).toBeGreaterThan(90)
  expect(await mates(8, 10)).toBe(100)
  expect((await shares(strengthOfLevel(7), 30, { wins: 5000, leads: 2100, stands: 1000 })).percent).toEqual({ wins: 50, leads: 50 })
})

it('varies the opening of a strong level among its good moves only', async () => {
  // `loose` gives away 20, more than the 15 allowed in the opening. `close` gives away 10 and
  // weighs exp(-10 / 8), about 0.29 against 1 for `best`, hence 22 and 78 percent.
  const scores = { best: 40, close: 30, loose: 20 }
  const early = await shares(strengthOfLevel(10), 9, scores)
  expect(early).toMatchObject({ percent: { best: expect.closeTo(78, -1), close: expect.closeTo(22, -1) }, search: { multiPv: 4, nodes: 25_000 } })
  // Ply 9 is the last one of the opening, so from 10 on a single line is searched and played.
  expect(await shares(strengthOfLevel(10), 10, scores)).toMatchObject({ percent: { best: 100 }, search: { multiPv: 1 } })
  expect((await shares(strengthFor('17', false), 0, scores)).percent).toEqual({ best: 100 })
})

it('plays a member’s level only against members', () => {
  const played = (level: string, isMember: boolean) => strengthFor(level, isMember)
  // Without a membership '9' already falls back to level 8, just as '12' does.
  expect([played('12', false), played('9', false), played('8', false)]).toEqual(Array(3).fill(strengthOfLevel(8)))
  expect([played('12', true), played('16', false), played('99', true)]).toEqual([12, 9, 9].map(strengthOfLevel))
})
