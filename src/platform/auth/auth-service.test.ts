/*
 * Runs `AuthService` against a fake API and looks at what it sends, returns and leaves in the
 * stored session. The answers are looked up by operation, so a test sets `answers` first and then
 * calls the service. Logins with a guest's or provider's proof go through `postSigned`; checking a
 * number, moving it and logging out go through `postLessonApi`, which is why the tests inspect
 * both mocks.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { hasGuestHint, readStoredUserinfo, writeStoredUserinfo } from '@/utils/session'
import { AuthService } from './auth-service'

const wsDiscovery = { httpOk: true, status: 200, errno: 0, qlcpCount: 0, detail: '' }
const answers: Record<string, unknown> = {}
/**
 * Cuts the address down to the part from `do=` on, so "/api?i=23&do=login" finds the answer
 * "do=login". An operation without an entry is answered with undefined.
 */
const answer = (url: string) => answers[/do=.*/.exec(url)?.[0] ?? '']
const api = {
  resolveLessonUrl: async () => '/api?i=23',
  postSigned: vi.fn(async (url: string, _signer: unknown, _body?: object) => ({ ok: true, status: 200, json: () => answer(url) })),
  postLessonApi: vi.fn(async (_context: { appuid: string; originuid: string }, query: string, _params?: object) => answer(query)),
  fetchWsServers: async () => ({ wsServers: [], wsDiscovery }),
}
const issued = (uid: number, more: object = {}) => ({ errno: 0, message: '', data: { uid, originuid: `token-${uid}`, expire_time: 2e9, ...more } })
let auth: AuthService

// Clearing drops the recorded calls but keeps the fake implementations. `answers` isn't reset, so
// each test has to set the ones it relies on.
beforeEach(() => {
  vi.clearAllMocks()
  writeStoredUserinfo(null)
  auth = new AuthService({ api, sendMessage: vi.fn(), onEnterSuccess: vi.fn() })
})

it('stores the login of a mobile number and ends the one that it replaces', async () => {
  answers['do=writemsg&op=verifyMobile'] = issued(7, { is_new: 1 })
  answers['do=login'] = issued(5)
  await auth.login({ type: 'yk', uuid: 'phone' })
  // Nothing was stored before the guest's login, so there was no earlier one to log out.
  expect(api.postLessonApi).not.toHaveBeenCalled()
  expect(await auth.login({ type: 'mobile', mobile: '13800138000', verify_code: '1234', uniacid: 23 })).toMatchObject({ errno: 0, isNew: true })
  expect(readStoredUserinfo()).toEqual({ uid: 7, originuid: 'token-7', usertype: 'mobile', userexpire: 2e9, uniacid: 23 })
  // The order is fixed: the number is verified first, and the old login is ended only after the
  // new one is stored. The logout therefore carries uid 5 and its token, though 7 is already the
  // stored user.
  const [[verify], [logout, query]] = api.postLessonApi.mock.calls as [[object], [object, string]]
  expect(verify).toMatchObject({ appuid: '', originuid: '' })
  expect([logout, query]).toEqual([expect.objectContaining({ appuid: '5', originuid: 'token-5', loginType: '' }), 'do=login&op=logout'])
})

it('binds a verified number only with the ticket of its verification', async () => {
  answers['do=writemsg&op=verifyMobile'] = { errno: 0, message: '', data: { ticket: 'proof' } }
  answers['do=login'] = { errno: 0, message: '', data: 12345 }
  answers['do=writemsg&op=changeMobileAndLogin'] = issued(12345)
  const mobile = '13800138000'
  expect(await auth.login({ type: 'mobile', mobile, verify_code: '1234' })).toMatchObject({ mobileBound: false, verifiedMobile: mobile })
  // A bare number as `data`, together with a mobile in the payload, is taken for the uid in
  // conflict and returned as text.
  expect(await auth.login({ type: 'qq', openId: 'o', accessToken: '', mobile })).toEqual({
    errno: 0, message: '该账号已绑定其他手机号', data: null, mobileConflict: true, conflictUid: '12345',
  })
  const [, , body] = api.postSigned.mock.lastCall ?? []
  // The empty `accessToken` is left out, while `uuid` and `mobid` stay as empty defaults. The
  // ticket comes from the verification before, not from the payload.
  expect(body).toEqual({ type: 'qq', uuid: '', system: 'android', mobid: '', mobile, openId: 'o', mobileTicket: 'proof' })
  expect(readStoredUserinfo()).toBeNull()

  expect(await auth.changeMobileAndLogin({ mobile, uid: '12345' })).toMatchObject({ errno: 0 })
  // The conflict didn't use up the ticket: the same one goes along when the number is moved.
  expect(api.postLessonApi.mock.lastCall?.[2]).toEqual({ mobile, uid: '12345', mobileTicket: 'proof' })
  expect(readStoredUserinfo()).toMatchObject({ uid: 12345, usertype: 'mobile' })
})

it('knows a guest account that was bound or closed', async () => {
  answers['do=login'] = issued(5, { bound_login: 'weixin' })
  await auth.login({ type: 'yk' })
  // The account was entered as "yk" but counts as its provider's, so no guest hint is kept for it.
  expect([readStoredUserinfo()?.usertype, hasGuestHint()]).toEqual(['weixin', false])
  answers['do=login'] = issued(5)
  await auth.login({ type: 'yk' })
  expect([readStoredUserinfo()?.usertype, hasGuestHint()]).toEqual(['yk', true])
  answers['do=login'] = { errno: 40000, message: '该游客账号已注销', data: { guest_closed: 1 } }
  // The server's 40000 doesn't reach the caller; a refusal has the local errno and keeps only the
  // message. The hint left by the login before is cleared as well.
  expect(await auth.login({ type: 'yk' })).toEqual({ errno: -1, message: '该游客账号已注销', data: null, guestClosed: true })
  expect(hasGuestHint()).toBe(false)
})
