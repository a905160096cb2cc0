/*
 * Lists in words what a user gives up by cancelling the account. Each candidate line is paired
 * with the amount that decides on it, and only lines with an amount above zero are kept, in the
 * order written here.
 */
import { numberOf, textOf, type FieldsOf } from '@/core/json'
import type { CancelStatus } from '@/core/protocol/accounts'

/** What goes with the account, a line each. */
export function lossesOf({ balance, commission, income, cashPending, coins, vipForever, vipCount }: FieldsOf<CancelStatus['warnings']>): string[] {
  const lines: [amount: unknown, line: string][] = [
    [balance, `账户余额 ${textOf(balance)}`],
    [commission, `可提现奖励金 ${textOf(commission)} 元（建议先提现）`],
    [income, `可提现讲师收入 ${textOf(income)} 元（建议先提现）`],
    [cashPending, `${textOf(cashPending)} 笔提现申请审核中`],
    [coins, `铜钱 ${textOf(coins)}`],
    [vipForever, '永久 VIP 会员权益'],
    [numberOf(vipForever) > 0 ? 0 : vipCount, `${textOf(vipCount)} 项未到期 VIP 会员权益`],
  ]
  return lines.filter(([amount]) => numberOf(amount) > 0).map(([, line]) => line)
}
