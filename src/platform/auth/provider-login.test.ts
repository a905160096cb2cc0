/*
 * Drives `ProviderLogin` with a stubbed phone service, web window and scan polling, on a clock
 * that moves only when told. The configured `standIns` choose the path: without an entry the
 * phone's app is asked, with one the service's page opens and polling brings the answer. Either
 * way the answer ends as a login payload or as an error text for the user. The last test starts
 * from a stored `authorising` record instead, as after a reload.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { emit } from '@/kit/events'
import { eventAppHidden, eventAppResumed } from '@/utils/app-events'
import { authorising } from './authorising'
import { ProviderLogin } from './provider-login'

/**
 * Hoisted because `vi.mock` factories run before the file's ordinary constants exist. `huawei` is
 * left out of the providers so that it counts as not installed.
 */
const phone = vi.hoisted(() => ({ providers: vi.fn(async () => ['weixin', 'qq', 'apple']), login: vi.fn(), userInfo: vi.fn() }))
vi.mock('@/kit/native', () => ({ native: () => phone }))
vi.mock('@/kit/storage', async (importOriginal) => {
  const items = new Map<string, string>()
  const session = { getItem: (key: string) => items.get(key) ?? null, setItem: (key: string, text: string) => items.set(key, text), removeItem: (key: string) => items.delete(key) }
  return { ...(await importOriginal<object>()), session }
})
/**
 * Each opened window puts its own resolver in `leave`, so `shell.leave()` closes the latest one.
 */
const shell = vi.hoisted(() => ({ close: vi.fn(), open: vi.fn(), leave: () => {} }))
vi.mock('@/utils/web/web-shell', () => ({
  openWebShell: async (title: string, url: string) => {
    shell.open(title, url)
    return { close: shell.close, closed: new Promise<void>((resolve) => (shell.leave = resolve)) }
  },
}))

const clock = new ManualClock()
const fetchOauthWebConfig = vi.fn()
const poll = vi.fn()
const login = new ProviderLogin({ clock, scanLogin: { fetchOauthWebConfig, poll } })
const standIn = (standIns: object) => fetchOauthWebConfig.mockResolvedValue({ ok: true, cfg: { standIns } })

beforeEach(() => {
  vi.clearAllMocks()
  standIn({})
  // A failed user lookup becomes an empty user, so a login still gets its payload.
  phone.userInfo.mockRejectedValue(new Error('none'))
})

it('hands on the code when the company names nobody, and no code when it does', async () => {
  phone.login.mockResolvedValueOnce({ authResult: { code: 'c' } })
  expect(await login.authorise('weixin')).toMatchObject({ type: 'weixin', openId: '', code: 'c' })
  phone.login.mockResolvedValueOnce({ authResult: { openid: 'o', access_token: 't', code: 'c' } })
  // Gender 0 must survive as "0": the payload picks it with `??`, which passes over null and
  // undefined only.
  phone.userInfo.mockResolvedValueOnce({ userInfo: { nickname: '小满', gender: 0 } })
  const known = await login.authorise('qq')
  expect(known).toMatchObject({ openId: 'o', accessToken: 't', nickname: '小满', gender_type: '0' })
  expect(known).not.toHaveProperty('code')
  phone.login.mockResolvedValueOnce({ authResult: { user: 'u', identityToken: 'i' }, userInfo: { fullName: { givenName: '满', familyName: '' } } })
  expect(await login.authorise('apple')).toMatchObject({ uuid: 'u', identityToken: 'i', nickName: '满' })
})

it('says so when the app is missing, never opens, or comes back without an answer', async () => {
  await expect(login.authorise('huawei')).rejects.toThrow('当前设备未安装 华为 客户端或未启用对应模块')
  // This promise never settles, so only the clock and the app events can end the wait.
  phone.login.mockReturnValue(new Promise(() => {}))
  // Catching at once turns the rejection into its text and keeps it from going unhandled while the
  // clock advances.
  const ended = (provider: 'weixin' | 'qq') => login.authorise(provider).catch((error: Error) => error.message)

  const never = ended('weixin')
  await clock.advance(10_000)
  expect(await never).toMatch(/^没有打开微信/)

  const silent = ended('qq')
  // The user goes out twice: back for 4 seconds, away for a minute, then back for 5 before the
  // text is read.
  await clock.advance(60_000)
  emit(eventAppHidden, undefined)
  emit(eventAppResumed, undefined)
  await clock.advance(4000)
  emit(eventAppHidden, undefined)
  await clock.advance(60_000)
  emit(eventAppResumed, undefined)
  await clock.advance(5000)
  expect(await silent).toMatch(/^QQ 没有返回授权结果/)
  // A finished wait must leave no timer behind.
  expect(clock.pending).toBe(0)
})

it('asks on the service’s page where that stands for the company', async () => {
  standIn({ weixin: 'https://a.example/authorise/weixin' })
  // The page's answer has a code but no openid, so `openId` is empty and the code goes into the
  // payload.
  poll.mockReturnValueOnce({ result: Promise.resolve({ status: 'confirmed', userinfo: { code: 'c' } }), leave: vi.fn() })
  expect(await login.authorise('weixin')).toMatchObject({ type: 'weixin', openId: '', code: 'c' })
  expect(shell.open).toHaveBeenCalledWith('微信授权', expect.stringMatching(/^https:\/\/a\.example\/authorise\/weixin\?key=web-scan-/))
  expect(shell.close).toHaveBeenCalledTimes(1)

  poll.mockImplementationOnce(() => {
    let leave = () => {}
    const result = new Promise((resolve) => (leave = () => resolve({ status: 'canceled' })))
    return { result, leave: () => leave() }
  })
  const left = login.authorise('weixin')
  // Polling starts after the window has opened, so from the second call on `shell.leave` belongs
  // to this window and not to the first.
  await expect.poll(() => poll).toHaveBeenCalledTimes(2)
  shell.leave()
  await expect(left).rejects.toThrow('已取消微信授权')

  poll.mockReturnValueOnce({ result: Promise.resolve({ status: 'expired' }), leave: vi.fn() })
  await expect(login.authorise('weixin')).rejects.toThrow('微信没有返回授权结果')
})

it('goes on after a reload, and forgets what is too old for that', async () => {
  // `age` sets the start back: 200,000 ms is past the polling limit, so `goOn` gives null without
  // polling.
  const leave = (signsIn: boolean, age = 0) => authorising.write({ provider: 'weixin', key: 'k', signsIn, since: clock.now() - age })
  // The key is read after `goOn` has settled, to show that the record goes after success, error
  // and expiry alike.
  const goOn = async () => [await login.goOn().catch((error: Error) => error.message), authorising.read().key]
  poll.mockReturnValueOnce({ result: Promise.resolve({ status: 'confirmed', userinfo: { code: 'c' } }) })
  leave(true)
  expect(await goOn()).toMatchObject([{ type: 'weixin', code: 'c' }, ''])
  leave(false)
  expect(await goOn()).toEqual([expect.stringContaining('请返回后重新授权'), ''])
  leave(true, 200_000)
  expect(await goOn()).toEqual([null, ''])
})
