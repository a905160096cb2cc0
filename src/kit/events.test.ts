/*
 * Handlers note their calls, and the sink its errors, in one list, so the expected arrays check
 * order as well as content. The bus is shared by the whole module: handlers that a test doesn't
 * remove stay on it.
 */
import { afterEach, expect, it } from 'vitest'
import { deliverPush, emit, on, onPush } from './events'
import { setFaultSink } from './faults'

declare module './events' {
  interface AppEvents {
    'test:count': number
  }
}

afterEach(() => setFaultSink((error) => console.error(error)))

it('calls handlers in their order, whatever one of them does', () => {
  const seen: string[] = []
  setFaultSink((error) => seen.push(String(error)))
  const leave = on('test:count', (count) => {
    seen.push(`first ${count}`)
    leave()
    on('test:count', () => seen.push('late'))
  })
  on('test:count', () => {
    throw new Error('fault')
  })
  on('test:count', (count) => seen.push(`last ${count}`))
  emit('test:count', 1)
  // "late" was added during this emit and first runs in the next, when "first" has already left.
  expect(seen.splice(0)).toEqual(['first 1', 'Error: fault', 'last 1'])
  emit('test:count', 2)
  expect(seen).toEqual(['Error: fault', 'last 2', 'late'])
})

it('keeps the message that started the app for the first handler', () => {
  const seen: unknown[] = []
  // Nobody listens yet, so this is queued until `onPush` hands it over.
  deliverPush({ type: 'click', payload: 1 })
  const leave = onPush(({ payload }) => seen.push(payload))
  deliverPush({ type: 'receive', payload: 2 })
  leave()
  expect(seen).toEqual([1, 2])
})
