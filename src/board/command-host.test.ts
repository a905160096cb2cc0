/*
 * Drives a board host with hand-made messages and watches what it draws and what it tells the
 * page. Each message carries a log of commands and a checkpoint that stands for all of them, so
 * the tests can tell from the drawn types which of the two was used. Loading is faked and time is
 * a manual clock: a board exists only after the clock has been advanced, even by 0, because the
 * load is asynchronous.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import type { BoardCheckpoint, BoardCommandMessage, BoardCommandType } from './command'
import { createBoardCmdHost } from './command-host'

const flip = (seq: number) => ({ seq, type: 'setBoardViewFlip' as const, payload: { flip: true } })

/**
 * The log runs from `first` to `seq`, both included: message(4, 6) holds 4, 5 and 6. The
 * checkpoint draws as setBoard and the log as flips, which keeps them apart in `drawn`. `changes`
 * is spread last and so replaces what was built.
 */
function message(first: number, seq: number, changes: Partial<BoardCommandMessage> = {}, destroyed = false): BoardCommandMessage {
  const state: BoardCheckpoint['state'] = [{ type: 'setBoard', payload: { fen: `after ${seq}`, force: false } }]
  const log = Array.from({ length: seq - first + 1 }, (_, index) => flip(first + index))
  return { seq, epoch: '1.1', log, checkpoint: { seq, init: { width: 359, height: 414 }, state, destroyed }, ...changes }
}

/** A page with a host; `failures` loads fail before one succeeds. */
function openHost(failures = 0) {
  const clock = new ManualClock()
  const drawn: BoardCommandType[] = []
  const calls: string[] = []
  const state = { boards: 0, loads: 0 }
  const load = async () => {
    // Counts the attempt before it may fail: with 2 failures, attempts one and two throw and the
    // third gives a board.
    if (state.loads++ < failures) throw new Error('no engine')
    return () => {
      // Counts living boards, since destroy takes one off again; a leaked second board would show
      // as 2.
      state.boards++
      return { draw: ({ type }: { type: BoardCommandType }) => void drawn.push(type), destroy: () => void state.boards-- }
    }
  }
  const view = { root: Object.create(null), call: (method: string) => void calls.push(method) }
  const host = createBoardCmdHost(view, { hostId: 'board', onReadyMethod: 'ready' }, load, clock)
  // `take` also empties the list, so the next expectation sees only what was drawn since.
  return { clock, drawn, calls, state, host, take: () => drawn.splice(0) }
}

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => undefined))
afterEach(() => vi.restoreAllMocks())

describe('messages', () => {
  it('start the board from their checkpoint, and then each command is applied once', async () => {
    const { host, clock, take, calls } = openHost()
    host.handleCmd(message(1, 3))
    host.handleCmd(message(4, 4))
    await clock.advance(0)
    // The checkpoint at 3 gives setBoard and command 4 the flip; starting from the checkpoint at 4
    // would leave no flip.
    expect(take()).toEqual(['setBoard', 'setBoardViewFlip'])
    expect(calls).toEqual(['ready'])
    host.handleCmd(message(4, 6))
    host.handleCmd({ ...message(4, 6), _nudge: 1 })
    // Command 4 is known already, so only 5 and 6 are drawn, and the repeated message adds
    // nothing.
    expect(take()).toEqual(['setBoardViewFlip', 'setBoardViewFlip'])
  })

  it.each([
    ['a gap', message(6, 7)],
    ['another mirror', message(1, 1, { epoch: '2.2' })],
  ])('rebuild the picture after %s', async (_, next) => {
    const { host, clock, take, state } = openHost()
    host.handleCmd(message(1, 4))
    await clock.advance(0)
    take()
    host.handleCmd(next)
    // After 4, a log of 6 and 7 lacks 5, so the checkpoint is drawn in place of the log.
    expect(take()).toEqual(['setBoard'])
    host.handleCmd(next)
    expect(take()).toEqual([])
    expect(state.boards).toBe(1)
  })

  it('end the board, and a later one begins another', async () => {
    const { host, clock, take, state } = openHost()
    host.handleCmd(message(1, 1))
    await clock.advance(0)
    host.handleCmd(message(2, 2, {}, true))
    expect(state.boards).toBe(0)
    take()
    host.handleCmd(message(1, 1, { epoch: '2.2' }))
    await clock.advance(0)
    expect([state.boards, take()]).toEqual([1, ['setBoard']])
  })
})

describe('a start', () => {
  it('is tried three times', async () => {
    const { host, clock, calls, state } = openHost(2)
    host.handleCmd(message(1, 1))
    // Two failed loads and their waits take 1250 ms together, so one millisecond earlier there is
    // no board yet.
    await clock.advance(1249)
    expect(state.boards).toBe(0)
    await clock.advance(1)
    expect([state.boards, calls]).toEqual([1, ['ready']])
  })

  it('that fails is told to the page, and the next message tries again', async () => {
    const { host, clock, calls, state } = openHost(3)
    host.handleCmd(message(1, 1))
    await clock.advance(5000)
    expect([state.loads, calls]).toEqual([3, ['onBoardStartFailed']])
    host.handleCmd({ ...message(1, 1), _nudge: 1 })
    await clock.advance(0)
    expect([state.boards, calls]).toEqual([1, ['onBoardStartFailed', 'ready']])
  })

  it('that is overtaken leaves no second board', async () => {
    const { host, clock, state } = openHost()
    host.handleCmd(message(1, 1))
    host.teardown()
    // The first load is still pending here; its late result must not become a board beside this
    // one's.
    host.handleCmd(message(1, 1))
    await clock.advance(5000)
    expect(state.boards).toBe(1)
    host.teardown()
    expect([state.boards, clock.pending]).toEqual([0, 0])
  })
})
