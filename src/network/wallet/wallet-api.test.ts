import { expect, it, vi } from 'vitest'
import { createWalletApi, type FlowType } from './wallet-api'

it.each<[type: FlowType, row: object, title: string, subtitle: string, num: number]>([
  ['commissionlog', { title: ' 71 ', bookname: '年卡', remark: '好友', num: '1,200' }, '编号：71', '年卡', 1200],
  ['cashlog', { title: '提现到微信', remark: '审核中', num: -20 }, '状态：审核中', '备注：提现到微信', -20],
  ['cashlog', { title: '提现到微信', num: 'x' }, '提现到微信', '备注：提现到微信', 0],
  ['balance', { title: '余额充值', remark: '' }, '余额充值', '', 0],
  ['copper', { chessid: 7, num: 4 }, '铜钱变动', '对局 #7', 4],
])('shows a row of %s as its list does: %o', async (type, row, title, subtitle, num) => {
  const api = createWalletApi({ callApi: vi.fn().mockResolvedValue({ errno: 0, message: '', data: [row] }) })
  expect(await api.fetchFlows(type, 1)).toEqual({ rows: [{ title, subtitle, num, addtime: '' }], finished: false })
})
