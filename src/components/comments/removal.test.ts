/*
 * Checks that a comment the service no longer finds counts as removed without a word, while a
 * refusal is told and answers false.
 */
import { expect, it, vi } from 'vitest'
import { errnoNoRight, errnoNotFound } from '@/core/protocol/errno'
import { removeAfterAsking } from './removal'

/**
 * Vitest moves `vi.mock` above the imports, so its factory needs a `toast` made just as early.
 */
const { toast } = vi.hoisted(() => ({ toast: vi.fn() }))
vi.mock('@/kit/dialogs', () => ({ toast }))
vi.mock('@/utils/modal-queue', () => ({ queueModal: async () => true }))

it('takes what had gone before for removed, and says why something stays', async () => {
  const remove = (errno: number, message: string) => removeAfterAsking('删除评论', '确定删除？', async () => ({ errno, message, data: null }))
  expect([await remove(errnoNotFound, '评论不存在或已删除'), await remove(errnoNoRight, '只能删除自己的评论')]).toEqual([true, false])
  expect(toast.mock.calls).toEqual([['只能删除自己的评论']])
})
