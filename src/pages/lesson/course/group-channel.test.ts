/*
 * Checks which channel each kind of chat leads to, and that a teacher id of 0 gives none.
 */
import { expect, it } from 'vitest'
import { groupChannel } from './group-channel'

it.each([
  [-1, 25, ''],
  [0, 25, 'room'],
  [1, 25, '10000025'],
  [1, 0, ''],
  [2, 25, '7'],
])('of kind %i and teacher %i is "%s"', (chatType, teacherid, channel) => {
  expect(groupChannel({ chatType, chatChannel: 'room' }, { teacherid }, '7')).toBe(channel)
})
