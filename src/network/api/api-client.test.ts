/*
 * Exercises the API client, its signing and its reply parsing with the HTTP request mocked.
 * Answers are handed out in order, and a new client spends the first on discovering the service
 * address, so tests of a call queue `found` ahead of the answer they are about.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { request } from '@/kit/http'
import { readItem, removeItem } from '@/kit/storage'
import { createComputerApi } from '@/network/play/computer-api'
import { clientConfig } from '@/utils/client-config'
import { writeStoredUserinfo } from '@/utils/session'
import { ApiClient, buildHttpContext } from './api-client'
import { normalizeApiReply } from './api-reply'
import { encodeForm, setTenantParam, signApiUrl } from './api-signature'

// Vitest hoists this above the imports, so the client gets the mock as well.
vi.mock('@/kit/http', () => ({ request: vi.fn() }))

const respond = vi.mocked(request)
const client = () => new ApiClient({ config: clientConfig, preferWebLines: true })
const json = (data: unknown, errno: unknown = 0) => ({ status: 200, text: JSON.stringify({ errno, message: '', data }) })
const found = json({ lesson_url: 'https://s/api?i=1' })

beforeEach(() => {
  // Drops queued answers too, which would otherwise reach the next test.
  respond.mockReset()
  writeStoredUserinfo({ uid: 7, originuid: 'a&b', usertype: 'weixin', userexpire: 1 })
})

it('signs what the service checks', () => {
  const url = 'https://s/api?i=23&Osystem=android&marketType=apicloud&version=1.0.0&appuid=1001&originuid=&do=common&op=getText'
  const keys = { appKey: 'abcdefghijklmn', signSalt: 'saltsaltsalt123' }
  // Cuts off the address that went in, leaving what signing appended.
  const sign = (loginType: string, signToken = '') => signApiUrl(url, { ...keys, loginType, signToken }).slice(url.length)
  expect(sign('yk')).toBe('&appKey=abcdefghijklmn&login=yk&sign=ccd53484590709aa5e798b89f144d24b')
  expect(sign('yk', 'T1')).toContain('&login=yk&sign=47e17b7b7d18f082cf534f41a84693c8')
  expect(sign('')).not.toContain('login=')
  // A key of blanks counts as missing, and the error names the setting.
  expect(() => signApiUrl(url, { ...keys, appKey: ' ', loginType: '', signToken: '' })).toThrow('VITE_APP_KEY')
})

it('writes addresses and forms', () => {
  // An existing `i` is replaced wherever it stands, repeats included; a missing one is appended,
  // after "?" if there is no query yet.
  expect(['u?i=5&x=1&i=6', 'u?x=1', 'u'].map((url) => setTenantParam(url, 23))).toEqual(['u?i=23&x=1&i=23', 'u?x=1&i=23', 'u?i=23'])
  // Null is sent as an empty value, undefined is left out, and 0 is kept.
  expect(encodeForm({ a: null, 'b c': 'd e', f: undefined, g: 0 })).toBe('a=&b%20c=d%20e&g=0')
})

it('discovers once for all calls, and anew after a failure', async () => {
  const api = client()
  respond.mockResolvedValueOnce({ status: 502, text: '' })
  await expect(api.callApi('common', 'getShenhe')).rejects.toThrow('discover lesson_url failed: 502')
  respond.mockResolvedValueOnce(found).mockResolvedValue(json(1, '0'))
  expect(await Promise.all([api.callApi('common', 'getShenhe'), api.callApi('common', 'getShenhe')])).toEqual(
    Array(2).fill({ errno: 0, message: '', data: 1 }),
  )
  // Four requests: the failed discovery, one discovery shared by both calls, then a post for each.
  expect(respond.mock.calls.map(([url]) => url.split('?')[0])).toEqual(['/discover', '/discover', 'https://s/api', 'https://s/api'])
  const device = 'i=23&Osystem=android&marketType=direct&version=1.0.0'
  expect(respond.mock.lastCall?.[0]).toContain(`?${device}&appuid=7&originuid=a%26b&do=common&op=getShenhe&appKey=`)
})

it.each([
  ['an HTTP status', { status: 500, text: '{}' }, 'plenk post failed: 500'],
  ['a page', { status: 200, text: '<html>' }, 'invalid json'],
  ['silence', new Error('request timeout'), '网络请求超时，请检查网络后重试'],
])('rejects for %s', async (_name, answer, message) => {
  // Discovery succeeds, so the failure below belongs to the post itself.
  respond.mockResolvedValueOnce(found)
  if (answer instanceof Error) respond.mockRejectedValue(answer)
  else respond.mockResolvedValue(answer)
  await expect(client().callApiAsUser('data', 'init')).rejects.toThrow(message)
})

it('asks nothing as a user that isn’t there', async () => {
  writeStoredUserinfo(null)
  // Resolves with a refusal instead of rejecting, before even discovery is tried.
  expect(await client().callApiAsUser('data', 'init')).toEqual({ errno: -1, message: '未登录', data: 0 })
  expect(respond).not.toHaveBeenCalled()
})

it('takes lines and background policy from one answer, and no line from a failure', async () => {
  // Storage outlives a single test, and the first check below needs the policy absent.
  removeItem('wsBackgroundPolicy')
  const fetchLines = (answer: { status: number; text: string }) => {
    respond.mockResolvedValue(answer)
    return client().fetchWsServers('https://s/api?i=23', buildHttpContext())
  }
  const servers = { web: 'w:1', qlcp: 'q:1' }
  // The client prefers web lines, so 'w:1' is split into host and port and 'q:1' is passed over. A
  // `tempTime` of 0 stores no policy.
  expect((await fetchLines(json({ servers, tempTime: 0 }))).wsServers).toEqual([{ host: 'w', port: 1 }])
  expect(readItem('wsBackgroundPolicy')).toBeUndefined()
  await fetchLines(json({ servers, tempTime: '5000' }))
  expect(readItem('wsBackgroundPolicy')).toEqual({ disconnectMs: 5000 })
  // The answer does carry servers, but its error number rules them out.
  expect(await fetchLines(json({ servers }, 5))).toMatchObject({ wsServers: [], wsDiscovery: { errno: 5, detail: 'errno=5' } })
  expect(await fetchLines({ status: 200, text: 'x' })).toMatchObject({ wsServers: [], wsDiscovery: { detail: 'invalid json' } })
})

it('reads answers of every shape', () => {
  // A missing or unreadable number becomes -1, '0' becomes 0, and the message 5 becomes text. Null
  // data stays null.
  const read = ['x', { errno: '0', message: 5 }, { errno: 'y', data: null }].map(normalizeApiReply)
  expect(read).toEqual([
    { errno: -1, message: '', data: undefined },
    { errno: 0, message: '5', data: undefined },
    { errno: -1, message: '', data: null },
  ])
})

it('fills robot settings that the server leaves out, and survives its failure', async () => {
  const settings = (answer: Promise<unknown>) => createComputerApi({ callApiAsUser: vi.fn().mockReturnValue(answer) }).loadRobotSettings()
  const defaults = await settings(Promise.reject(new Error('no network')))
  expect(defaults).toMatchObject({ draw_step: 1, retry_time: 60, mm_referee: 0 })
  // '4' is read as 4 and 'x' as 0, while a `retry_time` of 0 and an `mm_referee` of 2 fall back to
  // the defaults 60 and 0.
  const data = { draw_step: '4', draw_score: 'x', retry_time: 0, mm_referee: 2 }
  expect(await settings(Promise.resolve({ errno: 0, data }))).toEqual({ ...defaults, draw_step: 4, draw_score: 0 })
})
