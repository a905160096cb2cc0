/*
 * Holds `isSigned` to fixed digests: the order of the items doesn't matter, but a changed item or
 * another key fails.
 */
import { expect, it } from 'vitest'
import { isSigned } from './signature'

const settings = { appKey: 'abcdefghijklmn', signSalt: 'saltsaltsalt123', signToken: '' }
const query =
  'i=23&Osystem=android&marketType=apicloud&version=1.0.0&appuid=1001&originuid=&do=common&op=getText&appKey=abcdefghijklmn&login=yk'

it('accepts the digest over the items as they stand, in any order', () => {
  const signed = `${query}&sign=ccd53484590709aa5e798b89f144d24b`
  expect(isSigned(signed, settings)).toBe(true)
  expect(isSigned(signed.split('&').reverse().join('&'), settings)).toBe(true)
  // A token is hashed too, as `&token=T1` after the salt, so the same query needs another digest.
  expect(isSigned(`${query}&sign=47e17b7b7d18f082cf534f41a84693c8`, { ...settings, signToken: 'T1' })).toBe(true)
  expect(isSigned(signed.replace('1001', '1002'), settings)).toBe(false)
  expect(isSigned(signed, { ...settings, appKey: 'other' })).toBe(false)
})
