import { expect, it } from 'vitest'
import { modalState, queueModal, resolveModal } from './modal-queue'

it('shows the questions one after the other and answers each by its own button', async () => {
  const answers = [queueModal({ content: 'a' }), queueModal({ title: '', content: 0, showCancel: false }), queueModal({ maskClose: false })]
  const shown: unknown[] = []
  for (const answer of [true, true, false]) {
    shown.push([modalState.title, modalState.content, modalState.showCancel, modalState.maskClose])
    resolveModal(answer)
  }
  expect(shown).toEqual([['提示', 'a', true, true], ['', '0', false, false], ['提示', '', true, false]])
  expect(await Promise.all(answers)).toEqual([true, true, false])
  resolveModal(true)
  expect(modalState.show).toBe(false)
})

it('goes on after a callback that throws', async () => {
  const first = queueModal({ success: () => { throw new Error('broken') } })
  const second = queueModal({ content: 'next' })
  expect(() => resolveModal(true)).toThrow('broken')
  expect(await first).toBe(true)
  expect(modalState.content).toBe('next')
  resolveModal(false)
  expect(await second).toBe(false)
})
