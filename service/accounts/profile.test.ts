/*
 * Drives a running service through one client signed in as the seeded user 1002, by socket
 * requests and api calls, and reads the result back from the member's own row. The tests share
 * that account, so what one changes is still there for the next.
 */
import { readFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import type { Member } from '@/core/protocol/members'
import type { CommonData } from '@/core/protocol/start'
import type { Client } from '../testing/client'
import { startService, type TestService } from '../testing/start'
import { isIdCard } from './id-card'

let service: TestService
let owner: Client
beforeAll(async () => {
  service = await startService()
  owner = service.client()
  await owner.enterAs(1002)
})
afterAll(() => service.close())
// The codes of text messages.
vi.spyOn(console, 'log').mockImplementation(() => {})

/**
 * Asks the service anew on each call, so the checks see what is kept now.
 */
const own = async () => (await owner.request<CommonData>('ws.wsHandler.getCommonData')).data.member_info
const set = (type: string, value: unknown) => owner.request('ws.wsHandler.updateSetting', { type, value })
const live = (resideprovince: string, residecity: string) => owner.request('ws.wsHandler.updateLocation', { nationality: 'CN', resideprovince, residecity })

it('keeps what people say about themselves, and tells why it doesn’t', async () => {
  for (const reply of [await set('nickname', ' 飞霜 '), await set('gender', 1), await live('广东省', '深圳市')]) expect(reply).toMatchObject({ errno: 0 })
  // These run after the accepted changes, so the last check also proves that no refusal overwrote
  // them. The long nickname has 17 characters, one over the limit, and the blank inside the rude
  // word doesn't hide it.
  const refusals = [
    await set('nickname', '  '), await set('nickname', '一二三四五六七八九十一二三四五六七'), await set('nickname', '傻 逼'), await set('gender', 3),
    await live('广东省', '北京市'),
  ]
  expect(refusals.map(({ message }) => message)).toEqual([
    '昵称不能为空', '昵称最多 16 个字', '内容含有不文明或违规的词语，请修改后再发', '参数错误', '没有这个地区，请重新选择',
  ])
  expect(await own()).toMatchObject({ nickname: '飞霜', gender: 1, resideprovince: '广东省', residecity: '深圳市' })
})

it('makes a picture the avatar, when it is one', async () => {
  const picture = readFileSync('public/static/brand/logo.png')
  // The data address claims to be a PNG whatever the bytes are, so the SVG below is refused for
  // its content.
  const upload = (data: Buffer) => owner.api<string>('do=self&op=upload', { uploadFile: `data:image/png;base64,${data.toString('base64')}` })
  const { data: address } = await upload(picture)
  expect(address.endsWith((await own()).avatar)).toBe(true)
  const shown = await fetch(address)
  expect([shown.headers.get('content-type'), (await shown.arrayBuffer()).byteLength]).toEqual(['image/png', picture.length])
  expect(await upload(Buffer.from('<svg/>'))).toMatchObject({ errno: 40000 })
  const { data: next } = await upload(picture)
  // The same bytes uploaded again get a new address, and the first picture is gone.
  expect([(await fetch(address)).status, (await fetch(next)).status]).toEqual([404, 200])
})

it('shows a proven name to its owner alone, and keeps little of the card', async () => {
  const prove = (name: string, idcard: string) => owner.api('do=self&op=name_auth', { name, idcard })
  expect(await prove('林飞霜', '11010519491231002X')).toMatchObject({ errno: 0 })
  const other = service.client()
  await other.enterAs(1003)
  const seen = (await other.request<Member>('game.gameHandler.getMemberInfo', { uid: 1002 })).data
  // The owner reads the name itself, others only that there is one.
  expect([(await own()).realname, seen.realname]).toEqual(['林飞霜', '已实名'])
  // Differs from the accepted number in the last character alone, 1 for X.
  expect(await prove('林飞霜', '110105194912310021')).toMatchObject({ message: '身份证号不正确，请核对' })
  await owner.api('do=self&op=name_auth_dele')
  // A removed name reads as 0 in the row.
  expect((await own()).realname).toBe(0)
})

// The refused ones have a birth year of 1880 with a fitting check character, a 31 February, a
// final 0 in place of X, and an X before the last place.
it.each([
  ['11010519491231002X', true], ['440524188001010014', false], ['110105194902310025', false], ['110105194912310020', false], ['1101051949123100X2', false],
])('finds %s right: %s', (number, right) => {
  expect(isIdCard(number)).toBe(right)
})

it('changes a mobile number only with its code, and takes nobody else’s', async () => {
  const change = async (mobile: string) => {
    await owner.api('do=sendcode', { mobile })
    const { code } = (await owner.fetch<{ code: string }>(`/dev/sms?mobile=${mobile}`)).data
    return owner.api('do=writemsg&op=modifyMobile', { mobile, verify_code: code })
  }
  // The code is right, but the number belongs to the seeded user 1003.
  expect(await change('13800001003')).toMatchObject({ errno: 40000, message: '该手机号已绑定其他账号' })
  expect(await change('13700000009')).toMatchObject({ errno: 0 })
  expect((await own()).mobile).toBe('13700000009')
  // No code was ever asked for this number, so there is nothing to compare with.
  expect(await owner.api('do=writemsg&op=modifyMobile', { mobile: '13700000008', verify_code: '1234' })).toMatchObject({ message: '请先获取验证码' })
})
