/*
 * Checks GuestAccount with a stubbed callApi, so each test decides what the server answers. The
 * hints and the stored user live in session storage that outlasts a single test, which is why they
 * are emptied before each one, and a new GuestAccount forgets an earlier "none". The first test
 * follows the offer from the device's knowledge to the server's, the others the answers of bind.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { on } from '@/kit/events'
import { clearGuestHint, hasGuestHint, readStoredUserinfo, rememberGuestHint, writeStoredUserinfo } from '@/utils/session'
import { GuestAccount } from './guest-account'

const callApi = vi.fn()
let guest: GuestAccount
beforeEach(() => {
  callApi.mockReset()
  writeStoredUserinfo(null)
  clearGuestHint()
  guest = new GuestAccount({ callApi })
})

it('asks the server only when the device knows nothing, and believes a no for this run', async () => {
  const offered = vi.fn()
  // Gives the offers of this one call, but the count of server calls since the test began, so an
  // unchanged count means that nothing was asked.
  const asked = async () => {
    offered.mockClear()
    await guest.offerContinue(offered)
    return [offered.mock.calls.flat(), callApi.mock.calls.length]
  }
  // A failed request is no "no": the next call asks again, and the count goes from 1 to 2.
  callApi.mockRejectedValueOnce(new Error('offline'))
  expect(await asked()).toEqual([[false], 1])
  callApi.mockResolvedValue({ errno: 0, data: { has_guest: 1 } })
  // The order matters: the first call offers false, then true, and stores the hint; the second
  // finds it and needs no server.
  expect([await asked(), await asked()]).toEqual([[[false, true], 2], [[true], 2]])
  clearGuestHint()
  callApi.mockResolvedValue({ errno: 0, data: { has_guest: 0 } })
  // has_guest 0 is remembered in the object, so the count stays at 3 for the second call.
  expect([await asked(), await asked()]).toEqual([[[false], 3], [[false], 3]])
  // A hint on the device outranks the remembered "no", as it is looked at first.
  rememberGuestHint(7)
  expect(await asked()).toEqual([[true], 3])
})

it('tells the app at once that the guest’s account has another login now', async () => {
  writeStoredUserinfo({ uid: 7, originuid: 't', usertype: 'yk', userexpire: 2e9 })
  rememberGuestHint(7)
  const bound = vi.fn()
  const off = on('velk:guest-bound', bound)
  callApi.mockResolvedValue({ errno: 0, message: '', data: { login: 'qq' } })
  expect(await guest.bind('qq', { type: 'qq', nickname: '阿青', code: 'c' })).toEqual({ ok: true, message: '绑定成功' })
  // Type and nickname prove nothing and are left out, while a missing accessToken goes as an empty
  // text.
  expect(callApi).toHaveBeenCalledWith('login', 'guestBind', { channel: 'qq', code: 'c', accessToken: '', uuid: expect.stringMatching(/^h5-/) })
  expect([readStoredUserinfo()?.usertype, hasGuestHint(), bound.mock.calls]).toEqual(['qq', false, [['qq']]])
  off()
})

it('says whose the identity is, or why it can’t be joined', async () => {
  const conflict = { conflict: 1, channel: 'qq', owner: { uid: 9, nickname: '老张' } }
  callApi.mockResolvedValueOnce({ errno: 30, message: '', data: conflict })
  expect(await guest.bind('qq', {})).toEqual({ ok: false, message: '该身份已有账号', conflict: { uid: 9, nickname: '老张' } })
  // The same errno without conflict data names no owner, so it falls back to the general failure.
  callApi.mockResolvedValueOnce({ errno: 30, message: '', data: null })
  expect(await guest.bind('qq', {})).toEqual({ ok: false, message: '绑定失败，请重试' })
  callApi.mockRejectedValueOnce(new Error('offline'))
  expect(await guest.bind('qq', {})).toEqual({ ok: false, message: '网络不太好，请稍后重试' })
})
