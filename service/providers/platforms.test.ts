/*
 * Runs the four platform lookups against a local HTTP server that plays the companies, and at the
 * end leads a whole scan through a started service. A test fills `answers` by path, calls a lookup
 * and compares the user that comes back; `asked` shows which parameters were sent. `answers` is
 * never emptied, so the order of the tests counts: the scan test trades its code with the WeChat
 * token answer that the first test left.
 */
import { createSign, generateKeyPairSync } from 'node:crypto'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished } from 'vitest'
import { ManualClock } from '@/core/clock'
import { readSettings } from '../settings'
import { startService } from '../testing/start'
import { platforms } from './platforms'
import { noProof } from './providers'

/** What the companies answer, by path; each call is noted. */
const answers: Record<string, object> = {}
const asked: URL[] = []
let companies: Server
let api = ''
const clock = new ManualClock()

beforeAll(async () => {
  companies = createServer((request, response) => {
    // `request.url` is only a path with its query, so it needs a base before it can be parsed.
    const url = new URL(request.url ?? '/', api)
    asked.push(url)
    // A path without an answer gives {}, which the lookups read as a proof that the provider
    // doesn't know, not as a silent provider.
    response.end(JSON.stringify(answers[url.pathname] ?? {}))
  })
  // Port 0 lets the system pick a free one, so `api` can only be built once the server listens.
  await new Promise<void>((resolve) => companies.listen(0, '127.0.0.1', resolve))
  api = `http://127.0.0.1:${(companies.address() as AddressInfo).port}`
})
afterAll(() => companies.close())
// Empties the array in place, so `asked[0]` is the first call of the running test.
beforeEach(() => asked.splice(0))

/**
 * A function and not a constant, because `api` is still empty while the file loads. One server can
 * play all four companies, as their paths differ.
 */
function settings() {
  return readSettings({
    WECHAT_APP_ID: 'wx', WECHAT_APP_SECRET: 's1', QQ_APP_ID: '101', QQ_APP_KEY: 's2', APPLE_APP_ID: 'app.id', HUAWEI_APP_ID: 'hw', HUAWEI_APP_SECRET: 's3',
    WECHAT_API_URL: api, QQ_API_URL: api, APPLE_API_URL: api, HUAWEI_API_URL: api,
  }).providers
}

it('trades a WeChat code for its user, and believes a token only when WeChat does', async () => {
  answers['/sns/oauth2/access_token'] = { access_token: 't', openid: 'o' }
  answers['/sns/userinfo'] = { openid: 'o', unionid: 'u', nickname: '小满', headimgurl: 'https://a.example/1', sex: 2 }
  // The unionid comes before the openid: `ids` starts with the one that all apps share.
  expect(await platforms.weixin({ proof: { ...noProof, code: 'c&1' }, settings: settings(), clock })).toEqual({
    ids: ['u', 'o'], nickname: '小满', avatar: 'https://a.example/1', gender: 2,
  })
  // The & in the code would split the query if it weren't encoded; here it must arrive whole.
  expect(Object.fromEntries(asked[0]!.searchParams)).toEqual({ appid: 'wx', secret: 's1', code: 'c&1', grant_type: 'authorization_code' })
  answers['/sns/userinfo'] = { errcode: 40001, errmsg: 'invalid credential' }
  // With an `openId` in the proof no code is traded: the token goes straight to the user info,
  // whose error has no openid, and that gives null.
  expect(await platforms.weixin({ proof: { ...noProof, accessToken: 'x', openId: 'o' }, settings: settings(), clock })).toBeNull()
})

it('refuses a QQ token that was given to another app', async () => {
  const call = { proof: { ...noProof, accessToken: 't' }, settings: settings(), clock }
  answers['/user/get_user_info'] = { ret: 0, nickname: '阿青', gender: '男', figureurl_qq_1: 'https://a.example/2' }
  answers['/oauth2.0/me'] = { client_id: '101', openid: 'o' }
  expect(await platforms.qq(call)).toEqual({ ids: ['o'], nickname: '阿青', avatar: 'https://a.example/2', gender: 1 })
  // Only the app id changes, so the null can come from nothing but the comparison with '101'.
  answers['/oauth2.0/me'] = { client_id: '999', openid: 'o' }
  expect(await platforms.qq(call)).toBeNull()
})

it('checks who signed an Apple token, for whom and until when', async () => {
  const { publicKey, privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  const stranger = generateKeyPairSync('rsa', { modulusLength: 2048 }).privateKey
  // The key is published under the kid that the tokens below name in their heads.
  answers['/auth/keys'] = { keys: [{ ...publicKey.export({ format: 'jwk' }), kid: 'k' }] }
  const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')
  // The issuer must equal the configured Apple address, which is the local server here. `exp`
  // counts in seconds while the clock gives milliseconds, hence the division.
  const good = { iss: api, aud: 'app.id', exp: clock.now() / 1000 + 60, sub: '001' }
  async function identify(claims: object, key = privateKey, alg = 'RS256') {
    const text = `${part({ kid: 'k', alg })}.${part(claims)}`
    // The signature covers head and body with the dot between them, the same text that
    // `signedClaims` verifies.
    const identityToken = `${text}.${createSign('RSA-SHA256').update(text).sign(key, 'base64url')}`
    return (await platforms.apple({ proof: { ...noProof, identityToken }, settings: settings(), clock }))?.ids ?? null
  }
  expect(await identify(good)).toEqual(['001'])
  // Each of these is properly signed and has one wrong claim, so a valid signature alone must not
  // be enough.
  for (const claims of [{ ...good, aud: 'other' }, { ...good, iss: 'x' }, { ...good, exp: clock.now() / 1000 - 1 }]) expect(await identify(claims)).toBeNull()
  // The first names the known kid but is signed with another key; the second has a valid signature
  // and is refused for its `alg` alone.
  expect([await identify(good, stranger), await identify(good, privateKey, 'none')]).toEqual([null, null])
})

it('trades a Huawei code, and says so when a company doesn’t answer', async () => {
  const claims = Buffer.from(JSON.stringify({ sub: 'h', aud: 'hw', display_name: '老张' })).toString('base64url')
  answers['/oauth2/v3/token'] = { id_token: `x.${claims}.y` }
  const call = { proof: { ...noProof, code: 'c' }, settings: settings(), clock }
  expect(await platforms.huawei(call)).toMatchObject({ ids: ['h'], nickname: '老张' })
  // Nothing is expected to listen on that port, so the request fails. That must throw and not give
  // null, which would tell the user that his authorization had expired.
  await expect(platforms.huawei({ ...call, settings: { ...settings(), huaweiApi: 'http://127.0.0.1:1' } })).rejects.toThrow('华为暂时没有响应，请稍后重试')
})

it('leads a scan to WeChat and back, and gives the app that waits its user’s proof', async () => {
  const service = await startService({ providers: { ...settings(), weixinWeb: { id: 'web', secret: 's4' } } })
  onTestFinished(() => service.close())
  const client = service.client()
  answers['/sns/userinfo'] = { openid: 'o', nickname: '小满' }
  const key = 'web-scan-0123456789abcdef'
  // Redirects aren't followed, so that the test can read where the service sends the browser.
  const open = (url: string) => fetch(url, { redirect: 'manual' })
  const start = await open(`${service.url}/app/index.php?i=23&do=login&op=weixin&platform=APP&deviceId=${key}`)
  const { searchParams: asks } = new URL(start.headers.get('location') ?? '')
  expect([asks.get('appid'), asks.get('state')]).toEqual(['web', key])

  // The return address already has a query, so code and state are appended with &. A state other
  // than the one sent out must be turned down.
  const back = asks.get('redirect_uri') ?? ''
  expect(await (await open(`${back}&code=c&state=another`)).text()).toContain('参数错误')
  expect(await (await open(`${back}&code=c&state=${key}`)).text()).toContain('授权成功')
  // The web page's own secret is used, not the app's 's1', because the proof came with a redirect.
  expect(asked[0]?.searchParams.get('secret')).toBe('s4')
  const { data: user } = await client.api<{ ticket: string }>('do=login&op=getUserinfo', { deviceId: key })
  expect((await client.api('do=login', { type: 'weixin', ticket: user.ticket })).data).toMatchObject({ is_new: 1 })
})
