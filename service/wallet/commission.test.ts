/*
 * Tests commission over HTTP against a running service, from the payment of an invited friend to
 * the money paid out. The first test follows invitations and shares, the second withdrawals with
 * their notices, the third a payout that is pending across a restart. Balances are compared in
 * yuan as clients see them, and the clock is moved through a development route instead of waiting.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import type { LoginReply } from '@/core/protocol/accounts'
import { errnoBalanceShort, errnoListEnd, errnoNoRight, errnoNoWechat } from '@/core/protocol/errno'
import type { CashSetting, FlowRow, TeamRow, TeamSummary } from '@/core/protocol/wallet'
import { signatureOf } from '../core/signature'
import type { Client } from '../testing/client'
import { startService } from '../testing/start'

it('keeps who invited a new account, and gives three levels of them their share of real money', async () => {
  const service = await startService()
  onTestFinished(() => service.close())
  const signIn = async (uid: number): Promise<Client> => {
    const client = service.client()
    await client.signInAs(uid)
    return client
  }
  // Each was brought by the one before.
  const [top, middle, low, payer] = [await signIn(1001), await signIn(1002), await signIn(1004), await signIn(1008)]
  // The order is that of the list, from the furthest inviter to the nearest, so the expected
  // shares rise.
  const commissions = () => Promise.all([top, middle, low].map(async (client) => (await client.api<CashSetting>('do=commission&op=getCashSetting')).data.nopay_commission))
  // The accounts may hold commission from the start, so only the difference is tested.
  const before = await commissions()
  const { data: { orderid } } = await payer.api<{ orderid: string }>('do=balance&op=addOrder', { good_id: '', num: '33', price: '33', method: 'wechat' })
  const { data: page } = await payer.api<string>('do=pay&op=wx_app', { ordertype: 'credit2', orderid, isScan: '0' })
  // The payment is confirmed twice on purpose: the second must share nothing more.
  for (let times = 0; times < 2; times++) await fetch(page, { method: 'POST', body: new URLSearchParams({ answer: 'pay' }) })
  expect(await payer.api('do=pay&op=wx_query', { ordertype: 'credit2', orderid })).toMatchObject({ errno: 0 })
  // Of 3300 fen the third level gets 1%, the second 3% and the first 10%. Differences of yuan
  // aren't exact in floating point, so they are rounded to whole fen.
  expect((await commissions()).map((now, index) => Math.round((now - before[index]!) * 100))).toEqual([33, 99, 330])

  const join = async (device: string, parentid: number) =>
    (await service.client().api<LoginReply>('do=login', { type: 'yk', uuid: device, parentid: String(parentid) })).data.uid
  const friend = await join('a', 1008)
  // The same device gets its account back, and naming another inviter now changes nothing: the
  // next lines still find the friend below 1008.
  expect(await join('a', 1001)).toBe(friend)
  await join('b', 99_999)
  const team = (client: Client, level: number, page = 1) => client.api<TeamRow[]>('do=team&op=getList', { level: `level${level}`, page: String(page) })
  expect((await team(payer, 1)).data).toMatchObject([{ uid: friend, commission: 0, total: 0 }])
  // 1008 is three steps below the top and brought it 0.33 yuan. His own friend is a fourth step
  // away, so he counts in `total` here but not in `total3` below.
  expect((await team(top, 3)).data).toMatchObject([{ uid: 1008, commission: 0.33, total: 1 }])
  expect((await top.api<TeamSummary>('do=team&op=init')).data).toMatchObject({ total1: 2, total2: 1, total3: 1, memberLevel: 3 })
  // A page past the end answers with an error number, not with an empty list.
  expect(await team(top, 1, 2)).toMatchObject({ errno: errnoListEnd })
})

it('pays commission out once, to the user’s own account, and takes back what doesn’t arrive', async () => {
  // The service and the test share this key, so the test can sign notices as the payout company
  // would.
  const cashierKey = 'a key of the payout company'
  const service = await startService({ cashierKey })
  onTestFinished(() => service.close())
  const client = service.client()
  await client.signInAs(1004)
  // In fen: 50 yuan.
  await client.fetch('/dev/give', { uid: 1004, commission: 5000 })
  // `pay_account` is sent as apps do, though the service doesn't read it.
  const cash = (cash_num: number, attempt: string) => client.api('do=commission&op=cash', { cash_way: 'wechat', cash_num: String(cash_num), pay_account: 'x', attempt })
  const left = async () => (await client.api<CashSetting>('do=commission&op=getCashSetting')).data.nopay_commission
  const log = async () => (await client.api<FlowRow[]>('do=commission&op=cashlog')).data.map(({ remark, num }) => `${remark} ${num}`)

  // The next three requests fail for different reasons: no linked WeChat, an amount that isn't on
  // offer, and 100 yuan against a balance of 50. All use attempt `a`, which must still be free
  // afterwards.
  expect(await cash(20, 'a')).toMatchObject({ errno: errnoNoWechat })
  await client.fetch('/dev/give', { uid: 1004, identity: 'weixin' })
  expect(await cash(30, 'a')).toMatchObject({ errno: 40001 })
  expect(await cash(100, 'a')).toMatchObject({ errno: errnoBalanceShort })
  // Sent together, the two requests with `a` make one withdrawal and `b` makes another. All three
  // hear of success, but only 40 of the 50 yuan leave, in two rows.
  const answers = await Promise.all([cash(20, 'a'), cash(20, 'a'), cash(20, 'b')])
  expect(answers.map(({ message }) => message)).toEqual(answers.map(() => '已申请提现 20 元'))
  expect([await left(), await log()]).toEqual([10, ['审核中 -20', '审核中 -20']])

  // The signature is made over the very string that is sent; another key gives a signature that
  // must be refused.
  const notice = (text: string, key = cashierKey) => client.fetch('/payout/notice', { text, sign: signatureOf(key, text) })
  const returned = (id: number) => JSON.stringify({ id, status: 'returned' })
  expect(await notice(returned(1), 'another key')).toMatchObject({ errno: errnoNoRight })
  // Told twice, the service gives the 20 yuan back once: 10 becomes 30, not 50.
  for (let times = 0; times < 2; times++) expect(await notice(returned(1))).toMatchObject({ errno: 0 })
  // After a minute the untouched withdrawal counts as paid, while the returned one keeps its
  // state. The newer one is listed first.
  await client.fetch('/dev/clock', { ms: 60_000 })
  expect([await left(), await log()]).toEqual([30, ['已打款 -20', '已退回 -20']])
  // The second withdrawal is paid by now, so a late notice of its return must not bring the money
  // back.
  await notice(returned(2))
  expect(await left(), 'what was paid stays paid').toBe(30)
})

it('hears of a payout after a restart, too', async () => {
  // The data must lie on disk, as it has to outlive the first service.
  const dataDir = mkdtempSync(path.join(tmpdir(), 'payout-'))
  const before = await startService({ dataDir })
  const user = before.client()
  await user.signInAs(1001)
  // Relies on 1001 having a linked WeChat and at least 10 yuan of commission from the start.
  await user.api('do=commission&op=cash', { cash_way: 'wechat', cash_num: '10', attempt: 'a' })
  // The first service has to let go of the directory before the second opens it.
  await before.close()

  const after = await startService({ dataDir })
  // Close first, then delete: the service still uses the files until then.
  onTestFinished(async () => {
    await after.close()
    rmSync(dataDir, { recursive: true })
  })
  const client = after.client()
  await client.signInAs(1001)
  const log = async () => (await client.api<FlowRow[]>('do=commission&op=cashlog')).data.map(({ remark }) => remark)
  expect(await log()).toEqual(['审核中'])
  // The new service never saw the request itself, so it must find the pending payout in the stored
  // data to finish it.
  await client.fetch('/dev/clock', { ms: 60_000 })
  expect(await log()).toEqual(['已打款'])
})
