import { afterAll, beforeAll, expect, it } from 'vitest'
import type { LoginReply, ScannedUser } from '@/core/protocol/accounts'
import type { MemberCard } from '@/core/protocol/members'
import type { Client } from '../testing/client'
import { authorise, codeOf, passOf } from '../testing/stand-in'
import { startService, type TestService } from '../testing/start'

let service: TestService
let visitor: Client
beforeAll(async () => {
  service = await startService()
  visitor = service.client()
})
afterAll(() => service.close())

const login = (fields: Record<string, string>) => visitor.api<LoginReply>('do=login', fields)
/**
 * The whole reply to a proof that is spent, made up or from another provider.
 */
const used = (label: string) => ({ errno: 40000, message: `${label}授权已失效，请重新授权`, data: null })

it('signs in whom the provider confirms, and nobody else', async () => {
  const code = await codeOf(visitor, 'weixin', '小满')
  // A try at the wrong provider doesn't use the code up: the next login succeeds with it.
  expect(await login({ type: 'qq', code })).toEqual(used('QQ'))
  const { data } = await login({ type: 'weixin', code })
  expect(data).toMatchObject({ is_new: 1, originuid: expect.any(String) })
  expect(await login({ type: 'weixin', code })).toEqual(used('微信'))
  // The id that a body names proves nothing.
  expect(await login({ type: 'weixin', openId: 'stand-in 小满', accessToken: 'x', uuid: 'x' })).toEqual(used('微信'))

  // A second code for the same person finds the account, and the reply then has no is_new.
  const again = (await login({ type: 'weixin', code: await codeOf(visitor, 'weixin', '小满') })).data
  expect([again.uid, again.is_new]).toEqual([data.uid, undefined])
  visitor.login = again
  await visitor.connect()
  await visitor.enter()
  expect((await visitor.request<MemberCard>('game.gameHandler.getMemberInfo', { uid: again.uid })).data).toMatchObject({ nickname: '小满', login: 'weixin' })
})

it('takes a scan’s ticket once, for its own provider', async () => {
  const { ticket, nickname } = (await authorise(visitor, 'qq', '阿青', true)) as ScannedUser
  expect(nickname).toBe('阿青')
  // The ticket survives this refusal too, and is spent only by the qq login that follows.
  expect(await login({ type: 'weixin', ticket })).toEqual(used('微信'))
  const { data } = await login({ type: 'qq', ticket })
  expect(data.is_new).toBe(1)
  expect(await login({ type: 'qq', ticket })).toEqual(used('QQ'))
  // Ticket and code lead to one identity, so to one account.
  expect((await login({ type: 'qq', code: await codeOf(visitor, 'qq', '阿青') })).data.uid).toBe(data.uid)
})

it('tells the app that waits whether the user is still thinking, or said no', async () => {
  const key = 'web-scan-of-somebody'
  const ask = () => visitor.api('do=login&op=getUserinfo', { deviceId: key })
  // 40400 means that there is no answer yet.
  expect(await ask()).toMatchObject({ errno: 40400 })
  const page = new URL(`/app/authorise/weixin?key=${key}`, visitor.url)
  const answer = (fields: object) => fetch(page, { method: 'POST', body: new URLSearchParams({ key, ...fields }) })
  // Another site's page, which can't read what its user would send.
  expect((await fetch(page)).headers.get('access-control-allow-origin')).toBe(visitor.url)
  // An answer without the page's pass changes nothing, so the app is still told to wait.
  await answer({ answer: 'allow', account: '阿青' })
  expect(await ask()).toMatchObject({ errno: 40400 })
  // With the pass the refusal counts, and the waiting app gets a final error.
  await answer({ answer: 'refuse', pass: await passOf(visitor, 'weixin', key) })
  expect(await ask()).toEqual({ errno: 40000, message: '已拒绝授权', data: null })
})

it('joins a provider to a guest’s account, unless that identity has one', async () => {
  const guest = service.client()
  const { uid } = await guest.signInAsGuest('guest-phone')
  const bind = (channel: string, code: string) => guest.api('do=login&op=guestBind', { channel, code, uuid: 'guest-phone' })

  // Opens the account that already owns this identity, for the conflict below.
  const owner = (await login({ type: 'weixin', code: await codeOf(visitor, 'weixin', '老账号') })).data.uid
  expect(await bind('weixin', await codeOf(guest, 'weixin', '老账号'))).toMatchObject({
    errno: 30, data: { conflict: 1, channel: 'weixin', owner: { uid: owner, nickname: '老账号' } },
  })
  // The conflict left the guest unbound, so another identity can still join.
  expect(await bind('qq', await codeOf(guest, 'qq', '新朋友'))).toEqual({ errno: 0, message: '', data: { login: 'qq' } })
  expect((await login({ type: 'qq', code: await codeOf(visitor, 'qq', '新朋友') })).data.uid).toBe(uid)
  // The device still opens the same account, which now tells its provider.
  expect(await guest.signInAsGuest('guest-phone')).toMatchObject({ uid, bound_login: 'qq' })
  // Bound once, the account's kind is no longer 'yk', and needGuest refuses before the code is
  // looked at.
  expect(await bind('weixin', await codeOf(guest, 'weixin', '还有一个'))).toMatchObject({ errno: 40000, message: '当前账号无需绑定' })
})

it('stands in for nobody where others can reach it', async () => {
  // Needs a service with settings of its own, which the shared afterAll doesn't close.
  const open = await startService({ host: '0.0.0.0', dev: false })
  const client = open.client()
  expect(await client.api('do=login&op=oauthWeb')).toMatchObject({ errno: 40000, message: '缺少配置' })
  expect(await client.api('do=login', { type: 'weixin', code: 'x' })).toMatchObject({ errno: 40000, message: '暂不支持微信登录，请换其他方式' })
  expect((await fetch(new URL('/app/authorise/weixin?key=web-scan-of-somebody', client.url))).status).toBe(404)
  await open.close()
})
