/*
 * Runs claims against a made-up amount of free space and a clock moved by hand, so that each limit
 * is met in exact numbers.
 */
import { expect, it } from 'vitest'
import { ManualClock } from '@/core/clock'
import { Disk } from './disk'

const megabyte = 1e6

it('gives everybody a share, and keeps the rest for games and orders', async () => {
  const clock = new ManualClock()
  let free = 2000 * megabyte
  const disk = new Disk(clock, '', () => free)
  const claim = (address: string, account: number, size: number) => {
    try {
      disk.claim({ address, account }, size * megabyte)
      return true
    } catch {
      return false
    }
  }
  // Beyond the reserve 1000 megabytes are free, so an account may keep 10 a day: 9 + 2 is too
  // much, at the other address as well.
  expect([claim('a', 1, 9), claim('a', 1, 2), claim('b', 1, 2), claim('a', 2, 10)]).toEqual([true, false, false, true])
  const others = Array.from({ length: 12 }, (_, index) => claim('a', 3 + index, 10))
  // The address may keep 100: 19 + 8 × 10 = 99, and a ninth would exceed it.
  expect(others.filter(Boolean)).toHaveLength(8)
  expect(claim('b', 20, 10)).toBe(true)
  // Whoever comes when all is taken finds something left.
  expect([claim('a', 30, 1), claim('a', 30, 1), claim('a', 1, 0.5)]).toEqual([true, false, true])

  await clock.advance(86_400_000)
  expect([claim('a', 1, 9), disk.isLow]).toEqual([true, false])
  free = 999 * megabyte
  // The free space is read again only after 1000 ms.
  await clock.advance(1000)
  expect([claim('c', 30, 0), disk.isLow]).toEqual([false, true])
})
