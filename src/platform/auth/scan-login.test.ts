/*
 * Checks `ScanLogin` against a stubbed API and a manual clock: the address for a scan, and the
 * polling that follows it. Queued API answers stand for successive asks, and advancing the clock
 * brings on the next one. Each test gets a new instance, while the clock runs on through them all.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { makeScanKey, ScanLogin } from './scan-login'

const clock = new ManualClock()
const callApi = vi.fn()
let scans: ScanLogin
beforeEach(() => {
  callApi.mockReset()
  scans = new ScanLogin({ api: { callApi }, clock })
})

/**
 * With this `errno` polling goes on; 40000 below ends it as refused.
 */
const waiting = { errno: 40400, message: '等待授权', data: null }

it('leads to the service’s page for the scan, where the service is set up for it', async () => {
  const data = { wx_appid: 'wx', qq_appid: '', callback_base: 'https://a.example/', stand_in: {} }
  // The failed fetch isn't kept, so the second call asks again. Its answer then serves `qq` too,
  // which makes two calls for three addresses; the empty `qq_appid` gives null.
  callApi.mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ errno: 0, message: '', data })
  expect(await scans.scanAddress('weixin', 'key')).toBeNull()
  expect(await scans.scanAddress('weixin', 'key')).toEqual({
    url: 'https://a.example/app/index.php?i=23&c=entry&m=rorazuv_iverad&do=login&op=weixin&platform=APP&deviceId=key',
    showsCode: true,
  })
  expect([await scans.scanAddress('qq', 'key'), callApi.mock.calls.length]).toEqual([null, 2])
})

it('asks once a second until the user is known, has refused, or three minutes are over', async () => {
  const user = { openid: 'o', ticket: 't' }
  callApi.mockResolvedValueOnce(waiting).mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce({ errno: 0, message: '', data: user })
  const found = scans.poll('key').result
  // The asks fall at 0, 1000 and 2000 ms: waiting, a network error that doesn't end the polling,
  // then the user.
  await clock.advance(2000)
  expect(await found).toEqual({ status: 'confirmed', userinfo: user })

  callApi.mockResolvedValueOnce({ errno: 40000, message: '已拒绝授权', data: null })
  expect(await scans.poll('key').result).toEqual({ status: 'refused', message: '已拒绝授权' })
  callApi.mockResolvedValue(waiting)
  const late = scans.poll('key').result
  await clock.advance(181_000)
  expect(await late).toEqual({ status: 'expired' })
})

it('asks no more once it is cancelled', async () => {
  callApi.mockResolvedValue(waiting)
  const { result, cancel } = scans.poll('key')
  await clock.advance(500)
  cancel()
  expect(await result).toEqual({ status: 'canceled' })
  await clock.advance(5000)
  // One call and no timer left: `cancel` ends the polling without another ask, unlike `leave`
  // below.
  expect([callApi.mock.calls.length, clock.pending]).toEqual([1, 0])
})

it('asks a last time when the user comes back at once with his answer', async () => {
  const user = { openid: 'o', ticket: 't' }
  callApi.mockResolvedValueOnce(waiting).mockResolvedValueOnce({ errno: 0, message: '', data: user }).mockResolvedValue(waiting)
  const quick = scans.poll('key')
  await clock.advance(500)
  // Leaving at 500 ms asks at once instead of at 1000, and that ask finds the user. When the last
  // ask still says waiting, the result is `canceled`.
  quick.leave()
  expect(await quick.result).toEqual({ status: 'confirmed', userinfo: user })
  const without = scans.poll('key')
  without.leave()
  expect(await without.result).toEqual({ status: 'canceled' })
})

it('makes keys that nobody can guess', () => {
  expect(makeScanKey()).toMatch(/^web-scan-[\da-f]{32}$/)
  expect(makeScanKey()).not.toBe(makeScanKey())
})
