/*
 * Checks that a tap on a like shows before any answer, that failures put it back, and that quick
 * taps end in the fewest requests.
 */
import { expect, it, vi } from 'vitest'
import { toggleLike } from './comment-like'

const answer = (liked: boolean, ok = true) => ({ ok, liked, message: '' })

it('shows a like at once, and in the end what the service says of it', async () => {
  const item = { islike: 0, prizenum: 3 }
  const answered = toggleLike(item, async () => answer(true))
  expect(item).toEqual({ islike: 1, prizenum: 4 })
  await answered
  expect(item).toEqual({ islike: 1, prizenum: 4 })

  await toggleLike(item, () => Promise.reject(new Error('offline')))
  await toggleLike(item, async () => answer(false, false))
  expect(item).toEqual({ islike: 1, prizenum: 4 })
  // The service knows better.
  await toggleLike(item, async () => answer(true))
  // The tap asked to take the like back and showed 0 and 3; the answer still says liked, so the
  // item returns to 1 and 4.
  expect(item).toEqual({ islike: 1, prizenum: 4 })
})

it('asks for what the last of several quick taps has left', async () => {
  const item = { islike: 0, prizenum: 0 }
  const send = vi.fn(async (wanted: boolean) => answer(wanted))
  await Promise.all([toggleLike(item, send), toggleLike(item, send)])
  // The second tap only changes the item; when true is confirmed the item shows 0, so false is
  // sent too.
  expect([send.mock.calls, item]).toEqual([[[true], [false]], { islike: 0, prizenum: 0 }])
  await Promise.all([toggleLike(item, send), toggleLike(item, send), toggleLike(item, send)])
  // Three taps leave what the first one asked for, so one request is enough.
  expect([send.mock.calls.slice(2), item]).toEqual([[[true]], { islike: 1, prizenum: 1 }])
})
