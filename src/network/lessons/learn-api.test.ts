/*
 * Checks that `claimGift` sends one fixed request for the gift's link, whatever order its
 * parameters have, and nothing for other links.
 */
import { expect, it, vi } from 'vitest'
import { createLearnApi } from './learn-api'

it.each([
  ['&do=getcoupon&op=regGive', '领取成功'],
  [' ?op=regGive&do=getcoupon ', '领取成功'],
  ['do=balance&op=addOrder&price=100', ''],
  ['do=getcoupon&op=exchange&id=3', ''],
  ['', ''],
])('claims with the link "%s" nothing but the gift', async (link, said) => {
  const callApi = vi.fn(async () => ({ errno: 0, message: ' 领取成功 ', data: null }))
  const api = createLearnApi({ callApi, callApiAsUser: callApi })
  expect(await api.claimGift(link)).toBe(said)
  // For other links the service must not be called at all.
  expect(callApi.mock.calls).toEqual(said ? [['getcoupon', 'regGive']] : [])
})
