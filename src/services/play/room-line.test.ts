import { expect, it } from 'vitest'
import { parseFenBoard } from '@/rules/fen'
import { listLegalMovesIccs } from '@/rules/legality'
import { parseMoveCoords } from '@/rules/move-text'
import { TestRoom, type TestPhone } from './testing/test-room'

function randomFrom(seed: number): () => number {
  let state = seed
  return () => {
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return state / 2 ** 31
  }
}

it.each([1, 2, 3, 4, 5])('keeps two players at one game over a line that delays, doubles and drops (%i)', async (seed) => {
  const random = randomFrom(seed)
  const room = new TestRoom()
  await room.enter()
  const phones = [room.red, room.black]
  for (const { line } of phones) {
    line.copies = () => (random() < 0.1 ? 0 : random() < 0.15 ? 2 : 1)
  }
  function playAny({ state, controller }: TestPhone): void {
    if (!state.mover) return
    const moves = listLegalMovesIccs(parseFenBoard(state.position), state.mover)
    const points = parseMoveCoords(moves[Math.floor(random() * moves.length)])
    if (points) controller.play(points)
  }
  for (let second = 0; second < 600 && room.isPlaying; second++) {
    for (const phone of phones) {
      phone.line.delay = 10 + random() * 800
      if (random() < 0.5) playAny(phone)
    }
    if (second % 10 === 0) room.check()
    await room.clock.advance(1000)
  }
  for (const { line } of phones) line.copies = () => 1
  room.check()
  await room.clock.advance(15_000)
  for (const { state } of phones) expect(state.position).toBe(room.playData.chessid_map)
  expect(room.playData.move_chess_step).toBeGreaterThan(30)
})
