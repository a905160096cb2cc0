/*
 * Checks how endingFault turns a local fault, the replies of the API and a rejected call into a
 * text, an empty string or null.
 */
import { expect, it, vi } from 'vitest'
import { parsePosition } from '@/rules/position'
import { endingFault } from './library-check'

it('asks the table of endings, where a failed call is not a missing position', async () => {
  const position = parsePosition('3k5/9/9/9/9/9/9/9/R8/4K4 w')
  const callApiAsUser = vi.fn()
    .mockResolvedValueOnce({ errno: 0, data: 1 })
    .mockResolvedValueOnce({ errno: 0, data: 0 })
    .mockResolvedValueOnce({ errno: -1, message: '未登录' })
    .mockRejectedValueOnce(new Error('offline'))
  for (const fault of [null, '残局库未收录该局面', '未登录', '']) expect(await endingFault({ callApiAsUser }, position)).toBe(fault)
  expect(await endingFault({ callApiAsUser }, parsePosition('3k5/9/9/9/9/9/9/9/3R5/4K4 w'))).toBe('开局不能将')
  // Still four: with red to move the chariot already attacks the general, so the local check
  // answers before the API is asked.
  expect(callApiAsUser).toHaveBeenCalledTimes(4)
})
