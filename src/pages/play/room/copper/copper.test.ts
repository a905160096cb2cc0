/*
 * Runs the composable on a hand-made reactive table, with the api replaced by one shared reply
 * that each test fills in before it calls playing. Moves are then made by setting the table's move
 * index, and the expected totals follow from the reply's three numbers.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { errnoCopperClosed } from '@/core/protocol/errno'
import { roomTypeRated } from '@/services/play/room-mode'
import { useRoomCopper } from './copper'

const reply = vi.hoisted((): { errno: number; message: string; data: unknown } => ({ errno: 0, message: '', data: null }))
vi.mock('@/kit/dialogs', () => ({ toast: () => {} }))
vi.mock('@/wiring', () => ({ api: { callApiAsUser: async () => reply } }))

async function playing() {
  const table: Parameters<typeof useRoomCopper>[0]['table'] = reactive({
    roomMode: roomTypeRated, roomPhase: 'playing', bottomSide: 'black', movesIndex: 0, isSpectator: false,
  })
  const others = { clocks: { myClock: null, isMyTurn: false }, end: { settle: null, full: null } }
  const copper = effectScope().run(() => useRoomCopper({ table, ...others }))!
  // The service has told of the coins.
  await new Promise((resolve) => setTimeout(resolve))
  const moveTo = async (...steps: number[]) => {
    for (const step of steps) {
      table.movesIndex = step
      // The watcher on the own moves is batched: without a tick for each step, several moves would
      // look like one jump.
      await nextTick()
    }
  }
  return { copper, moveTo }
}

it('counts a player’s own moves in this game up to the limit of the day, those before a reload too', async () => {
  // Black has made floor(index / 2) moves: index 2 gives 98 + 3, cut to 100, and only the move at
  // index 4 finds the limit already reached.
  reply.data = { step_coin: 3, today_gain: 98, day_total_cap: 100 }
  const { copper, moveTo } = await playing()
  await moveTo(1)
  expect([copper.pendantShown, copper.total]).toEqual([true, 98])
  await moveTo(2, 3)
  expect([copper.total, copper.copperFloat]).toEqual([100, ''])
  await moveTo(4)
  expect([copper.total, copper.copperFloat]).toEqual([100, '今日铜钱已达上限'])

  // A cap of 0 means no limit; going back from index 6 to 4 takes a move's 3 coins off again.
  reply.data = { step_coin: 3, today_gain: 0, day_total_cap: 0 }
  const second = await playing()
  await second.moveTo(6)
  expect(second.copper.total).toBe(9)
  await second.moveTo(4)
  expect(second.copper.total).toBe(6)
})

it('shows no purse while there are no coins', async () => {
  Object.assign(reply, { errno: errnoCopperClosed, data: null })
  const { copper, moveTo } = await playing()
  await moveTo(1, 2)
  expect([copper.pendantShown, copper.total]).toEqual([false, 0])
})
