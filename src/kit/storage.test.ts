/*
 * Round trips through the store, comparing values and types, then writes that must leave the old
 * value alone.
 */
import { expect, it } from 'vitest'
import { itemKeys, readItem, removeItem, writeItem } from './storage'

it('gives back what was stored, in its type', () => {
  const record = { uid: '1', list: [1, null] }
  const values = ['', 'text', '{"a":1}', '@json:5', 5, false, null, record]
  for (const value of values) {
    expect(writeItem('value', value)).toBe(true)
    expect(readItem('value')).toEqual(value)
  }
  expect(readItem('value')).not.toBe(record)
  expect(itemKeys()).toEqual(['value'])
  removeItem('value')
  expect(readItem('value')).toBeUndefined()
})

it('says so when a value cannot be stored, and keeps the old one', () => {
  const circle: { self?: unknown } = {}
  circle.self = circle
  writeItem('kept', 'old')
  // These yield no JSON, so nothing is written.
  for (const value of [undefined, circle, () => 1]) expect(writeItem('kept', value)).toBe(false)
  expect(readItem('kept')).toBe('old')
})
