/*
 * Covers the stored login from reading and expiry to sign-out, going through the real storage
 * helpers. The cases share that storage and the session state, so what one writes is still there
 * for the next.
 */
import { expect, it } from 'vitest'
import { readItem, writeItem } from '@/kit/storage'
import {
  clearLocalSession,
  hasStoredLogin,
  hasStoredUid,
  isStoredLoginValid,
  readStoredUserinfo,
  sessionState,
  setSessionUser,
  writeStoredUserinfo,
} from './session'

const user = { uid: 7, originuid: 't', usertype: 'yk', userexpire: 1000 }

// 1 000 900 ms is cut to second 1000, so an expiry of 1000 still holds and 999 does not. "1000x"
// is parsed as 1000, while "abc" gives NaN, which fails the comparison.
it.each([
  ['this second', user, true],
  ['a second ago', { ...user, userexpire: 999 }, false],
  ['a text with more behind the digits', { ...user, userexpire: '1000x' }, true],
  ['no expiry', { ...user, userexpire: 'abc' }, false],
  ['no token', { ...user, originuid: '' }, false],
])('checks a login that ends: %s', (_name, record, valid) => {
  expect(isStoredLoginValid(record, 1_000_900)).toBe(valid)
})

it('reads what is stored as object or text, keeps unknown fields, and takes anything else for no login', () => {
  const stored = { uid: '7', originuid: null, extra: 1 }
  for (const value of [stored, JSON.stringify(stored)]) {
    writeItem('userinfo', value)
    expect(readStoredUserinfo()).toEqual({ uid: '7', originuid: '', usertype: '', userexpire: '', extra: 1 })
  }
  writeItem('userinfo', '{"uid":')
  expect([readStoredUserinfo(), hasStoredLogin()]).toEqual([null, false])
  writeItem('userinfo', { uid: '  ' })
  expect([hasStoredLogin(), hasStoredUid()]).toEqual([false, true])
})

it('remembers a guest who signs out, and nobody else', () => {
  // The guest comes second on purpose: his check for a missing hint also proves that the "weixin"
  // sign-out left none.
  for (const usertype of ['weixin', 'yk']) {
    writeStoredUserinfo({ ...user, usertype })
    setSessionUser(readStoredUserinfo())
    expect(sessionState.uid).toBe(7)
    expect(readItem('velk_guest_hint')).toBeUndefined()
    clearLocalSession()
    expect([readStoredUserinfo(), sessionState.uid, sessionState.userinfo]).toEqual([null, null, null])
  }
  expect(readItem('velk_guest_hint')).toContain('"uid":"7"')
})
