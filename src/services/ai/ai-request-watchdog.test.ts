/*
 * Plays the wait for an engine move on a table with a hand-driven clock, and reads the outcome
 * from the requests sent, the state flags and the tracked events. The cases differ in what the
 * connection does: the send fails, the probe finds it sound, dead or offline, it comes back, or
 * the session is lost. Advancing the clock by 0 lets pending promises settle without any timer
 * coming nearer.
 */
import { expect, it } from 'vitest'
import { AiTable } from './testing/ai-table'

/**
 * The user has black, so the engine owes the first move as soon as the game starts; the
 * preparation must come before that to affect the first request.
 */
async function waiting(prepare: (table: AiTable) => void = () => {}): Promise<AiTable> {
  const table = new AiTable()
  prepare(table)
  await table.start({ userSide: 'black' })
  return table
}

const flagsOf = ({ state: { thinking, thinkingSlow, netStalled } }: AiTable) => ({ thinking, thinkingSlow, netStalled })

it('sends again what didn’t get out, with the same numbers', async () => {
  const table = await waiting((it) => {
    it.reply = new Error('no socket')
  })
  await table.clock.advance(7999)
  expect(table.requests).toHaveLength(1)
  await table.clock.advance(1)
  // A resend repeats the same request, generation included, whereas a new request would carry the
  // next generation.
  expect(table.requests[1]).toEqual(table.requests[0])
  expect(flagsOf(table)).toEqual({ thinking: true, thinkingSlow: true, netStalled: false })
  expect(table.tracked).toEqual(['ai_move_resend net'])
})

it('asks a sound connection again after 30 s, ten times', async () => {
  const table = await waiting()
  // The slow mark was set at 8 s and taken back by the good probe, so nothing shows just before
  // the stall at 30 s.
  await table.clock.advance(29_999)
  expect(flagsOf(table)).toEqual({ thinking: true, thinkingSlow: false, netStalled: false })
  expect(table.requests).toHaveLength(1)
  await table.clock.advance(1)
  expect(flagsOf(table).netStalled).toBe(true)
  expect(table.requests).toHaveLength(2)
  // Time for twenty more stalls, but the retries end at ten: 1 first request + 10 = 11. The
  // timeout is reported once for the whole ply, and a retry by hand still works afterwards.
  await table.clock.advance(600_000)
  expect(table.requests).toHaveLength(11)
  expect(table.tracked.filter((event) => event === 'ai_move_fail timeout none')).toHaveLength(1)
  expect(table.controller.retryAiMove()).toBe(true)
  await table.engine('h2e2')
  expect(table.state).toMatchObject({ moves: ['h2e2'], thinking: false, netStalled: false })
})

it('replaces a dead connection, but not again and again', async () => {
  const table = await waiting((it) => {
    it.probe = 'dead'
  })
  await table.clock.advance(8000)
  expect([table.reconnects, flagsOf(table).thinkingSlow]).toEqual([1, true])
  // The probe finds the connection dead again, but the last reconnect was less than 15 s ago, so
  // none follows.
  table.controller.retryAiMove()
  await table.clock.advance(0)
  expect(table.reconnects).toBe(1)
  table.probe = 'offline'
  // Offline, a retry by hand reconnects regardless of the spacing. The second call returns false
  // because the first is still probing.
  expect([table.controller.retryAiMove(), table.controller.retryAiMove()]).toEqual([true, false])
  await table.clock.advance(0)
  expect(table.reconnects).toBe(2)
})

it('asks anew when the connection is back, unless the answer is here', async () => {
  const table = await waiting()
  table.resumed()
  await table.clock.advance(0)
  expect(table.requests.map(({ params }) => params.requestGeneration)).toEqual([1, 2])
  await table.engine('h2e2')
  table.resumed()
  await table.clock.advance(2000)
  table.resumed()
  await table.clock.advance(60_000)
  expect([table.requests.length, table.state.moves]).toEqual([2, ['h2e2']])
})

it.each([
  { hasLogin: true, thinking: true, requests: 2 },
  { hasLogin: false, thinking: false, requests: 1 },
])('waits when the session is lost (login stored: $hasLogin)', async ({ hasLogin, thinking, requests }) => {
  const table = await waiting((it) => {
    it.reply = { errno: 50001, message: '', data: null }
    it.hasLogin = hasLogin
  })
  await table.clock.advance(8000)
  expect([table.state.thinking, table.requests.length, table.notices]).toEqual([thinking, requests, []])
})
