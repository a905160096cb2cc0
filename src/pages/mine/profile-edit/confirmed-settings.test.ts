/*
 * Plays quick taps and late answers against the settings store, with a save that stays open until
 * the test answers it. This makes it possible to tap again while a save is under way and to see
 * which values are really sent.
 */
import { expect, it } from 'vitest'
import type { SettingName } from '@/core/protocol/settings'
import { useConfirmedSettings } from './confirmed-settings'

/** A server that answers when it is told to. */
function open() {
  const calls: { value: number; answer(saved: boolean): Promise<void> }[] = []
  const settings = useConfirmedSettings((_name: SettingName, value) =>
    new Promise((resolve) => {
      calls.push({
        value,
        answer: async (saved) => {
          resolve(saved)
          // Waits a turn of the timers so that the store can react and send its next value;
          // without it the next entry of the calls wouldn't be there yet.
          await new Promise((next) => setTimeout(next))
        },
      })
    }))
  return { settings, calls }
}

// With 1 and 0 tapped and the 1 refused, the newest value 0 is what the server has, so nothing
// more is sent. With 1, 0, 1 the refused value equals the newest, so it goes back to 0 without
// another try.
it.each<[string, taps: number[], answers: boolean[], sent: number[], shown: number]>([
  ['a change that is refused', [1], [false], [1], 0],
  ['a double tap without a network', [1, 0], [false], [1], 0],
  ['a double tap that gets through', [1, 0], [true, true], [1, 0], 0],
  ['a double tap whose second half is refused', [1, 0], [true, false], [1, 0], 1],
  ['three taps, the first refused', [1, 0, 1], [false], [1], 0],
])('shows what the server has after %s', async (_what, taps, answers, sent, shown) => {
  const { settings, calls } = open()
  await settings.load(async () => ({ yinshen: 0, fan_chat: 1 }))
  for (const value of taps) void settings.change('yinshen', value)
  // The newest tap shows before any answer has come.
  expect(settings.shown.yinshen).toBe(taps.at(-1))
  for (const [index, saved] of answers.entries()) await calls[index].answer(saved)
  expect([calls.map(({ value }) => value), settings.shown]).toEqual([sent, { yinshen: shown, fan_chat: 1 }])
})

it('keeps a change from an answer that is older', async () => {
  const { settings, calls } = open()
  let reply = (_values: object) => {}
  // The store calls the reader at once, so the reply function is in place before the change below.
  const loaded = settings.load(() => new Promise((resolve) => (reply = resolve)))
  void settings.change('sound', 1)
  // The change has to be finished before the older reply comes, as that reply's 0 must not replace
  // the saved 1. The untouched "ai" is still taken over.
  await calls[0].answer(true)
  reply({ sound: 0, ai: 1 })
  await loaded
  expect(settings.shown).toEqual({ sound: 1, ai: 1 })
})
