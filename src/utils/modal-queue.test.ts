import { expect, it } from 'vitest'
import { modalState, queueModal, resolveModal } from './modal-queue'

it('shows the questions one after the other and answers each by its own button', async () => {
  const answers = [queueModal({ content: 'a' }), queueModal({ title: '', content: 0, showCancel: false }), queueModal({ maskClose: false })]
  const shown: unknown[] = []
  for (const answer of [true, true, false]) {
    shown.push([modalState.title, modalState.content, modalState.showCancel, modalState.maskClose, modalState.backAnswer])
    resolveModal(answer)
  }
  expect(shown).toEqual([['提示', 'a', true, true, false], ['', '0', false, false, true], ['提示', '', true, false, null]])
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

it('drops a question that is taken back, whether it is shown or waits', async () => {
  const [first, second] = [new AbortController(), new AbortController()]
  const answers = [queueModal({ signal: first.signal }), queueModal({ signal: second.signal }), queueModal({ content: 'last' })]
  second.abort()
  first.abort()
  expect(modalState.content).toBe('last')
  resolveModal(true)
  expect(await Promise.all(answers)).toEqual([false, false, true])
})
