/*
 * Tests the path of a request through sendMessage: completing the body, unwrapping the reply,
 * entering a lost session again and changing the line, and then the texts shown to users for
 * errors. One sendMessage with one set of mocks serves all tests. The mocks are reset before each,
 * but the clock runs on, and a fake client stands where the socket would be.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { sessionLostErrno, switchServerErrno } from '@/core/protocol/errno'
import { routeEnter, routeZhhCollect, routeGetPlayData } from '@/core/protocol/routes'
import { toUserErrorText } from '@/network/user-error-text'
import { createSendMessage } from './send-message'
import { createServerSwitch } from './server-switch'

/**
 * Tests compare with this very object to show that the first refusal is handed back unchanged.
 */
const lost = { errno: sessionLostErrno, message: '请先登录', data: null }
const fine = { errno: 0, message: '', data: 1 }
const clock = new ManualClock()
const send = vi.fn<(route: string, body: unknown) => Promise<unknown>>()
const options = {
  clock,
  client: { send },
  // Plain functions, not mocks, so resetting the mocks leaves tenant and uid in place.
  getTenant: () => ({ uniacid: 23, platform: 'APP' }),
  getUid: () => 1001,
  onUserSessionLost: vi.fn<() => Promise<boolean | null>>(),
  onUnrecoverableSessionLoss: vi.fn(),
  onSwitchServer: vi.fn(),
}
const sendMessage = createSendMessage(options)

beforeEach(() => {
  // Also removes implementations set by earlier tests, so the default answer must be set again
  // afterwards.
  vi.resetAllMocks()
  send.mockResolvedValue(fine)
})

it('completes the body, but keeps what the caller names', async () => {
  const common = { uniacid: '23', platform: 'APP', timestamp: clock.now(), isProduction: 1 }
  await sendMessage(routeGetPlayData)
  // The number 9 travels as text like the default tenant. The null province stays, because only
  // blank common fields are replaced.
  await sendMessage(routeZhhCollect, { uid: 7, uniacid: 9, province: null })
  expect(send.mock.calls.map(([, body]) => body)).toEqual([
    { ...common, uid: 1001 },
    { ...common, uid: 7, uniacid: '9', province: null },
  ])
})

it('sees the refusal inside a success', async () => {
  // The outer errno says success, but the data carries an errno of its own, and that one counts.
  send.mockResolvedValue({ errno: 0, data: { errno: 5, message: 'm' } })
  expect(await sendMessage(routeGetPlayData)).toMatchObject({ errno: 5, message: 'm' })
})

it('enters a lost session once for all, and asks again', async () => {
  options.onUserSessionLost.mockResolvedValue(true)
  send.mockResolvedValueOnce(lost).mockResolvedValueOnce(lost).mockResolvedValueOnce(lost)
  const refuse = () => false
  // Started together, so all three are refused before the session is entered and share one
  // attempt. Three first sends and two repeats make five; the third caller declines its repeat and
  // keeps the refusal.
  const answers = [sendMessage(routeGetPlayData), sendMessage(routeGetPlayData), sendMessage(routeGetPlayData, {}, refuse)]
  expect(await Promise.all(answers)).toEqual([fine, fine, lost])
  expect([options.onUserSessionLost.mock.calls.length, send.mock.calls.length]).toEqual([1, 5])
})

it.each([
  ['refused', () => Promise.resolve(false), 1],
  ['undecided', () => Promise.resolve(null), 0],
  ['broken', () => Promise.reject(new Error('socket closed')), 0],
])('ends the session only when entering was refused, and somebody waits for the answer: %s', async (_name, recover, ended) => {
  // A rejected attempt counts as undecided, like null, because a broken connection doesn't prove
  // that the session is gone.
  options.onUserSessionLost.mockImplementation(recover)
  send.mockResolvedValue(lost)
  expect(await sendMessage(routeGetPlayData)).toBe(lost)
  expect(options.onUnrecoverableSessionLoss).toHaveBeenCalledTimes(ended)
  // This caller declines, so even a refused entry doesn't end the session here.
  await sendMessage(routeGetPlayData, {}, () => false)
  expect(options.onUnrecoverableSessionLoss).toHaveBeenCalledTimes(ended)
  // The enter route must not trigger entering, or it would wait for itself. The two calls counted
  // come from the requests before it.
  await sendMessage(routeEnter, { uid: 1, originuid: 't', cver: 4 })
  expect(options.onUserSessionLost).toHaveBeenCalledTimes(2)
})

it('changes the line when told, at most every 15 seconds, and never fails for it', async () => {
  const connection = {
    reconnectAfterHttpLogin: vi.fn(() => Promise.resolve()),
    ensureConnected: vi.fn(() => Promise.resolve()),
    forceReconnectNow: vi.fn(),
    announceResumed: vi.fn(),
  }
  const fetchWsLines = vi.fn(() => Promise.resolve([{ host: 'a', port: 1 }]))
  // Uses the same clock as sendMessage, so moving it moves the pause between changes too.
  const change = createServerSwitch({ clock, connection, fetchWsLines, getUid: () => 1 })
  options.onSwitchServer.mockImplementation(change)
  send.mockResolvedValue({ errno: switchServerErrno, message: 'm', data: null })
  expect(await sendMessage(routeGetPlayData)).toMatchObject({ errno: switchServerErrno })
  // The second order comes after 10 s and is ignored; 5 s more complete the 15.
  await clock.advance(10_000)
  await sendMessage(routeGetPlayData)
  expect([fetchWsLines.mock.calls.length, connection.announceResumed.mock.calls.length]).toEqual([1, 1])
  await clock.advance(5000)
  // The failed fetch must not reach the caller, whose request still resolves.
  fetchWsLines.mockRejectedValue(new Error('no network'))
  await sendMessage(routeGetPlayData)
  // Lets the change finish, as sendMessage doesn't wait for it.
  await clock.advance(0)
  expect(connection.forceReconnectNow).toHaveBeenCalledTimes(1)
})

// Upper and lower case don't matter. The long timeout text also mentions the network, yet counts
// as a timeout. Unknown technical text is hidden behind a general message, while a readable
// Chinese one is shown as it is.
it.each([
  [new Error('Socket Closed'), '连接已断开，请重试'],
  [new Error('request timeout: a.b.c'), '请求超时，请重试'],
  [new Error('xhr poll error'), '网络未连接，请检查网络后重试'],
  [new Error('连接游戏服超时（>8000ms）：网络不可达或服务不可用'), '请求超时，请重试'],
  [new Error('游戏服地址未配置：请先完成 HTTP 登录（getWsServer）或在 Storage 配置 wssRuntimeConfig.host/port'), '网络未连接，请检查网络后重试'],
  ['', '操作失败'],
  [new Error('plenk post failed: 502'), '操作失败'],
  [new Error('服务繁忙'), '服务繁忙'],
])('tells the user about %s', (error, text) => {
  expect(toUserErrorText(error)).toBe(text)
})
