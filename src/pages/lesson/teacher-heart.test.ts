/*
 * Taps twice while the collect service rejects, and expects the heart to end as it began.
 */
import { expect, it, vi } from 'vitest'
import { toggleTeacher } from './teacher-heart'

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))
vi.mock('@/page-services', () => ({ teacherApi: {} }))
vi.mock('@/wiring', () => ({
  requireLogin: () => true,
  ensureSocketConnected: async () => undefined,
  recordService: { updateCollect: () => Promise.reject(new Error('offline')) },
}))

it('takes a heart back that could not be given, however often it was tapped', async () => {
  const teacher = { id: 24, isCollect: false }
  // Each tap passes a copy of the present state, so the second already carries true. Had it gone
  // through, its own failure would put back true instead of false.
  const tap = () => toggleTeacher({ ...teacher }, (isCollect) => void (teacher.isCollect = isCollect))
  const taps = [tap(), tap()]
  expect(teacher.isCollect).toBe(true)
  await Promise.all(taps)
  expect(teacher.isCollect).toBe(false)
})
