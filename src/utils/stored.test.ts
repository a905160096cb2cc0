/*
 * Runs a small table of its own through storedValues: one case switches accounts by rewriting the
 * userinfo item, the other clears the caches. The second case needs what the first leaves in
 * storage, such as level:8.
 */
import { expect, it } from 'vitest'
import { itemKeys, writeItem } from '@/kit/storage'
import { storedValues } from './stored'

const { stored, clearCaches } = storedValues({ level: 'user', sound: 'device', list: 'cache', 'page-*': 'cache' })
const number = { read: (value: unknown) => (typeof value === 'number' ? value : 1) }
const signIn = (uid: number | null) => writeItem('userinfo', { uid })

it('keeps what users store apart, a visitor’s too', () => {
  const level = stored('level', number)
  for (const uid of [null, 7, 8]) {
    signIn(uid)
    expect(level.read()).toBe(1)
    // Number(null) is 0, so the visitor stores 0 under the bare key, user 7 stores 70 and user 8
    // stores 80.
    level.write(Number(uid) * 10)
  }
  signIn(7)
  expect([level.take(), level.read()]).toEqual([70, 1])
  signIn(8)
  expect(level.read()).toBe(80)
})

it('clears caches and nothing else', () => {
  for (const key of ['sound', 'list', 'page-5'] as const) stored(key, number).write(2)
  writeItem('unknown', 'x')
  clearCaches()
  expect(itemKeys()).toEqual(expect.arrayContaining(['userinfo', 'level:8', 'sound', 'unknown']))
  expect(itemKeys()).not.toEqual(expect.arrayContaining(['list']))
  expect(itemKeys()).not.toEqual(expect.arrayContaining(['page-5']))
  writeItem('sound', 'broken')
  expect(stored('sound', number).read()).toBe(1)
})
