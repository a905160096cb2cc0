/*
 * Runs the membership helpers together against real storage and the real modal queue: reading a
 * term, carrying the gate, offering the membership and reminding of its end. Navigation, usage
 * tracking and the wait for the user to be at rest are mocked. Dialogs are answered through
 * `resolveModal`, and later steps build on what earlier ones have stored.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { writeItem } from '@/kit/storage'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { showAiVipPaywall } from './ai-vip-paywall'
import { aiRenewTarget, remindVipExpiry } from './expiry-reminder'
import { offerAiVip } from './offer-ai-vip'
import { readLastGate, resolvePurchaseSource, sanitizeGateTag, withFromParam } from './purchase-gate'
import { computeVipState, trackVipExpiry, type VipState } from './vip-state'

/**
 * `vi.mock` factories are moved above the imports, so what they use has to be hoisted as well.
 */
const navigatePage = vi.hoisted(() => vi.fn())
vi.mock('@/utils/navigation', () => ({ navigatePage, getTopPage: () => null, isTopPage: () => true }))
/**
 * The mock reads `comes` at each call, so a test can put in a promise that it settles itself.
 */
const rest = vi.hoisted(() => ({ comes: Promise.resolve() }))
vi.mock('@/kit/pages', () => ({ userAtRest: () => rest.comes }))
vi.mock('@/utils/usage/track', () => ({ trackEvent: () => {}, setTrackUid: () => {} }))

/**
 * Months count from 0: this is 3 May 2027, 10:00 local time.
 */
const now = new Date(2027, 4, 3, 10).getTime()
const open = { opened: true, validity: '', remainTime: '' }
const closed = { ...open, opened: false }

beforeEach(() => void writeItem('userinfo', { uid: 7 }))

// The last day counts: an end today leaves 1 day, 20 May leaves 18. A remaining time in words
// outweighs the date, as 3 days do against 2099. A lapsed term needs an end before today to be
// expired.
it.each([
  [{ ...open, validity: '2027-5-3' }, 'expiring', 1],
  [{ ...open, validity: '2099-01-01', remainTime: '剩余 3 天' }, 'expiring', 3],
  [{ ...open, validity: '2027-05-20' }, 'active', 18],
  [{ ...open, remainTime: '永久有效' }, 'permanent', 0],
  [{ ...open, validity: '?' }, 'active', 0],
  [{ ...closed, lastValidity: '2027-05-01' }, 'expired', 2],
  [{ ...closed, lastValidity: '2027-05-03' }, 'none', 0],
  [closed, 'none', 0],
])('reads the membership %j', (membership, state, days) => {
  expect(computeVipState({ lastValidity: '', now, ...membership })).toMatchObject({ state, days })
})

it('carries the gate in an address', () => {
  expect(sanitizeGateTag(' ai room#1 ')).toBe('airoom1')
  expect(withFromParam('/a', 'mine_card')).toBe('/a?from=mine_card')
  expect(withFromParam('/a?b=1', 'x:y')).toBe('/a?b=1&from=x%3Ay')
  // A `from` that is already there stays, and a gate with no usable character adds nothing.
  expect(withFromParam('/a?from=b', 'x')).toBe('/a?from=b')
  expect(withFromParam('/a', '#')).toBe('/a')
  expect(resolvePurchaseSource({ from: 'x%3Ay' }, 'pages/tabs/mine')).toBe('x:y')
  expect(resolvePurchaseSource({}, '/pages/tabs/mine')).toBe('p:tabs/mine')
  expect(resolvePurchaseSource({}, '')).toBe('direct')
})

it('asks nobody to pay as long as nobody could tell whether he has', () => {
  expect([offerAiVip(null, '', 'x'), offerAiVip(true, '', 'x')]).toEqual([false, true])
  expect(modalState.show).toBe(false)
})

it('offers the membership, and its renewal to a user who had one', async () => {
  // Not awaited yet: the dialog is up as soon as the call returns, and the promise waits for its
  // answer.
  const first = showAiVipPaywall('', 'ai_setup_level')
  expect(modalState).toMatchObject({ title: 'Zanqo象棋AI会员付费功能', content: '开通Zanqo象棋AI会员后可继续使用', confirmText: '去开通' })
  resolveModal(false)
  await first
  expect(navigatePage).not.toHaveBeenCalled()

  // Tracks an opened term with a past end, which the next paywall finds and words as a renewal.
  trackVipExpiry('7', 'qvx', { ...open, validity: '2020-02-03' })
  const second = showAiVipPaywall('', 'ai_room_tips')
  expect(modalState).toMatchObject({ title: 'Zanqo象棋AI会员已到期', confirmText: '去续费' })
  expect(modalState.content).toContain('2月3日')
  resolveModal(true)
  await second
  expect(navigatePage).toHaveBeenCalledWith('/pages/practice/ai-vip?from=ai_room_tips')
  // The last gate is forgotten by the eighth day.
  expect([readLastGate(), readLastGate(Date.now() + 8 * 86_400_000)]).toEqual(['ai_room_tips', ''])
})

it('reminds of each moment of an end once, at most once a day, and nobody for whom that has changed until he is at rest', async () => {
  const remind = (product: string, state: VipState['state'], days: number, day: number) =>
    remindVipExpiry('7', product, { state, days, validity: '2027-05-10' }, aiRenewTarget, now + day * 86_400_000)
  // Two things can change while the user is busy: another user signs in, or newer news of the same
  // product arrives. Either must drop the waiting reminder.
  for (const change of [() => writeItem('userinfo', { uid: 8 }), () => void remind('qvx', 'active', 365, 1)]) {
    writeItem('userinfo', { uid: 7 })
    let rests = () => {}
    rest.comes = new Promise((resolve) => void (rests = resolve))
    const busy = remind('qvx', 'expiring', 7, 1)
    await Promise.resolve()
    expect(modalState.show).toBe(false)
    change()
    rests()
    expect(await busy).toBe(false)
  }

  // `rest.comes` is settled by now, so the reminders below don't wait. The dropped ones stored
  // nothing, so day 1 is still free.
  const told = []
  for (const [product, state, days, day] of [
    ['qvx', 'active', 30, 0],
    ['qvx', 'expiring', 7, 1],
    ['lesson:2', 'expiring', 1, 1],
    ['lesson:2', 'expiring', 1, 2],
    ['qvx', 'expiring', 5, 3],
    ['qvx', 'expiring', 3, 3],
    ['qvx', 'expired', 31, 40],
  ] as const) told.push(await remind(product, state, days, day))
  // In order: active has no moment; 7 days is told; the lesson has to wait, as that day is used
  // up; it is told a day later; 5 days falls in the same moment as 7; 3 days is a new one; 31 days
  // past the end is too long ago.
  expect(told).toEqual([false, true, false, true, false, true, false])
  expect(modalState.title).toBe('Zanqo象棋VIP即将到期')
})
