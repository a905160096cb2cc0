/*
 * Drives LoginController from a submitted form to the lobby, with stubs for the login service, the
 * connection and the scan. By default each stub succeeds, and a test replaces one answer for a
 * single call to reach a certain branch. The outcome shows in the returned reply, the toast and
 * the calls of toLobby. Time moves on a manual clock, so the limits cost no waiting.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import { writeStoredUserinfo } from '@/utils/session'
import type { LoginResult } from './auth-service'
import { LoginController } from './login-controller'
import type { ScanPollHandle, ScanResult } from './scan-login'

vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))

const userinfo = { uid: 7, originuid: 't', usertype: 'mobile', userexpire: 2e9 }
const wsDiscovery = { httpOk: true, status: 200, errno: 0, qlcpCount: 0, detail: '' }
const success = { errno: 0, message: 'ok', data: { userinfo, wsServers: [], wsDiscovery }, isNew: false } as const
const payload = { type: 'mobile', mobile: '13800138000', verify_code: '1234' }

const clock = new ManualClock()
/**
 * The return type is written out because one inferred from "success" would refuse the failures and
 * conflicts that tests put in.
 */
const authService = {
  login: vi.fn(async (): Promise<LoginResult> => success),
  sendMobileCode: vi.fn(async () => ({ errno: 0, message: '', data: null })),
  changeMobileAndLogin: vi.fn(async () => success),
}
const connection = { reconnectAfterHttpLogin: vi.fn(async () => {}), ensureConnected: vi.fn(async () => {}), isEntered: vi.fn(() => true) }
const poll = vi.fn((): ScanPollHandle => ({ result: Promise.resolve({ status: 'canceled' }), leave: vi.fn(), cancel: vi.fn() }))
const scanLogin = { scanAddress: vi.fn(async () => ({ url: 'https://a.example/scan', showsCode: false })), poll }
const toLobby = vi.fn()
let login: LoginController

beforeEach(() => {
  vi.clearAllMocks()
  // The stubbed service stores no login itself, yet the controller looks for a stored one before
  // it decides whether a failed connection ends the login.
  writeStoredUserinfo(userinfo)
  login = new LoginController({ clock, authService, connection, scanLogin, navigator: { toLobby } })
})

it('leaves once, when the game server knows the user', async () => {
  expect(await login.submitLogin(payload)).toBe(success)
  // The controller adds the device id and the runtime settings to what the form holds.
  expect(authService.login).toHaveBeenCalledWith(expect.objectContaining({ ...payload, uuid: expect.stringMatching(/^h5-/), uniacid: 23 }))
  expect(toast).toHaveBeenCalledExactlyOnceWith('登录成功', { icon: 'success' })
  expect(toLobby).toHaveBeenCalledTimes(1)
})

it.each<[why: string, fault: () => void, text: string]>([
  ['no answer', () => authService.login.mockRejectedValueOnce(new Error('discover lesson_url failed: 502')), '登录失败，请重试'],
  ['a refusal', () => authService.login.mockResolvedValueOnce({ errno: -1, message: '验证码不正确', data: null }), '验证码不正确'],
  ['a session that is refused', () => {
    // Both parts are needed: isEntered yields the fault, and the missing stored login makes it
    // final. With a login still stored, the user would go on to the lobby.
    writeStoredUserinfo(null)
    connection.isEntered.mockReturnValueOnce(false)
  }, '长连接未就绪，请稍后重试'],
])('stays and says why after %s', async (_why, fault, text) => {
  fault()
  expect(await login.submitLogin(payload)).toMatchObject({ errno: -1, message: text })
  expect(toLobby).not.toHaveBeenCalled()
})

it('lets the user go on when only the game server is out of reach', async () => {
  // The stored login from beforeEach remains, so the fault changes the toast and not the result.
  connection.reconnectAfterHttpLogin.mockRejectedValueOnce(new Error('连接游戏服超时'))
  expect(await login.submitLogin(payload)).toBe(success)
  expect(toast).toHaveBeenCalledExactlyOnceWith('登录成功，正在连接服务器', { ms: 2500 })
  expect(toLobby).toHaveBeenCalledTimes(1)
})

it('gives up in the end', async () => {
  // A promise that never settles leaves the limit of 200,000 ms as the one way out, and the clock
  // is moved by just that much.
  authService.login.mockReturnValueOnce(new Promise(() => {}))
  const late = login.submitLogin(payload)
  await clock.advance(200_000)
  expect(await late).toMatchObject({ errno: -1, message: '登录请求超时，请检查网络后重试' })
})

it('asks the user about a number without an account, and one that belongs to another', async () => {
  const asked = vi.fn()
  login.events.on('needBind', asked)
  login.events.on('mobileConflict', asked)
  const mobile = payload.mobile
  // The presence of the key mobileBound decides, not its value. The errno is 0 here too, so this
  // reply has to be caught before the check for success.
  authService.login.mockResolvedValueOnce({ errno: 0, message: '', data: {}, mobileBound: false, verifiedMobile: mobile })
  await login.submitLogin(payload)
  authService.login.mockResolvedValueOnce({ errno: 0, message: '冲突', data: null, mobileConflict: true, conflictUid: '9' })
  // The conflict event takes its number from the payload, into which submitBindLogin has merged
  // it; needBind takes it from the reply.
  await login.submitBindLogin({ type: 'qq' }, mobile)
  expect(asked.mock.calls).toEqual([[{ mobile }], [{ mobile, uid: '9', message: '冲突' }]])
  expect(toLobby).not.toHaveBeenCalled()
  // The confirmed change runs through the same last steps as a login, hence the one visit to the
  // lobby.
  await login.confirmChangeMobile({ mobile, uid: '9' })
  expect(toLobby).toHaveBeenCalledTimes(1)
})

it('sends no code to what is no number', async () => {
  // Five digits, sixteen digits and none: 6 to 15 are accepted.
  for (const mobile of ['12345', '1234567890123456', '']) expect(await login.sendMobileCode(mobile)).toMatchObject({ errno: -1, message: '手机号格式不对' })
  expect(authService.sendMobileCode).not.toHaveBeenCalled()
})

it.each<[ScanResult, object]>([
  [{ status: 'confirmed', userinfo: { openid: 'o', sex: 2, ticket: 't' } }, { type: 'qq', openId: 'o', gender_type: '0', ticket: 't' }],
  [{ status: 'expired' }, new Error('二维码已过期')],
  [{ status: 'refused', message: '已拒绝授权' }, new Error('已拒绝授权')],
])('makes of a scan that ended with %j what the user signs in with, or reads', async (end, outcome) => {
  // One answer is enough, since polling starts in waitForScan and not in prepareScan.
  poll.mockReturnValueOnce({ result: Promise.resolve(end), leave: vi.fn(), cancel: vi.fn() })
  const scan = await login.prepareScan('qq')
  // Turning a rejection into a value lets one table hold both payloads and errors. The stub always
  // has an address, so the scan can't be null.
  const answer = await login.waitForScan(scan!).catch((error: unknown) => error)
  if (outcome instanceof Error) expect(answer).toEqual(outcome)
  else expect(answer).toMatchObject(outcome)
})
