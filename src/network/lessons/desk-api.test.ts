import { expect, it, vi } from 'vitest'
import { createDeskApi, formatYuanAmount, teacherEntryClosedText, type TeacherFlowType } from './desk-api'

const answering = (answer: unknown) => createDeskApi({ callApi: vi.fn().mockResolvedValue(answer) })

it.each<[type: TeacherFlowType, row: object, title: string, subtitle: string, num: number]>([
  ['teacher_orders', { ordersn: 71, remark: '中炮', income_amount: '1,234.50' }, '编号：71', '中炮', 1234.5],
  ['teacher_cash', { teacher: '林知远', amount: 300 }, '林知远', '', 300],
  ['teacher_cashlog', { id: 3, statu: '', cash_num: 20 }, '提现编号：3', '状态：待打款', -20],
  ['teacher_cashlog', { id: 4, statu: '已打款', disposetime: '2027-01-01', cash_num: 20 }, '提现编号：4', '状态：已打款 · 2027-01-01', -20],
])('shows a row of %s as its list does: %o', async (type, row, title, subtitle, num) => {
  const page = await answering({ errno: 0, message: '', data: [row] }).fetchTeacherIncomeList(type, 1)
  expect(page).toEqual({ rows: [{ title, subtitle, num, addtime: '' }], finished: false })
})

it('tells a service without teachers from one that doesn’t know the user, and from a lost connection', async () => {
  const refused = (message: string) => answering({ errno: 40000, message, data: null }).fetchTeacherCenter()
  expect(await refused('系统没有开启讲师入驻')).toMatchObject({ ok: false, enabled: false, loggedIn: true, teacher: null })
  expect(await refused('没有用户信息')).toMatchObject({ ok: false, enabled: true, loggedIn: false })
  const failing = (text: string) => createDeskApi({ callApi: vi.fn().mockRejectedValue(new Error(text)) }).fetchTeacherApplyInit()
  expect(await failing('invalid json')).toMatchObject({ enabled: false, message: teacherEntryClosedText })
  await expect(failing('request timeout')).rejects.toThrow('request timeout')
})

it('offers only ways of payment that it knows, and writes amounts with two digits', async () => {
  expect(await answering({ errno: 0, message: '', data: { cash_way: ['alipay', 'cheque', 'wechat'] } }).fetchCashWays()).toEqual(['wechat', 'alipay'])
  expect(await answering({ errno: 0, message: '', data: {} }).fetchCashWays()).toEqual([])
  expect(await answering({ errno: 1, message: '', data: null }).fetchCashWays()).toEqual(['wechat'])
  expect([12.3, 'abc', '3', 320.456].map(formatYuanAmount)).toEqual(['12.30', '0.00', '3.00', '320.46'])
})
