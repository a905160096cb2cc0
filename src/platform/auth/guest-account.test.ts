import { expect, it, vi } from 'vitest'
import { clearGuestHint, rememberGuestHint } from '@/utils/session'
import { createOfferGuestAccount } from './guest-account'

it('asks the server only when the device knows nothing, and believes a no for this run', async () => {
  const callApi = vi.fn()
  const offer = createOfferGuestAccount({ callApi })
  const offered = vi.fn()
  const asked = async () => {
    offered.mockClear()
    await offer(offered)
    return [offered.mock.calls.flat(), callApi.mock.calls.length]
  }
  callApi.mockRejectedValueOnce(new Error('offline'))
  expect(await asked()).toEqual([[false], 1])
  callApi.mockResolvedValue({ errno: 0, data: { has_guest: 1 } })
  expect([await asked(), await asked()]).toEqual([[[false, true], 2], [[true], 2]])
  clearGuestHint()
  callApi.mockResolvedValue({ errno: 0, data: { has_guest: 0 } })
  expect([await asked(), await asked()]).toEqual([[[false], 3], [[false], 3]])
  rememberGuestHint(7)
  expect(await asked()).toEqual([[true], 3])
})
