/*
 * Checks sign-in by mobile code and by guest device, the limits on sending and trying codes, and
 * the tickets that move a number to an account. Most tests share one service, read codes from its
 * dev address and push its clock forward instead of waiting. Counts by number and by address
 * outlive a test, so each uses numbers of its own, and some first go on to a new day or take
 * another address.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { LoginReply } from '@/core/protocol/accounts'
import { openCore } from '../core/core'
import { steps } from '../database'
import { buildService } from '../service'
import type { Client } from '../testing/client'
import { codeOf as grantOf } from '../testing/stand-in'
import { startService, type TestService } from '../testing/start'
import { Registry } from '../wire/registry'
import { accountOperations } from './ops'

const ok = expect.objectContaining({ errno: 0 })
/**
 * Compares the whole reply, while `ok` looks at errno alone.
 */
const says = (message: string) => ({ errno: 40000, message, data: null })
const minute = 60_000

/**
 * Set before the service starts, because the code is read from what it prints as well.
 */
const printed = vi.spyOn(console, 'log').mockImplementation(() => {})
let service: TestService
let client: Client
beforeAll(async () => {
  service = await startService()
  client = service.client()
})
afterAll(async () => {
  await service.close()
  printed.mockRestore()
})

const send = (mobile: string) => client.api('do=sendcode', { mobile })
const verify = (mobile: string, code: string) => client.api<LoginReply>('do=writemsg&op=verifyMobile', { mobile, verify_code: code })
const codeOf = async (mobile: string) => (await client.fetch<{ code: string }>(`/dev/sms?mobile=${mobile}`)).data.code
const wait = (ms: number) => client.fetch('/dev/clock', { ms })
/**
 * Differs from the right code in every case and keeps four digits: 0999 gives 1000, and 9999 gives
 * 0000.
 */
const wrong = (code: string) => String((Number(code) + 1) % 10_000).padStart(4, '0')

it('signs in with the code that the terminal shows, once', async () => {
  expect(await send('13800001001')).toEqual(ok)
  const code = await codeOf('13800001001')
  expect(printed).toHaveBeenLastCalledWith(expect.stringContaining(code))
  // The first answer may be lost.
  const tell = (attempt: string) => client.api<LoginReply>('do=writemsg&op=verifyMobile', { mobile: '13800001001', verify_code: code, attempt })
  // Repeating the same attempt gets the same answer again. Another attempt, or none named, finds
  // the code spent.
  for (const _time of [1, 2]) expect((await tell('a')).data.uid).toBe(1001)
  expect([await tell('b'), await verify('13800001001', code)]).toEqual(Array(2).fill(says('验证码已失效，请重新获取')))
})

it('gives a new number to the provider’s user who proves it, and asks before it replaces his own', async () => {
  // The number has no account yet, so a right code earns a ticket instead of a login.
  const prove = async (mobile: string) => {
    await send(mobile)
    return (await verify(mobile, await codeOf(mobile))).data as object as { ticket: string }
  }
  // A provider's code works once, so each call fetches a new one for the same person.
  const bind = async (mobile: string, mobileTicket: string) =>
    client.api<LoginReply>('do=login', { type: 'qq', code: await grantOf(client, 'qq', '阿青'), mobile, mobileTicket })
  const { ticket } = await prove('13800138000')
  // The ticket was issued for another number. The refusal doesn't spend it, as the next call
  // shows.
  expect(await bind('13800138001', ticket)).toMatchObject(says('手机号验证已过期，请重新获取验证码'))
  const { data: first } = await bind('13800138000', ticket)
  // Still new: the refused try before left no account behind.
  expect(first.is_new).toBe(1)
  await wait(minute)
  await send('13800138000')
  expect((await verify('13800138000', await codeOf('13800138000'))).data.uid).toBe(first.uid)

  const mobile = '13800138002'
  const second = await prove(mobile)
  // This user already has 13800138000, so nothing changes yet; the reply asks and names his uid.
  expect(await bind(mobile, second.ticket)).toEqual({ errno: 0, message: expect.stringContaining(`并绑定 ${mobile}？`), data: first.uid })
  // The ticket now carries the uid of the conflict, and the move has to name that same one.
  const moved = await client.api<LoginReply>('do=writemsg&op=changeMobileAndLogin', { mobile, uid: String(first.uid), mobileTicket: second.ticket })
  expect(moved.data.uid).toBe(first.uid)
})

it('takes no wrong, foreign or old code', async () => {
  const mobile = '13900000001'
  await send(mobile)
  const code = await codeOf(mobile)
  expect(await verify('13900000002', code)).toEqual(says('请先获取验证码'))
  expect(await verify(mobile, wrong(code))).toEqual(says('验证码不正确，还可以试 4 次'))
  // The first wrong code left four tries. These three leave one, and the next uses it up, after
  // which even the right code fails.
  for (let tries = 2; tries < 5; tries++) await verify(mobile, wrong(code))
  expect(await verify(mobile, wrong(code))).toEqual(says('验证码已输错 5 次，请重新获取'))
  expect(await verify(mobile, code)).toEqual(says('验证码已失效，请重新获取'))
  expect(await send(mobile)).toEqual(ok)
  // One second past the five minutes that a code lasts.
  await wait(5 * minute + 1000)
  expect(await verify(mobile, await codeOf(mobile))).toEqual(says('验证码已过期，请重新获取'))
})

it('leaves the owner of a number his tries and codes, whatever a stranger does', async () => {
  // Codes are counted by the day, wrong ones for 24 hours: both begin anew.
  await client.nextDay(24 * 60 * minute)
  const [owner, stranger] = [service.client(), service.client()]
  // Another address is what tells the stranger from the owner here.
  stranger.from = '203.0.113.7'
  const mobile = '13900000005'
  const ask = (who: Client) => who.api('do=sendcode', { mobile })
  const tell = (who: Client, code: string, number = mobile) => who.api('do=writemsg&op=verifyMobile', { mobile: number, verify_code: code })
  // Five codes with five wrong tries each make 25 wrong ones, which the last step counts on.
  for (let sent = 0; sent < 5; sent++) {
    expect(await ask(stranger)).toEqual(ok)
    for (let tries = 0; tries < 5; tries++) await tell(stranger, wrong(await codeOf(mobile)))
  }
  expect(await tell(stranger, await codeOf(mobile))).toEqual(says('验证码已失效，请重新获取'))
  // The owner's first mistake still leaves him four tries, although the stranger has used up his
  // own on the same code.
  expect(await tell(owner, wrong(await codeOf(mobile)))).toEqual(says('验证码不正确，还可以试 4 次'))
  expect(await tell(owner, await codeOf(mobile))).toEqual(ok)

  // With the five codes above these make ten, so the stranger's next request is refused while the
  // owner's is still met.
  for (let sent = 5; sent < 10; sent++) {
    await wait(minute)
    expect(await ask(stranger)).toEqual(ok)
  }
  await wait(minute)
  expect(await ask(stranger)).toEqual(says('该号码今天已获取 10 次验证码，请明天再试'))
  expect(await ask(owner)).toEqual(ok)

  // He has five wrong codes left, and no more numbers to try them on.
  await send('13900000006')
  // These bring the stranger to 30 wrong codes, after which even a right one for another number is
  // refused.
  for (let tries = 0; tries < 5; tries++) await tell(stranger, wrong(await codeOf('13900000006')), '13900000006')
  await send('13900000007')
  expect(await tell(stranger, await codeOf('13900000007'), '13900000007')).toEqual(says('今天输错验证码太多次，请明天再试或换其他方式登录'))
})

it('sends codes to people with an account beside a flood from their address, and lets those sign in who live there', async () => {
  const [flood, neighbour, member] = [service.client(), service.client(), service.client()]
  for (const client of [flood, neighbour, member]) client.from = '203.0.113.9'
  // A sign-in from the shared address before the flood is what sets the neighbour apart from the
  // member below.
  await neighbour.enterAs(1003)
  const ask = (who: Client, mobile: string) => who.api('do=sendcode', { mobile })
  const tell = (who: Client, mobile: string, code: string) => who.api('do=writemsg&op=verifyMobile', { mobile, verify_code: code })
  // From 13700001000 to 13700001100, one more than the address may ask for.
  const strangers = Array.from({ length: 101 }, (_, index) => `1370000${1000 + index}`)
  const answers = await Promise.all(strangers.map((mobile) => ask(flood, mobile)))
  // The requests run at once, so the answers decide which numbers got a code, not their order.
  const sent = strangers.filter((_, index) => answers[index]?.errno === 0)
  expect(sent).toHaveLength(100)
  const full = says('当前网络获取验证码过多，请稍后再试或换其他方式登录')
  expect(answers).toContainEqual(full)
  // Both numbers belong to seeded accounts, so they get codes although the address is full.
  for (const [who, mobile] of [[neighbour, '13800001003'], [member, '13800001004']] as const) expect(await ask(who, mobile)).toEqual(ok)

  // A right one makes room for the next.
  expect(await tell(flood, sent[0]!, await codeOf(sent[0]!))).toEqual(ok)
  // One redeemed code frees one place: the first request takes it and the second finds the address
  // full again.
  expect([await ask(flood, '13700002000'), await ask(flood, '13700002001')]).toEqual([ok, full])

  // Six numbers with five tries each reach the limit of 30 for this address.
  for (const mobile of sent.slice(1, 7)) for (let tries = 0; tries < 5; tries++) await tell(flood, mobile, wrong(await codeOf(mobile)))
  // The code is right, but the member has never signed in from here, so the address's limit holds
  // for him. The neighbour gets through.
  expect(await tell(member, '13800001004', await codeOf('13800001004'))).toEqual(says('今天输错验证码太多次，请明天再试或换其他方式登录'))
  expect(await tell(neighbour, '13800001003', await codeOf('13800001003'))).toEqual(ok)
})

it('sends a number one code a minute and ten a day', async () => {
  const mobile = '13900000003'
  // Midnight begins a new day, but no new minute.
  await client.nextDay(-1000)
  const other = service.client()
  other.from = '203.0.113.8'
  expect(await send('13900000004')).toEqual(ok)
  await wait(2000)
  // About two of the sixty seconds have passed, so between 50 and 59 remain.
  const rests = /^验证码已发送，请 5\d 秒后再重新获取$/
  expect((await other.api('do=sendcode', { mobile: '13900000004' })).message).toMatch(rests)

  // Whoever has asked for it may not have heard that it was sent.
  expect(await send(mobile)).toEqual(ok)
  const code = await codeOf(mobile)
  // Asking again within the minute is answered with success, but the code stays the same.
  expect([await send(mobile), await codeOf(mobile)]).toEqual([ok, code])
  // Starts at 1 because one code is already sent; nine more make the ten of the day.
  for (let sent = 1; sent < 10; sent++) {
    await wait(minute)
    expect(await send(mobile)).toEqual(ok)
  }
  await wait(minute)
  expect(await send(mobile)).toEqual(says('该号码今天已获取 10 次验证码，请明天再试'))
  await wait(24 * 60 * minute)
  expect(await send(mobile)).toEqual(ok)
  expect(await send('12345')).toMatchObject({ errno: 40001, message: '手机号格式不对' })
})

it('shows codes in no terminal that others may read', async () => {
  // Without dev mode and open to other machines, the service refuses to send at all.
  const open = await startService({ host: '0.0.0.0', dev: false })
  expect(await open.client().api('do=sendcode', { mobile: '13800138000' })).toEqual(says('短信服务暂不可用，请换其他方式登录'))
  await open.close()
})

it('offers every device its guest account', async () => {
  const probe = (uuid: string) => client.api('do=login&op=guestProbe', { uuid, legacy_uuid: '' })
  expect(await probe('never-seen')).toMatchObject({ errno: 0, data: { has_guest: 1, legacy_uid: 0 } })
  const { uid } = await client.signInAsGuest('comes-back')
  await client.api('do=login&op=logout')
  // After the logout the same device finds the same account instead of opening another.
  expect((await client.signInAsGuest('comes-back')).uid).toBe(uid)
})

it('moves a number only to the account that its ticket names', async () => {
  // Builds the parts without a server, to issue tickets directly. The data directory is its own,
  // so the shared service's accounts stay out of it, and the store has to be closed by hand.
  const parts = buildService(openCore({ ...service.settings, dataDir: `${service.settings.dataDir}/tickets` }, steps))
  const { accounts, connections, store } = parts
  const registry = new Registry(store, connections)
  registry.add(accountOperations(parts).api!)
  const [owner, victim] = [accounts.create({ kind: 'weixin', mobile: '13700000001' }), accounts.create({ kind: 'weixin' })]
  // The caller is signed in as nobody, so the ticket alone has to carry the proof.
  const ask = (uid: number, mobileTicket: string) =>
    registry.answer('writemsg/changeMobileAndLogin', { uid: 0, login: null, address: '' }, { mobile: '13700000002', uid: String(uid), mobileTicket })
  const refused = says('手机号验证已过期，请重新获取验证码')

  const ticket = accounts.mobileTickets.issue('13700000002')
  // The ticket is genuine, but no conflict has been noted on it, so it names no account.
  expect(await ask(owner.uid, ticket)).toEqual(refused)
  accounts.mobileTickets.noteConflict(ticket, '13700000002', owner.uid)
  // Naming another uid is refused without spending the ticket, which then works for the noted one.
  expect(await ask(victim.uid, ticket)).toEqual(refused)
  expect(await ask(owner.uid, ticket)).toMatchObject({ data: { uid: owner.uid } })
  expect(accounts.get(owner.uid).mobile).toBe('13700000002')
  // The move has used the ticket up.
  expect(await ask(owner.uid, ticket)).toEqual(refused)
  store.close()
})
