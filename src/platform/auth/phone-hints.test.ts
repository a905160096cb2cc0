/*
 * Plays a user's answers to the hints of `PhoneHints` and checks which question comes, when, and
 * what follows. One instance and its stored times serve both tests, so each question changes what
 * a later step may see. `asked` lets the hint get as far as its modal, notes the title and
 * answers.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { openPage } from '@/kit/pages'
import { modalState, resolveModal } from '@/utils/modal-queue'
import { writeStoredUserinfo } from '@/utils/session'
import type { LoginResult } from './auth-service'
import { PhoneHints } from './phone-hints'

vi.mock('@/kit/pages', () => ({ getPages: () => [], openPage: vi.fn(async () => {}), PageError: Error }))

const day = 86_400_000
const userinfo = { uid: 7, originuid: 't', usertype: 'apple', userexpire: 2e9 }
const wsDiscovery = { httpOk: true, status: 200, errno: 0, qlcpCount: 0, detail: '' }
const signedIn = (isNew: boolean): LoginResult => ({ errno: 0, message: 'ok', data: { userinfo, wsServers: [], wsDiscovery }, isNew })

/**
 * The `uid` matters: an empty member would count as having a number, and no hint would come.
 */
const getSelfMemberInfo = vi.fn(async () => ({ uid: 7, mobile: '' }))
const loginAnew = vi.fn()
const hints = new PhoneHints({ account: { getSelfMemberInfo }, loginAnew })

beforeEach(() => {
  // Only `Date` is faked; `asked` needs a real `setTimeout`.
  vi.useFakeTimers({ toFake: ['Date'] })
  writeStoredUserinfo(userinfo)
})

/** Answers the question that came, if any; its title. */
async function asked(confirm: boolean): Promise<string> {
  // A timer fires after the promises already due, so the lookups before the modal are through.
  await new Promise((next) => setTimeout(next))
  const title = modalState.show ? modalState.title : ''
  resolveModal(confirm)
  return title
}

it('tells a new account’s user that he may have meant another one', async () => {
  void hints.promptAfterProviderLogin('apple', signedIn(true))
  expect([await asked(true), modalState.content]).toEqual(['这是一个新账号', expect.stringContaining('（ID 7）')])
  await expect.poll(() => loginAnew).toHaveBeenCalled()
  void hints.promptAfterProviderLogin('weixin', signedIn(true))
  expect(await asked(true)).toBe('')
})

it('asks for a number once a week, apart from the question before a purchase, and nobody who has one', async () => {
  const afterLogin = () => void hints.promptAfterProviderLogin('apple', signedIn(false))
  afterLogin()
  expect(await asked(false)).toBe('绑定手机号，换设备也能登录')
  afterLogin()
  expect(await asked(false)).toBe('')

  const purchase = hints.promptBindPhoneBeforePurchase()
  // Confirming means binding first, so the purchase gets false.
  expect([await asked(true), await purchase]).toEqual(['先绑个手机号？', false])
  expect(openPage).toHaveBeenCalledWith('/pages/mine/phone')
  expect(await hints.promptBindPhoneBeforePurchase()).toBe(true)

  // Exactly seven days are enough, since the check is `<`.
  vi.setSystemTime(Date.now() + 7 * day)
  // This number stops the hint without marking it as shown, so the next login asks.
  getSelfMemberInfo.mockResolvedValueOnce({ uid: 7, mobile: '13800000000' })
  afterLogin()
  expect(await asked(false)).toBe('')
  afterLogin()
  expect(await asked(false)).toBe('绑定手机号，换设备也能登录')
})
