/*
 * Tries LoginGate against a small page stack, on which opening and going back really add and
 * remove entries. A request for login ends in the sheet of the current page if one is hosted, else
 * on the login page, and the tests check what runs afterwards and which pages remain. Two
 * timelines are in play: Vitest's fake timers for the sheet, and the manual clock for moving
 * between pages.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ManualClock } from '@/core/clock'
import { toast } from '@/kit/dialogs'
import type { Page } from '@/kit/pages'
import { writeStoredUserinfo } from '@/utils/session'
import { LoginGate } from './login-gate'
import { closeLoginSheet, hostLoginSheet, loginSheetState } from './login-sheet'

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs these values by then.
 */
const stack = vi.hoisted((): Page[] => [])
const kit = vi.hoisted(() => ({
  getPages: () => stack,
  openPage: vi.fn(async (url: string) => void stack.push({ id: stack.length, route: url.slice(1), query: {}, url })),
  goBack: vi.fn(async (count = 1) => void stack.splice(-count)),
  relaunch: vi.fn(async () => {}),
}))
vi.mock('@/kit/pages', () => kit)
vi.mock('@/kit/dialogs', () => ({ toast: vi.fn() }))

const clock = new ManualClock()
const track = vi.fn()
const resume = vi.fn()
const onCancel = vi.fn()
let gate: LoginGate
let redirecting = false

beforeEach(async () => {
  vi.useFakeTimers()
  // Lets timers that an earlier test left on the shared clock run out before the recorded calls
  // and the stack are cleared.
  await clock.advance(10_000)
  vi.clearAllMocks()
  writeStoredUserinfo(null)
  redirecting = false
  // Emptied in place, since the mocked getPages hands out this very array.
  stack.length = 0
  // This counts as a call of openPage too, so a later test looks at the last call instead of the
  // number of calls.
  await kit.openPage('/pages/mine/coupon')
  gate = new LoginGate({ clock, track, isRedirectPending: () => redirecting, relaunchToLogin: vi.fn() })
})

it('lets a stored login pass', () => {
  // A userexpire of 1 still passes: the gate is content with a login being stored.
  writeStoredUserinfo({ uid: 7, originuid: 't', usertype: 'yk', userexpire: 1 })
  expect([gate.requireLogin({ resume }), loginSheetState.open]).toEqual([true, false])
})

it('asks in the sheet of the page, once for a burst, and goes on after the login', () => {
  const show = vi.fn()
  const leave = hostLoginSheet(stack[0]!, show)
  // Each call is refused, but the sheet is shown once and resume later runs once, not three times.
  for (let calls = 0; calls < 3; calls++) expect(gate.requireLogin({ resume, onCancel })).toBe(false)
  expect([loginSheetState.open, show.mock.calls.length]).toEqual([true, 1])
  expect([gate.swallowsToast('请先登录'), gate.swallowsToast('网络未连接')]).toEqual([true, false])
  closeLoginSheet('success')
  // The sheet is closed already, so this late cancel must not reach onCancel.
  closeLoginSheet('cancel')
  // Resuming waits for a timer and doesn't happen within the close itself.
  expect(resume).not.toHaveBeenCalled()
  vi.advanceTimersByTime(200)
  expect([resume.mock.calls.length, onCancel.mock.calls.length]).toEqual([1, 0])
  leave()
})

it('forgets the sheet of a page that closes', () => {
  const leave = hostLoginSheet(stack[0]!, () => {})
  gate.requireLogin({ resume, onCancel })
  // Leaving drops the request altogether: neither resume nor onCancel runs, even after a second.
  leave()
  vi.advanceTimersByTime(1000)
  expect([loginSheetState.open, resume.mock.calls.length, onCancel.mock.calls.length]).toEqual([false, 0, 0])
})

it('leads to the login page where there is no sheet, and back to what the user wanted', async () => {
  gate.requireLogin({ resume, toast: '登录后可领取' })
  gate.requireLogin({ resume })
  await clock.advance(300)
  expect(kit.openPage.mock.lastCall).toEqual(['/pages/login/index'])
  expect(toast).toHaveBeenCalledExactlyOnceWith('登录后可领取')
  // A page on top of the login page: the stack is now coupon, login, agreement, and the return has
  // to take off two.
  await kit.openPage('/pages/common/agreement')
  gate.returnAfterLogin()
  // The repeated return and the abandoning find nothing pending, so resume runs once and no second
  // result is tracked.
  gate.returnAfterLogin()
  gate.abandonPending()
  await clock.advance(1000)
  expect(stack.map((page) => page.route)).toEqual(['pages/mine/coupon'])
  expect(resume).toHaveBeenCalledTimes(1)
  expect(track.mock.calls.map(([, fields]) => fields.result)).toEqual([undefined, 'success'])
})

it('leaves a page that needs a login when the user goes back without one, and asks no second time', async () => {
  await kit.openPage('/pages/mine/stats')
  gate.requireLoginOnPage(resume)
  await clock.advance(300)
  // Stands for the user's step back from the login page, which leaves coupon and stats.
  stack.pop()
  gate.abandonPending()
  // The page asks again as it comes to the front, while the gate is already leaving it; a second
  // login page would trap him there.
  gate.requireLoginOnPage(resume)
  await clock.advance(1000)
  expect(stack.map((page) => page.route)).toEqual(['pages/mine/coupon'])
  expect([resume.mock.calls.length, kit.relaunch.mock.calls.length]).toEqual([0, 0])
})

it('goes home when nothing asked for the login', () => {
  // With the login page alone on the stack there is nothing to go back to, so the gate relaunches.
  stack.length = 0
  stack.push({ id: 1, route: 'pages/login/index', query: {}, url: '/pages/login/index' })
  gate.returnAfterLogin()
  expect(kit.relaunch).toHaveBeenCalledExactlyOnceWith('/pages/tabs/play')
})

it('opens nothing for a page that was left, or while an ended session leads to the login page', async () => {
  gate.requireLogin()
  // The other page opens before the gate's delay is over, and the pending request belongs to the
  // page below it.
  await kit.openPage('/pages/mine/about')
  await clock.advance(1000)
  // The gate asks isRedirectPending for the present value, so changing the variable is enough.
  redirecting = true
  gate.requireLogin()
  await clock.advance(1000)
  expect(stack.map((page) => page.route)).toEqual(['pages/mine/coupon', 'pages/mine/about'])
})
