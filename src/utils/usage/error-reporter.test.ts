/*
 * Exercises ErrorReporter with a settable time and mocked send and heal functions: how thrown
 * values become texts, how repeats and floods are held back, and which rejections are not sent.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ErrorReporter } from './error-reporter'

let now = 0
const send = vi.fn()
const heal = vi.fn()
const create = () => new ErrorReporter({ now: () => now, send, heal, topRoute: () => 'pages/a' })

beforeEach(() => {
  now = 1_000_000
  vi.clearAllMocks()
})

const loop: { self?: unknown } = {}
// The cycle makes JSON.stringify throw, which leads to the fallback text.
loop.self = loop

it.each([
  [Object.assign(new Error('x'.repeat(400)), { stack: 's'.repeat(600) }), 'x'.repeat(300), 's'.repeat(500)],
  [Object.assign(new Error(''), { stack: undefined }), 'unknown', ''],
  [{ errMsg: '', msg: 'no', code: 5, stack: 'at' }, 'no {"errMsg":"","msg":"no","code":5,"stack":"at"}', 'at'],
  [loop, '[unserializable object]', ''],
  [undefined, 'unknown', ''],
  ['text', 'text', ''],
])('tells what went wrong, whatever was thrown (%#)', (error, message, stack) => {
  create().report('view', error, { info: 'render' })
  expect(send).toHaveBeenCalledExactlyOnceWith({ kind: 'view', message, stack, route: 'pages/a', info: 'render' })
})

it('reports an error again after five minutes, and thirty in a run', () => {
  const reporter = create()
  // The calls fall at 0, 10 and 301 seconds: the second is within the 300 seconds of rest, the
  // third is past them.
  for (const wait of [0, 10_000, 291_000]) {
    now += wait
    reporter.report('app', 'same')
  }
  expect(send).toHaveBeenCalledTimes(2)
  for (let n = 0; n < 40; n++) reporter.report('app', `error ${n}`)
  // Two reports are already spent, so 28 of the 40 new messages go out.
  expect(send).toHaveBeenCalledTimes(30)
  reporter.report('app', 'error 39')
  // The repeated error 39 only renews the last entry's time, so error 37 keeps its place.
  expect(reporter.recent.map(({ message }) => message)).toEqual(['error 37', 'error 38', 'error 39'])
})

it('keeps a stopped sound to itself, and passes on what has a cure', () => {
  const reporter = create()
  const message = 'The play() request was interrupted by a call to pause().'
  reporter.report('rejection', new Error(message))
  expect([send.mock.calls.length, heal.mock.calls.length, reporter.recent.length]).toEqual([0, 0, 1])
  reporter.report('app', new Error(message))
  expect([send.mock.calls.length, heal.mock.calls]).toEqual([1, [[message]]])
})
