/*
 * Plays games on a test table and saves them through a fake service that logs each request and
 * numbers new records. The first half shows one record growing with a running game; the second
 * holds back an answer to show that an ended game and its successor don't share a record.
 */
import { expect, it, vi } from 'vitest'
import type { SaveChessBody } from '@/core/protocol/records'
import { parsePosition } from '@/rules/position'
import { AiTable } from '@/services/ai/testing/ai-table'
import { usePracticeSave } from './practice-save'

/** Gives new records a number; a save may have to wait for its answer. */
const service = vi.hoisted(() => ({
  asked: [] as string[],
  last: 0,
  wait: Promise.resolve(),
  async save({ chessid, moves, result }: SaveChessBody) {
    // The move text holds four numbers for each ply, hence the division.
    this.asked.push(`${chessid || 'new'}: ${moves.trim().split(/\s+/).length / 4} plies, ${result ?? 'open'}`)
    const id = Number(chessid) || ++this.last
    await this.wait
    return id
  },
}))
vi.mock('@/wiring', () => ({
  ensureSocketConnected: async () => {},
  recordService: { saveChess: async (body: SaveChessBody) => ({ errno: 0, message: '', data: { chessid: await service.save(body) } }) },
  gameReports: { report: ({ body }: { body: SaveChessBody }) => service.save(body) },
}))

it('gives each game a record of its own, which grows with it', async () => {
  const table = new AiTable()
  const { save } = usePracticeSave({ ctrl: table.controller }, () => '')
  await table.start({ start: parsePosition('3k5/9/9/9/9/9/9/9/4R4/R3K4 w') })
  expect(await save()).toBe('')
  await table.play('a0b0', 'd9d8')
  // The second call finds no new plies and answers 1 from memory, so only one request is logged.
  expect([await save(), await save()]).toEqual([1, 1])
  await table.play('b0b8', 'd8d9')
  expect(await save()).toBe(1)
  await table.play('e1e2')
  expect(service.asked.splice(0)).toEqual(['new: 2 plies, open', '1: 4 plies, open'])

  let answer = () => {}
  service.wait = new Promise((resolve) => void (answer = resolve))
  const late = save()
  await table.clock.advance(0)
  // The earlier save still waits for its answer, so this one gives "" and sends nothing.
  expect(await save()).toBe('')
  table.controller.restart()
  await table.play('a0b0', 'd9d8')
  const next = save()
  answer()
  // The ended game gets a new record, 2, rather than growing record 1.
  expect([await late, await next, await save()]).toEqual([2, 3, 3])
  expect(service.asked).toEqual(['new: 5 plies, 1', 'new: 2 plies, open'])
})
