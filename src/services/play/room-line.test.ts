/*
 * Plays a rated game between two phones over a bad line and checks that both end with the
 * service's own position. Seeded random numbers choose the moves and the line's behaviour, so that
 * a seed repeats its run.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { legalMoves } from '@/rules/legality'
import { parsePosition } from '@/rules/position'
import { LocalService } from '../../../service/testing/local-service'
import type { TestPhone } from './testing/test-phone'
import { ratedTable } from './testing/test-table'

let service: LocalService
beforeEach(() => {
  service = new LocalService()
})
afterEach(() => service.close())

/**
 * Seed 1 first yields 1103527590 / 2 ** 31, about 0.514.
 */
function randomFrom(seed: number): () => number {
  let state = seed
  return () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return state / 2 ** 31
  }
}

it.each([1, 2, 3])('keeps two players at one game over a line that delays, doubles and drops (%i)', async (seed) => {
  const random = randomFrom(seed)
  const { red, black } = await ratedTable(service)
  const phones = [red, black]
  function playAny({ state, play }: TestPhone): void {
    const moves = state.mover && state.position ? legalMoves(state.position) : []
    if (moves.length > 0) play(moves[Math.floor(random() * moves.length)])
  }
  // What a phone reads again every ten seconds arrives: lost three times, it costs the player his game.
  const reads = /getPlayData$/
  for (const { line } of phones) line.copies = (what) => (random() < 0.1 && !reads.test(what) ? 0 : random() < 0.15 ? 2 : 1)
  for (let second = 0; second < 200 && !red.state.gameOver && !black.state.gameOver; second++) {
    for (const phone of phones) {
      // A second copy takes twice the delay: at 700 ms it arrives after 1400, possibly behind what
      // was sent a second later.
      phone.line.delay = 10 + random() * 800
      if (random() < 0.7) playAny(phone)
    }
    await service.pass(1000)
  }
  for (const { line } of phones) line.copies = () => 1
  // With nothing lost any more, 15 seconds leave time for a ten-second read to repair what a phone
  // has missed.
  await service.pass(15_000)
  const { game } = service.service.rooms.get(Number(red.opened[0])) ?? {}
  for (const { state } of phones) expect(state.position).toEqual(game && parsePosition(game.position))
  // Two phones that never left the start would agree as well.
  expect(game?.moves.length).toBeGreaterThan(30)
})
