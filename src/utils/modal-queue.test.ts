/*
 * Runs the queue of questions with made-up pages: `onTop` is the one on show, `closed` holds those
 * that are gone. The tests queue questions, answer them, take them back or change the page, then
 * look at the shared modalState and at what the promises gave. State and queue outlive a test, so
 * a question left open could show in the next one.
 */
import { expect, it, vi } from 'vitest'
import { nextTick, shallowRef } from 'vue'
import type { Page } from '@/kit/pages'
import { modalState, queueModal, resolveModal } from './modal-queue'

const onTop = shallowRef<Page | null>(null)
const closed = new Set<Page>()
vi.mock('@/kit/pages', () => ({ isOpenPage: (page: Page) => !closed.has(page) }))
vi.mock('./navigation', () => ({
  getTopPage: () => onTop.value,
  isTopPage: (page: Page | null) => !page || page === onTop.value,
}))

it('shows the questions one after the other and answers each by its own button', async () => {
  const answers = [queueModal({ content: 'a' }), queueModal({ title: '', content: 0, showCancel: false }), queueModal({ maskClose: false })]
  const shown: unknown[] = []
  for (const answer of [true, true, false]) {
    shown.push([modalState.title, modalState.content, modalState.showCancel, modalState.maskClose, modalState.backAnswer])
    resolveModal(answer)
  }
  // The back key answers no where cancel is offered, yes where only confirm is, and nothing where
  // maskClose is false.
  expect(shown).toEqual([['提示', 'a', true, true, false], ['', '0', false, false, true], ['提示', '', true, false, null]])
  expect(await Promise.all(answers)).toEqual([true, true, false])
  resolveModal(true)
  expect(modalState.show).toBe(false)
})

it('goes on after a callback that throws', async () => {
  const first = queueModal({ success: () => { throw new Error('broken') } })
  const second = queueModal({ content: 'next' })
  // The error still reaches the caller, but only after the promise has settled and the next
  // question is up.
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
  // The second one was only waiting; the first is on show, so taking it back also brings up the
  // next.
  first.abort()
  expect(modalState.content).toBe('last')
  resolveModal(true)
  expect(await Promise.all(answers)).toEqual([false, false, true])
})

it('shows the question of a page only there, lets those that follow the user pass, and forgets it with its page', async () => {
  const [first, second] = ['a', 'b'].map((route, id): Page => ({ id, route, url: route, query: {} }))
  const open = async (page?: Page) => {
    onTop.value = page ?? null
    // The queue's watcher runs with the next tick, not at the assignment.
    await nextTick()
  }
  await open(first)
  const answers = [queueModal({ content: 'of a' })]
  await open(second)
  expect(modalState.show).toBe(false)
  answers.push(queueModal({ content: 'to everybody', everywhere: true }))
  expect(modalState.content).toBe('to everybody')
  resolveModal(true)
  expect(modalState.show).toBe(false)
  await open(first)
  expect([modalState.show, modalState.content]).toEqual([true, 'of a'])
  resolveModal(false)
  expect(await Promise.all(answers)).toEqual([false, true])

  const heard = vi.fn()
  const taken = new AbortController()
  void queueModal({ signal: taken.signal }).then(heard)
  if (first) closed.add(first)
  await open(second)
  // The question went when its page was found closed, so the abort finds nothing to answer and the
  // promise stays open.
  taken.abort()
  await open(first)
  expect([modalState.show, heard.mock.calls]).toEqual([false, []])
})
