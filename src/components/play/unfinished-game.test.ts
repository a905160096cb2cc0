/*
 * Checks that closing the dialog about an unfinished game leaves that game alone, while its leave
 * button gives it up with one `leaveRoom` call.
 */
import { expect, it, vi } from 'vitest'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { ensureNoUnfinishedGame } from './unfinished-game'

const rooms = vi.hoisted(() => ({
  getPlayData: async () => ({ errno: 0, message: '', data: { playData: { roomID: 123456, players: [] }, role: 1, isplaying: 1, roomType: 'QLCP' } }),
  leaveRoom: vi.fn(async () => ({ errno: 0, message: '', data: null })),
}))
vi.mock('@/wiring', () => ({ roomService: rooms }))

it('gives a game up only for whoever has chosen that', async () => {
  const dismissed = ensureNoUnfinishedGame('离开并测评')
  await expect.poll(() => modalState.show).toBe(true)
  // Closing and the leave button both resolve to false, so `onDismiss` must run before that: it
  // alone tells the two apart.
  modalState.onDismiss?.()
  resolveModal(false)
  expect([await dismissed, rooms.leaveRoom.mock.calls.length]).toEqual([false, 0])

  const left = ensureNoUnfinishedGame('离开并测评')
  await expect.poll(() => modalState.show).toBe(true)
  resolveModal(false)
  expect([await left, rooms.leaveRoom.mock.calls.length]).toEqual([true, 1])
})
